/*
 * Fetches scenes from a finished video, prepares a picture the user chose, and saves the finished
 * thumbnail into the video's folder. Scenes and background removal come from the runner, whose
 * answers are picked apart field by field because their shape isn't guaranteed. Pictures reach the
 * editor as data URLs through one shared reader that answers null instead of throwing. The loading
 * of scenes leaves out what can't be read, while choosing and saving throw a sentence for the
 * user.
 */
import { createHash } from 'node:crypto'
import { open, stat } from 'node:fs/promises'
import { basename, extname, join, resolve } from 'node:path'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import { numberOrNull } from '../../common/json-shape.ts'
import { projectFileNames } from '../../common/projects/project-files.ts'
import type { Core, Runner } from '../app-core/core.ts'
import { atomicWrite, ensureDir, errorCode } from '../files/atomic-write.ts'
import { exists, isFile, isFolder } from '../files/file-presence.ts'
import { pastedImagesFolder } from '../files/kept-logos.ts'
import { readPatiently, removePatiently } from '../files/patience.ts'
import type { Call } from '../operations.ts'
import { displayPicture } from './display-picture.ts'

/** Pictures on their way between a finished video's folder and the thumbnail editor. */

export interface ThumbFrameSet {
  readonly frames: readonly { readonly path: string; readonly timeSec: number; readonly dataUrl: string }[]
  readonly logoDataUrl?: string
  readonly warning?: string
}

export interface ThumbImagePick {
  /** What to show: the picture without its background where that was asked for. */
  readonly path: string
  /**
   * The picture with its background: the chosen file, or the PNG copy made from a bitmap.
   */
  readonly sourcePath: string
  readonly dataUrl: string
}

const pictureTypes: ReadonlySet<string> = new Set(['.jpg', '.jpeg', '.png', '.webp', '.bmp'])
const largestPicture = 40 * 1024 * 1024
const largestThumbnail = 20 * 1024 * 1024
const pngPrefix = 'data:image/png;base64,'

