import { randomBytes } from 'node:crypto'
import { link, readdir, stat, unlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isRecord, type JsonRecord, parseJson } from '../../../common/json-fields.ts'
import { wholeNumberOrNull } from '../../../common/json-shape.ts'
import { errorCode, nodeFileCalls, siblingKind } from '../../files/atomic-write.ts'
import { jsonSizeLimits, readJsonFile } from '../../files/json-read.ts'
import { readPatiently } from '../../files/patience.ts'

/** The folder inside a project that belongs to the application. */
export const projectDataFolder = '.tlw'

const manifestFile = 'project.json'

export function manifestPath(folder: string): string {
  return join(folder, projectDataFolder, manifestFile)
}

/** What a look at a project's manifest gives. Who asks decides whether a recovered copy is good enough. */
export type ManifestRead =
  | {
      readonly kind: 'read'
      readonly manifest: JsonRecord
      /** The content comes from an older or unfinished copy beside the file. */
      readonly recovered: boolean
      /** The file itself is there but damaged; the next write sets it aside. */
      readonly damaged: boolean
    }
  | { readonly kind: 'missing' }
  | { readonly kind: 'corrupt' }
  | { readonly kind: 'unreadable'; readonly code: string }

export async function readManifestFile(folder: string): Promise<ManifestRead> {
  const read = await readJsonFile(manifestPath(folder), { maxBytes: jsonSizeLimits.manifest })
  if (read.kind === 'ok') return { kind: 'read', manifest: read.value, recovered: false, damaged: false }
  if (read.kind === 'io_error') return { kind: 'unreadable', code: read.code }
  const damaged = read.kind === 'parse_error'
  if (read.recovered) return { kind: 'read', manifest: read.recovered.value, recovered: true, damaged }
  return { kind: damaged ? 'corrupt' : 'missing' }
}

/** A missing manifest can be restored while one of its copies is there. */
export function isManifestCopy(name: string): boolean {
  const kind = siblingKind(manifestFile, name)
  return kind === 'old' || kind === 'temporary'
}

/** The highest revision among the copies beside the manifest. A project brought back from one never reuses a revision. */
export async function manifestRevFloor(folder: string): Promise<number> {
  const dataFolder = join(folder, projectDataFolder)
  const names = await readdir(dataFolder).catch((): string[] => [])
  const revisions = names.filter(isManifestCopy).map((name) => revisionOfCopy(join(dataFolder, name)))
  return Math.max(0, ...(await Promise.all(revisions)))
}

async function revisionOfCopy(path: string): Promise<number> {
  try {
    if ((await stat(path)).size > jsonSizeLimits.manifest) return 0
    const value = parseJson((await readPatiently(path, 'utf8')).replace(/^\uFEFF/, ''))
    return isRecord(value) ? revisionOf(value) : 0
  } catch {
    // A copy that can't be read can't be recovered from either.
    return 0
  }
}

/** Changes with every write of the manifest, whoever writes it; null when the file can't be looked at. */
export async function manifestMark(folder: string): Promise<string | null> {
  return stat(manifestPath(folder), { bigint: true }).then(
    ({ ino, size, mtimeNs }) => [ino, size, mtimeNs].join(),
    () => null,
  )
}

export function revisionOf({ rev }: JsonRecord): number {
  return wholeNumberOrNull(rev) ?? 0
}

/**
 * Creates the manifest unless there is one (fails with EEXIST). It appears whole or not at all, whenever the process may
 * die: the flushed content gets its name as a second link.
 */
export async function createManifestFile(folder: string, bytes: Uint8Array): Promise<void> {
  const path = manifestPath(folder)
  const temporary = join(dirname(path), `.${basename(path)}.${process.pid}-${randomBytes(3).toString('hex')}.tmp`)
  try {
    await nodeFileCalls.writeNew(temporary, bytes, 0o666)
    try {
      await link(temporary, path)
    } catch (error) {
      if (errorCode(error) === 'EEXIST') throw error
      // Drives without links. The whole copy stays beside the file until that is written, so recovery would find it.
      await writeInPlace(path, bytes)
    }
  } finally {
    await unlink(temporary).catch(() => {
      // A stray copy is cleared away by a later write.
    })
  }
}

async function writeInPlace(path: string, bytes: Uint8Array): Promise<void> {
  try {
    await nodeFileCalls.writeNew(path, bytes, 0o666)
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') await unlink(path).catch(() => {})
    throw error
  }
}
