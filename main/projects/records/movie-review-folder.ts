import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { wholeNumberOrNull } from '../../../common/json-shape.ts'
import type { MovieReviewState } from '../../../common/projects/movie-review-state.ts'
import { isFile } from '../../files/file-presence.ts'
import { hostSystem, isPlainAbsolutePath, pathRulesOf } from '../../files/local-paths.ts'
import { readPatiently } from '../../files/patience.ts'
import type { SystemId } from '../../platform/platform.ts'
import { hashPieces } from '../states/private-originals.ts'
import { readProjectJson } from './project-records.ts'

const reviewWorkRootName = 'Teodin_작업'
const sourcePathFile = '원본경로.txt'
const reviewVideoExtensions = ['.mp4', '.mkv', '.mov', '.avi', '.m4v', '.webm', '.ts', '.wmv', '.flv']

/** The runner works beside the original: in its own folder directly below the root of the original's drive. */
export function isReviewFolderPath(path: string, system: SystemId = hostSystem): boolean {
  if (path.length > 1_024 || !isPlainAbsolutePath(path, system)) return false
  const paths = pathRulesOf(system)
  const parent = paths.dirname(path)
  const name = paths.basename(path)
  if (name === '' || name === '.' || name === '..' || paths.basename(parent) !== reviewWorkRootName) return false
  return isDriveRoot(paths.dirname(parent), system)
}

function isDriveRoot(path: string, system: SystemId = hostSystem): boolean {
  // macOS shows every other drive below one folder of the first.
  return pathRulesOf(system).parse(path).root === path || (system === 'darwin' && /^\/Volumes\/[^/]+$/.test(path))
}

export async function isReviewWorkDir(dir: unknown): Promise<boolean> {
  return typeof dir === 'string' && isReviewFolderPath(dir) && (await isFile(join(dir, sourcePathFile)))
}

/** The original video of the work folder, or null when it is gone. */
export async function findReviewSource(dir: string): Promise<string | null> {
  const noted = (await readPatiently(join(dir, sourcePathFile), 'utf8').catch(() => '')).replace(/^\uFEFF/, '').trim()
  if (isPlainAbsolutePath(noted) && (await isFile(noted))) return noted
  // The original may lie in the work folder itself.
  const places = reviewVideoExtensions.map((extension) => join(dir, `원본영상${extension}`))
  const found = await Promise.all(places.map(isFile))
  return places.find((_path, at) => found[at]) ?? null
}

const pieceBytes = 4 * 1024 * 1024

/** Tells films apart by their size, beginning and end, without reading them whole. Null when the file can't be read. */
export async function sourceFingerprint(
  path: string,
): Promise<{ readonly sizeBytes: number; readonly fingerprint: string } | null> {
  const sizeBytes = await stat(path).then(
    (file) => file.size,
    () => null,
  )
  if (sizeBytes === null) return null
  const headBytes = Math.min(pieceBytes, sizeBytes)
  const tailStart = Math.max(headBytes, sizeBytes - pieceBytes)
  const fingerprint = await hashPieces(path, `${sizeBytes}|`, [
    { start: 0, length: headBytes },
    { start: tailStart, length: sizeBytes - tailStart },
  ])
  return fingerprint === null ? null : { sizeBytes, fingerprint }
}

/** The versions in which the runner wrote its work files; a later rerun may need them anew. */
export async function runnerArtifactVersions(dir: string): Promise<MovieReviewState['runnerArtifacts']> {
  const names = ['plan_final.json', '레퍼런스_구조지도.json', '레퍼런스_유튜브자막.json']
  const [plan, map, guide] = await Promise.all(names.map((name) => readProjectJson(dir, name)))
  return {
    scriptV: wholeNumberOrNull(plan?.v),
    mapV: wholeNumberOrNull(map?.v) ?? wholeNumberOrNull(plan?.map_v),
    guideV: wholeNumberOrNull(guide?.v),
  }
}