export function thumbnailPictureOperations({
  platform,
  runner,
}: Pick<Core, 'platform'> & { readonly runner: Pick<Runner, 'call'> }) {
  /** Null for a file that is no picture, too large, or can't be read. */
  const readPicture = async (path: string): Promise<string | null> => {
    try {
      // The extension is tested first, so a file of another type isn't even looked up, and the
      // size is known before any bytes are loaded.
      if (!pictureTypes.has(extname(path).toLowerCase()) || (await stat(path)).size > largestPicture) return null
      return await displayPicture(platform.images, path, await readPatiently(path))
    } catch {
      return null
    }
  }
  // Returns a list of one frame or none, so that flattening the results drops unreadable frames. A
  // frame without a usable time gets 0.
  const readFrame = async ({ path, timeSec }: JsonRecord): Promise<ThumbFrameSet['frames']> => {
    const file = textOrNull(path)
    const dataUrl = file && (await readPicture(file))
    return file && dataUrl ? [{ path: file, timeSec: numberOrNull(timeSec) ?? 0, dataUrl }] : []
  }
  return {
    /** Scenes of the finished video, and the channel's logo where it can be read. */
    longformThumbFrames: async (
      _call: Call,
      request: { readonly dir: string; readonly count?: number; readonly logoPath?: string },
    ): Promise<ThumbFrameSet> => {
      const { dir, count, logoPath } = request
      const answer = recordOf(
        await runner.call('longform.thumb_frames', { dir, ...(count !== undefined && { count }) }),
      )
      // Frames are read side by side, but `Promise.all` keeps the order in which the runner listed
      // them.
      const found = await Promise.all(listOf(answer.frames).filter(isRecord).map(readFrame))
      const logoDataUrl = logoPath ? await readPicture(logoPath) : null
      const warning = textOrNull(answer.warning)
      return {
        frames: found.flat(),
        ...(logoDataUrl !== null && { logoDataUrl }),
        ...(warning && { warning }),
      }
    },

    /** Every export is a file of its own. */
    longformSaveThumbnail: async (
      _call: Call,
      request: { readonly dir: string; readonly dataUrl: string },
    ): Promise<string> => {
      const dir = resolve(request.dir)
      if (!(await isFolder(dir))) throw new Error('작업 폴더를 찾지 못했어요 — 썸네일을 저장할 자리가 없어요.')
      // One of the known plan file names is enough to mark the folder as a video's working folder.
      const plans = await Promise.all(projectFileNames.plan.map((name) => exists(join(dir, name))))
      if (!plans.includes(true)) {
        throw new Error('롱폼 작업 폴더가 아니에요 — 썸네일은 이 영상의 작업 폴더에만 저장해요.')
      }
      // `String` keeps a value that is no text at run time from failing on `startsWith`; it gets
      // the message below instead.
      if (!String(request.dataUrl).startsWith(pngPrefix)) {
        throw new Error('썸네일 그림을 읽지 못했어요 (PNG 가 아니에요).')
      }
      const bytes = Buffer.from(request.dataUrl.slice(pngPrefix.length), 'base64')
      // Node's base64 decoder skips characters it doesn't know instead of throwing, so unusable
      // text can show up here as zero bytes.
      if (bytes.length === 0 || bytes.length > largestThumbnail) {
        throw new Error('썸네일 그림의 크기가 이상해요 — 다시 만들어 주세요.')
      }
      return writeUnderFreeName(dir, bytes)
    },

    longformThumbImage: async (
      _call: Call,
      request: { readonly path: string; readonly cutout?: boolean },
    ): Promise<ThumbImagePick> => {
      const chosen = resolve(request.path)
      if (!(await isFile(chosen))) throw new Error('그림 파일을 찾지 못했어요.')
      const type = extname(chosen).toLowerCase()
      if (!pictureTypes.has(type)) throw new Error('그림을 읽지 못했어요 — png·jpg·webp·bmp 만 돼요.')
      if ((await stat(chosen)).size > largestPicture) {
        throw new Error('그림이 너무 커요 — 40MB 이하의 사진을 골라 주세요.')
      }
      // Converted before the background is removed, so that the runner gets the PNG and not the
      // bitmap.
      const sourcePath = type === '.bmp' ? await asPng(chosen) : chosen
      // An answer without a path leaves `cutout` null, and the picture is then used with its
      // background. An error from the runner isn't caught here and ends the call.
      const cutout = request.cutout
        ? textOrNull(recordOf(await runner.call('cutout.remove', { path: sourcePath, mode: 'person' })).path)
        : null
      const path = cutout ?? sourcePath
      // The cutout is a new file that hasn't been checked yet, so type and size are tested again
      // in the reader.
      const dataUrl = await readPicture(path)
      if (dataUrl === null) throw new Error('그림을 읽지 못했어요 — 파일이 깨졌거나 너무 커요.')
      return { path, sourcePath, dataUrl }
    },
  }

  /** Projects keep no bitmaps, so one is taken over as what they do keep. Returns the file to go on with. */
  async function asPng(path: string): Promise<string> {
    const picture = await platform.images.convert(path, { format: 'png' })
    // If the conversion gives nothing, the bitmap itself goes on, and the reader decides later
    // whether it can be shown.
    if (!picture) return path
    const folder = pastedImagesFolder(platform.system)
    // The name follows from the converted bytes, so choosing the same picture again writes the
    // same file and adds no second copy.
    const hash = createHash('sha256').update(picture.bytes).digest('hex').slice(0, 20)
    const copy = join(folder, `paste_${hash}.png`)
    await ensureDir(folder)
    await atomicWrite(copy, picture.bytes)
    return copy
  }
}

async function writeUnderFreeName(dir: string, bytes: Uint8Array): Promise<string> {
  // Tries `thumbnail.png`, then `thumbnail_2.png`, `thumbnail_3.png` and so on. It ends by
  // returning a path or by an error other than EEXIST.
  for (let number = 1; ; number += 1) {
    const path = join(dir, number === 1 ? 'thumbnail.png' : `thumbnail_${number}.png`)
    try {
      // The flag `wx` creates the file and fails if it exists, in one step. Two exports at once
      // therefore can't take the same name, as they could with a separate check.
      const file = await open(path, 'wx')
      try {
        // The file is closed whether or not the write succeeds, and before the removal below,
        // since an open file may refuse to be deleted on Windows.
        await file.writeFile(bytes).finally(() => file.close())
      } catch (error) {
        // Half a picture must not pass for a thumbnail.
        await removePatiently(path).catch(() => {})
        throw error
      }
      return path
    } catch (error) {
      // Only a taken name leads on to the next number. A full disk or a denied permission would
      // fail for every name, so it stops the loop.
      if (errorCode(error) !== 'EEXIST')
        throw new Error(`썸네일을 저장하지 못했어요 — ${basename(path)}`, { cause: error })
    }
  }
}
