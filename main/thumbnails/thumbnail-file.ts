/*
 * Reads a project's thumbnail state file, sorts what it finds into cases the caller can act on,
 * and copies the file into a backup folder. Reading never writes: the header and the unknown keys
 * are returned with the state, so that a later save can put them back. The numbers in the header
 * decide whether this application may read the file, write it, or neither.
 */
import { constants } from 'node:fs'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { JsonRecord } from '../../common/json-fields.ts'
import { wholeNumberOrNull } from '../../common/json-shape.ts'
import {
  type NormalizedThumbnail,
  normalizeThumbState,
  type ThumbnailState,
  thumbnailStateKeys,
} from '../../common/projects/thumbnail-state.ts'
import { ensureDir, errorCode } from '../files/atomic-write.ts'
import { jsonSizeLimits, readJsonFile } from '../files/json-read.ts'
import { isReallyInside } from '../files/local-paths.ts'
import { patiently } from '../files/patience.ts'
import { projectDataFolder } from '../projects/manifest/manifest-file.ts'

/** Version of the state file that this application reads and writes. */
const thumbSchema = 1

const headerKeys = ['schema', 'minReader', 'minWriter'] as const
export type ThumbnailHeader = Readonly<Record<(typeof headerKeys)[number], number>>
export const newThumbnailHeader: ThumbnailHeader = { schema: thumbSchema, minReader: 1, minWriter: 1 }

export function thumbnailStatePath(folder: string): string {
  return join(folder, projectDataFolder, 'thumb.json')
}

export type ThumbnailFile =
  | (NormalizedThumbnail & {
      readonly kind: 'loaded'
      readonly savedAt: string | null
      readonly header: ThumbnailHeader
      /** What a newer editor keeps beside the state; it goes back into the file as it is. */
      readonly carried: JsonRecord
    })
  | { readonly kind: 'absent' }
  | { readonly kind: 'newer'; readonly state: ThumbnailState | null }
  | { readonly kind: 'failed'; readonly reason: 'unreadable' | 'corrupt' }

export async function readThumbStateFile(folder: string): Promise<ThumbnailFile> {
  const read = await readJsonFile(thumbnailStatePath(folder), { maxBytes: jsonSizeLimits.thumb })
  if (read.kind === 'io_error') return { kind: 'failed', reason: 'unreadable' }
  // Anything but a clean read may still bring a recovered document. It is then used like a normal
  // one and marked `recovered` in `degraded`.
  const recovered = read.kind === 'ok' ? null : read.recovered
  const document = read.kind === 'ok' ? read.value : recovered?.value
  // Absent means that the file is missing and nothing could be recovered either; any other read
  // without a document counts as corrupt.
  if (!document) return read.kind === 'missing' ? { kind: 'absent' } : { kind: 'failed', reason: 'corrupt' }

  // A field that gives no usable whole number counts as 1, so a file without a header is read as
  // the first version.
  const versionOf = (key: keyof ThumbnailHeader) => wholeNumberOrNull(document[key], 1) ?? 1
  const header = { schema: versionOf('schema'), minReader: versionOf('minReader'), minWriter: versionOf('minWriter') }
  // With `minReader` 2 the content isn't interpreted at all. With `minReader` 1 and `minWriter` 2
  // the state is still returned, but as `newer`, which tells callers not to write.
  if (header.minReader > thumbSchema) return { kind: 'newer', state: null }
  const { state, degraded } = normalizeThumbState(document)
  if (header.minWriter > thumbSchema) return { kind: 'newer', state }
  const known: readonly string[] = [...headerKeys, 'savedAt', ...thumbnailStateKeys]
  return {
    kind: 'loaded',
    state,
    degraded: recovered ? ['recovered', ...degraded] : degraded,
    savedAt: typeof document.savedAt === 'string' ? document.savedAt : null,
    header,
    carried: Object.fromEntries(Object.entries(document).filter(([key]) => !known.includes(key))),
  }
}

/** Keeps a copy of the file before it is written over. There may be nothing to keep. */
export async function backupThumbStateFile(folder: string, now: Date): Promise<void> {
  const backups = join(folder, projectDataFolder, 'backup')
  // The time 10:20:30.456Z becomes 10-20-30-456Z, because Windows allows no colons in file names.
  const copy = join(backups, `thumb.${now.toISOString().replaceAll(/[:.]/g, '-')}.json`)
  // A project may come from somebody else, with a link to other works of the user in this place.
  if (!(await isReallyInside(folder, backups))) throw new Error(`the copy would lie outside its project: ${backups}`)
  await ensureDir(backups)
  try {
    // An existing copy is never written over: a second backup in the same millisecond fails with
    // EEXIST, which is thrown to the caller.
    await patiently(() => copyFile(thumbnailStatePath(folder), copy, constants.COPYFILE_EXCL))
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') throw error
  }
}
