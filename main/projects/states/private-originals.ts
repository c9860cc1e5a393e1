/*
 * Lists the private files behind a matched original and measures each by size, modification time
 * and a hash of its two ends. privateOriginalFiles picks the paths, #measure looks at the file and
 * at the fingerprints already known, and only then does headTailSha have hashPieces read from the
 * disk. A file that can't be measured keeps its entry, with nulls for what is unknown.
 */
import { createHash } from 'node:crypto'
import { open, stat } from 'node:fs/promises'
import { isRecord, type JsonRecord, listOf, textOrNull } from '../../../common/json-fields.ts'
import { keepNewest } from '../../../common/keep-newest.ts'
import { pathLastPart } from '../../../common/path-parts.ts'
import type { OriginalFileEntry } from '../../../common/projects/remake-state.ts'
import { isPlainAbsolutePath } from '../../files/local-paths.ts'
import { patiently } from '../../files/patience.ts'

const originalsMax = 16
const fingerprintsKept = 256
const pieceBytes = 65_536

/** Describes the user's own films that a remake was matched with, without ever reading one whole. */
export class PrivateOriginals {
  /** By path, size and time, so that saving a project again reads nothing. */
  readonly #fingerprints = new Map<string, string>()

  async privateOriginalFiles(original: JsonRecord | null): Promise<readonly OriginalFileEntry[]> {
    const byPath = new Map<string, JsonRecord>()
    for (const segment of listOf(original?.segments)) {
      if (!isRecord(segment) || segment.source !== 'private') continue
      const path = textOrNull(segment.file_path)
      // Several segments may use one film. The first one with a path supplies its video_id and
      // file_name, and the map's insertion order decides which 16 paths remain below.
      if (path && !byPath.has(path)) byPath.set(path, segment)
    }
    const files = [...byPath].slice(0, originalsMax)
    return Promise.all(
      files.map(async ([path, segment]) => ({
        video_id: textOrNull(segment.video_id) ?? '',
        file_name: textOrNull(segment.file_name) || (pathLastPart(path) ?? ''),
        ...(await this.#measure(path)),
      })),
    )
  }

  async #measure(path: string): Promise<Pick<OriginalFileEntry, 'size' | 'mtime' | 'headTailSha'>> {
    const nothing = { size: null, mtime: null, headTailSha: null }
    if (!isPlainAbsolutePath(path)) return nothing
    const file = await stat(path).catch(() => null)
    if (!file?.isFile()) return nothing
    const { size } = file
    const mtime = Math.round(file.mtimeMs)
    // A changed size or time makes a new key, so an old fingerprint is not found for a changed
    // file.
    const key = JSON.stringify([path, size, mtime])
    const fingerprint = this.#fingerprints.get(key) ?? (await headTailSha(path, size))
    // A failed reading is not remembered, so the next call tries that file again.
    if (fingerprint !== null) this.#remember(key, fingerprint)
    return { size, mtime, headTailSha: fingerprint }
  }

  #remember(key: string, fingerprint: string): void {
    this.#fingerprints.set(key, fingerprint)
    keepNewest(this.#fingerprints, fingerprintsKept)
  }
}

/** Tells files apart by their size, their beginning and their end; null when the file can't be read. */
export async function headTailSha(path: string, size: number): Promise<string | null> {
  const headBytes = Math.min(pieceBytes, size)
  // The pieces never overlap. At 200,000 bytes the second starts at 134,464 and is 65,536 long; at
  // 100,000 it starts at 65,536 and takes the remaining 34,464; at 65,536 or fewer it is empty.
  const digest = await hashPieces(path, String(size), [
    { start: 0, length: headBytes },
    { start: Math.max(headBytes, size - pieceBytes), length: Math.min(pieceBytes, size - headBytes) },
  ])
  return digest?.slice(0, 32) ?? null
}

export interface FilePiece {
  readonly start: number
  readonly length: number
}

/** SHA-256 over a text and pieces of a file, in lower-case hexadecimal; null when the file can't be read. */
export async function hashPieces(path: string, lead: string, pieces: readonly FilePiece[]): Promise<string | null> {
  try {
    await using file = await patiently(() => open(path, 'r'))
    const hash = createHash('sha256').update(lead)
    for (const { start, length } of pieces) {
      const bytes = Buffer.alloc(length)
      let filled = 0
      // One read may bring fewer bytes than asked for, so it goes on until the piece is full.
      while (filled < length) {
        const { bytesRead } = await file.read(bytes, filled, length - filled, start + filled)
        // The file ended early, perhaps cut since it was measured. Going on would hash the
        // buffer's leftover zeros as if they were content.
        if (bytesRead === 0) return null
        filled += bytesRead
      }
      hash.update(bytes)
    }
    return hash.digest('hex')
  } catch {
    return null
  }
}
