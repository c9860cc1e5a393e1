/*
 * Brings pictures into a project's own asset folder and hands them back to the editor as data
 * URLs. Both ways begin with the token, which names the project folder and decides what may be
 * done there, and both resolve links before judging where a file lies. Copies are named by a hash
 * of their bytes, so the name also serves to check what is on the disk. Refusals come back as
 * reason codes.
 */
import { createHash } from 'node:crypto'
import { open, realpath } from 'node:fs/promises'
import { dirname, extname, isAbsolute, join } from 'node:path'
import {
  type AssetGet,
  type AssetPut,
  type AssetPutRefusal,
  isThumbAssetPath,
  isThumbFramePath,
} from '../../common/projects/thumbnail-state.ts'
import type { Logger } from '../app-core/core.ts'
import { atomicWrite, ensureDir, errorCode } from '../files/atomic-write.ts'
import { isReallyInside } from '../files/local-paths.ts'
import { patiently, readPatiently, removePatiently } from '../files/patience.ts'
import type { Images, SystemId } from '../platform/platform.ts'
import { projectDataFolder } from '../projects/manifest/manifest-file.ts'
import { displayPicture } from './display-picture.ts'
import type { PickedImages } from './picked-images.ts'
import { checkThumbToken, missingFolder, type ThumbnailTokenParts } from './thumbnail-tokens.ts'

export interface ThumbnailAssetParts extends ThumbnailTokenParts {
  readonly system: SystemId
  readonly images: Pick<Images, 'size' | 'convert'>
  readonly log: Pick<Logger, 'info'>
  /** Folders of this application from which pictures may be taken over. */
  readonly sourceFolders: readonly string[]
  readonly picked: Pick<PickedImages, 'has'>
}

const thumbAssetMaxBytes = 40 * 1024 * 1024
const longestPath = 1024
const assetExtensions = ['.png', '.jpg', '.jpeg', '.webp']

const refused = (reason: AssetPutRefusal): AssetPut => ({ ok: false, reason })

/** Copies a picture into the open project, under a name that follows from its content. */
export async function putThumbAsset(t: unknown, sourcePath: unknown, parts: ThumbnailAssetParts): Promise<AssetPut> {
  const token = checkThumbToken(t, parts, { writing: true })
  if (typeof token === 'string') return refused(token)
  // The checks run from cheap to costly: the form of the path and its extension are settled before
  // the disk is touched.
  if (!isPlainPath(sourcePath)) return refused('bad_path')
  const extension = extname(sourcePath).toLowerCase()
  if (!assetExtensions.includes(extension)) return refused('bad_type')
  const source = await realpath(sourcePath).catch(() => null)
  if (source === null) return refused('missing')
  // Both forms are passed on: picks are remembered by the path as written, while folders are
  // compared with the place that links lead to.
  if (!(await isAllowedSource(sourcePath, source, token.dirKey, parts))) return refused('outside')
  const bytes = await readPicture(source)
  if (typeof bytes === 'string') return refused(bytes)

  const hash = hashOf(bytes)
  // The extension comes from the source, so `Photo.PNG` becomes 16 hex digits and `.png`, and the
  // same bytes as `.jpg` and `.jpeg` make two files.
  const rel = `${projectDataFolder}/thumb_assets/${hash}${extension}`
  const target = join(token.dirKey, ...rel.split('/'))
  // Asked only now, because the project folder may have gone while the picture was being read.
  const missing = await missingFolder(token, parts)
  if (missing) return refused(missing)
  if (!(await isReallyInside(token.dirKey, target, parts.system))) return refused('outside')
  // Reads the target back and compares hashes. A file that can't be read gives null, which equals
  // no hash, so it counts as not whole.
  const isWhole = async () => (await readPatiently(target).then(hashOf, () => null)) === hash
  // The same picture put twice is written once; a damaged copy under this name falls through and
  // is written over.
  if (await isWhole()) return { ok: true, rel }
  try {
    await ensureDir(dirname(target))
    await atomicWrite(target, bytes)
  } catch (error) {
    parts.log.info('main', '[thumb] 그림 복사 실패', { code: errorCode(error) })
    return refused('write_failed')
  }
  if (await isWhole()) return { ok: true, rel }
  // A copy that fails its check is removed, since its name would promise content that it doesn't
  // have.
  await removePatiently(target).catch(() => {})
  return refused('verify_failed')
}

/** A frame or a picture of the open project, for the editor to show. */
export async function getThumbAsset(t: unknown, rel: unknown, parts: ThumbnailAssetParts): Promise<AssetGet> {
  const token = checkThumbToken(t, parts, { writing: false })
  if (typeof token === 'string') return { ok: false, reason: 'bad_token' }
  if (!isThumbFramePath(rel) && !isThumbAssetPath(rel)) return { ok: false, reason: 'bad_rel' }
  // A link inside the project may lead out of it.
  const file = await realpath(join(token.dirKey, ...rel.split('/'))).catch(() => null)
  if (file === null || !(await isReallyInside(token.dirKey, file, parts.system)))
    return { ok: false, reason: 'missing' }
  const bytes = await readPicture(file)
  if (typeof bytes === 'string') return { ok: false, reason: bytes }
  return { ok: true, dataUrl: await displayPicture(parts.images, rel, bytes) }
}

function isPlainPath(path: unknown): path is string {
  if (typeof path !== 'string' || path.length > longestPath || path.includes('\0')) return false
  // Paths that begin with two slashes or backslashes, such as `\\server\share`, count as absolute
  // too but lead to the network, so they are refused.
  return isAbsolute(path) && !/^[\\/]{2}/.test(path)
}

async function isAllowedSource(
  path: string,
  real: string,
  dirKey: string,
  { sourceFolders, picked, system }: ThumbnailAssetParts,
): Promise<boolean> {
  if (picked.has(path)) return true
  for (const folder of [...sourceFolders, dirKey]) if (await isReallyInside(folder, real, system)) return true
  return false
}

async function readPicture(path: string): Promise<Buffer | 'missing' | 'too_large'> {
  try {
    const file = await patiently(() => open(path, 'r'))
    try {
      const facts = await file.stat()
      if (!facts.isFile()) return 'missing'
      if (facts.size > thumbAssetMaxBytes) return 'too_large'
      const bytes = await file.readFile()
      // The file may have grown after `stat`, so the limit is applied again to what was really
      // read.
      return bytes.byteLength > thumbAssetMaxBytes ? 'too_large' : bytes
    } finally {
      await file.close()
    }
  } catch {
    // Every failure to open or read ends here, a denied permission as well as an absent file.
    return 'missing'
  }
}

function hashOf(bytes: Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex').slice(0, 16)
}
