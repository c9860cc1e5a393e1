/*
 * Gets a picture of a library film from the runner and keeps the latest ones in memory. A request
 * finds the film by id, checks its file on the disk and asks the runner only if no kept picture
 * fits. Failures of the file check or the runner come back as an error text.
 */
import { stat } from 'node:fs/promises'
import { messageOf } from '../../common/error-message.ts'
import { recordOf, textOrNull } from '../../common/json-fields.ts'
import { keepNewest } from '../../common/keep-newest.ts'
import type { Runner } from '../app-core/core.ts'
import type { SearchLibraryList } from './library-list.ts'

export type LibraryThumbnail = { readonly data_url: string } | { readonly error: string }

const kept = 128

/** Pictures of the library's films. A film that has changed on the disk gets a new one. */
export class LibraryThumbnails {
  readonly #searchLibrary: Pick<SearchLibraryList, 'find'>
  readonly #runner: Pick<Runner, 'call'>
  /** Data URLs in the order in which they were made. */
  readonly #made = new Map<string, string>()

  constructor(searchLibrary: Pick<SearchLibraryList, 'find'>, runner: Pick<Runner, 'call'>) {
    this.#searchLibrary = searchLibrary
    this.#runner = runner
  }

  async thumbnail(id: string, second: number | undefined): Promise<LibraryThumbnail> {
    const file = (await this.#searchLibrary.find(id))?.file_path
    // An unknown id and a file that can't be looked at both end as 'missing_file'.
    const facts = file && (await stat(file).catch(() => null))
    if (!facts) return { error: 'missing_file' }
    // The modification time makes pictures of an older state of the file unreachable. Second 0 has
    // its own key, apart from 'def'.
    const key = `${file}:${facts.mtimeMs}:${second ?? 'def'}`
    const known = this.#made.get(key)
    if (known !== undefined) return { data_url: known }
    try {
      const params = { media_path: file, ...(second === undefined ? {} : { seconds: second }) }
      const url = textOrNull(recordOf(await this.#runner.call('search.local_thumbnail', params)).data_url)
      if (!url) return { error: 'no picture' }
      this.#remember(key, url)
      return { data_url: url }
    } catch (error) {
      return { error: messageOf(error) }
    }
  }

  #remember(key: string, url: string): void {
    // A Map keeps a key's old place when it is set again, so deleting first moves it to the newest
    // end.
    this.#made.delete(key)
    this.#made.set(key, url)
    keepNewest(this.#made, kept)
  }
}
