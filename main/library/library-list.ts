import { basename, dirname, join } from 'node:path'
import { isRecord, parseJson } from '../../common/json-fields.ts'
import { type LibraryVideo, readLibraryVideo } from '../../common/search/library-video.ts'
import { JsonListFile } from '../files/json-list-file.ts'

const fileName = 'search-library.json'

export interface ListDamage {
  /** Name of the file that the damaged list is kept in. */
  readonly asideName: string
  /** Films that could still be read out of it. */
  readonly rescued: number
}

/** The registered films, in the order in which they were last analysed. */
export class SearchLibraryList {
  readonly #file: JsonListFile<LibraryVideo>
  #lastSeen: readonly LibraryVideo[] = []
  #damage: ListDamage | null = null

  constructor(userDataFolder: string) {
    this.#file = new JsonListFile({
      path: join(userDataFolder, fileName),
      temporaryName: `${fileName}.${process.pid}.tmp`,
      read: (value) => (isRecord(value) ? readLibraryVideo(value) : null),
      onDamaged: (asideName, text) => {
        const rescued = wholeEntries(text)
        this.#damage = { asideName, rescued: rescued.length }
        return rescued
      },
    })
  }

  /** Fails while the list can't be read: a library that can't be looked at isn't an empty one. */
  async list(): Promise<readonly LibraryVideo[]> {
    this.#lastSeen = await this.#file.settledEntries()
    return this.#lastSeen
  }

  /** What happened to a damaged list, for the one who tells the user. */
  takeDamage(): ListDamage | null {
    const damage = this.#damage
    this.#damage = null
    return damage
  }

  /** The folders of the films that were last listed, for those who can't wait for the file. */
  lastSeenFolders(): readonly string[] {
    return [...new Set(this.#lastSeen.map(({ file_path }) => dirname(file_path)))]
  }

  async find(id: string): Promise<LibraryVideo | null> {
    return (await this.list()).find(({ local_video_id }) => local_video_id === id) ?? null
  }

  /** Puts the film at the end, in place of an entry that has its id. */
  add(file: string, indexed: Pick<LibraryVideo, 'local_video_id' | 'chunks'>, indexedAt: string): Promise<void> {
    const { local_video_id, chunks } = indexed
    const added: LibraryVideo = {
      local_video_id,
      file_name: basename(file),
      file_path: file,
      status: 'indexing',
      chunks,
      indexed_at: indexedAt,
      error: null,
    }
    return this.#file.change((videos, write) => write([...without(videos, local_video_id), added]))
  }

  remove(id: string): Promise<void> {
    return this.#file.change(async (videos, write) => {
      const rest = without(videos, id)
      if (rest.length < videos.length) await write(rest)
    })
  }

  /** Ends the preparation of a film's picture index. False when the film has left the library meanwhile. */
  complete(id: string, error: string | null): Promise<boolean> {
    return this.#file.change(async (videos, write) => {
      if (!videos.some(({ local_video_id }) => local_video_id === id)) return false
      const settled = { status: 'completed', error }
      await write(videos.map((video) => (video.local_video_id === id ? { ...video, ...settled } : video)))
      return true
    })
  }
}

/** Entries as the list writes them: each between two lines of its own. */
const entryPattern = /^ {2}\{\n[\s\S]*?^ {2}\}/gm

function wholeEntries(text: string): readonly LibraryVideo[] {
  const films = [...text.matchAll(entryPattern)].map(([entry]) => readLibraryVideo(parseJson(entry)))
  return films.filter(({ local_video_id, file_path }) => local_video_id && file_path)
}

function without(videos: readonly LibraryVideo[], id: string): readonly LibraryVideo[] {
  return videos.filter(({ local_video_id }) => local_video_id !== id)
}
