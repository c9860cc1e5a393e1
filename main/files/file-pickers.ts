/*
 * Builds the operations that bring files from the user into the program, out of open dialogs,
 * drops on the page and the clipboard. Dialog operations describe their question with `picker` and
 * pass it through `pick`, which gives a list, or `pickOne`, which reduces it to one path or null.
 * Two of them then hand paths on to the media walk, which turns folders into media files.
 * Clipboard and prepared pictures take another way: they are stored through helpers first, and the
 * page gets the path of what was kept.
 */
import { join } from 'node:path'
import { recordOf, textOrNull } from '../../common/json-fields.ts'
import { type Reader, shape, text } from '../../common/json-shape.ts'
import type { Runner } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { PageLink } from '../platform/page-link.ts'
import type { FileFilter, OpenDialogOptions, Platform } from '../platform/platform.ts'
import { saveClipboardLogo } from './clipboard-images.ts'
import { keepPicture, keepPrepared } from './kept-logos.ts'
import { expandMediaPaths, mediaExtensions, walkMediaFiles } from './media-walk.ts'

export interface FilePickerParts {
  readonly platform: Pick<Platform, 'dialogs' | 'clipboard' | 'system' | 'timers'>
  readonly link: Pick<PageLink, 'droppedFilePath'>
  readonly runner: Pick<Runner, 'call'>
  /** The thumbnail editor copies only pictures that the user chose. */
  readonly rememberPickedImage: (path: string) => void
  /** The work root in use. */
  readonly workRoot: () => string
}

export interface PreparedImage {
  /** Empty when the picture could not be made. */
  readonly path: string
}

const readPreparedImage: Reader<PreparedImage> = shape<PreparedImage>({ path: text })

const media: FileFilter = { name: 'Media', extensions: mediaExtensions }
const images: FileFilter = { name: '이미지', extensions: ['png', 'jpg', 'jpeg', 'webp', 'bmp'] }
const subtitles: FileFilter = { name: '자막', extensions: ['srt', 'smi', 'vtt'] }

/**
 * Evaluated while the module loads, which works because `picker` is a hoisted function
 * declaration; as a `const` arrow further down it would not exist yet.
 */
const issueMedia = {
  video: picker('넣을 영상 고르기', 'files', { name: '영상', extensions: ['mp4', 'mov', 'mkv', 'webm'] }),
  image: picker('넣을 사진 고르기', 'files', { name: '사진', extensions: ['jpg', 'jpeg', 'png', 'webp'] }),
  audio: picker('효과음 파일 고르기', 'file', {
    name: '소리',
    extensions: ['mp3', 'wav', 'm4a', 'aac', 'ogg', 'flac'],
  }),
  any: picker('넣을 사진·영상 고르기', 'files', {
    name: '사진·영상',
    extensions: ['jpg', 'jpeg', 'png', 'webp', 'mp4', 'mov', 'mkv', 'webm'],
  }),
} as const

const longestTitle = 80

/** Files and folders that the user chooses, drops or pastes. A cancelled choice is null or an empty list, never an error. */
export function filePickerOperations({ platform, link, runner, rememberPickedImage, workRoot }: FilePickerParts) {
  // The dialog is given the window that the call came from.
  const pick = (call: Call, options: OpenDialogOptions) => platform.dialogs.open(options, call.window)
  const pickOne = async (call: Call, options: OpenDialogOptions) => (await pick(call, options))[0] ?? null

  return {
    stylePickImage: async (call: Call, request?: { readonly title?: string }): Promise<string | null> => {
      // Trimmed before it is cut, so leading spaces use up none of the 80 characters. A title of
      // spaces only ends as an empty text, and `||` below then takes the default, which `??` would
      // not.
      const asked = textOrNull(recordOf(request).title)?.trim().slice(0, longestTitle)
      const path = await pickOne(call, picker(asked || '레터박스에 넣을 이미지 선택 (로고 등)', 'file', images))
      // Must happen before the path goes back, since the page may ask for a copy of the picture as
      // soon as it has it.
      if (path !== null) rememberPickedImage(path)
      return path
    },
    /** Where a file lies that was dropped onto the page, by the page's number for it; empty when it lies nowhere. */
    droppedFilePath: async (call: Call, fileNumber: number): Promise<string> => {
      const path = await link.droppedFilePath(call.window, fileNumber)
      if (path !== '') rememberPickedImage(path)
      return path
    },
    remakePickSrtFile: (call: Call) => pickOne(call, picker('원본 자막 파일 선택 (SRT·SMI)', 'file', subtitles)),
    searchPickMediaFile: (call: Call) =>
      pickOne(call, picker('검색 라이브러리에 추가할 영상/오디오 선택', 'file', media)),
    searchPickMediaFiles: (call: Call) =>
      pick(call, picker('검색 라이브러리에 추가할 영상/오디오 선택 (여러 개 가능)', 'files', media)),
    searchPickMediaFolder: async (call: Call): Promise<readonly string[]> => {
      const folder = await pickOne(call, picker('폴더 선택 — 안의 영상/오디오를 모두 분석', 'folder'))
      // Sorted by character codes, as `sort` does without a comparison: `a10.mp4` comes before
      // `a2.mp4`.
      return folder === null ? [] : [...(await walkMediaFiles(folder))].sort()
    },
    // The declared type does not bind what arrives at run time, so anything but an array counts as
    // no paths.
    searchExpandDropPaths: (_call: Call, paths: readonly string[]) =>
      expandMediaPaths(Array.isArray(paths) ? paths : []),
    issuePickMedia: (call: Call, request?: { readonly kind?: 'video' | 'image' | 'audio' }) => {
      const { kind } = recordOf(request)
      // Compared with the three names instead of looked up directly, so an unknown or absent kind
      // gets the mixed filter. The answer is a list for `audio` too, though that dialog lets only
      // one file be chosen.
      return pick(call, issueMedia[kind === 'video' || kind === 'image' || kind === 'audio' ? kind : 'any'])
    },
    longformPickDir: (call: Call, request?: { readonly title?: string }) => {
      const title = textOrNull(recordOf(request).title)
      return pickOne(call, picker(title ?? '작업 폴더 선택 — 대본과 편집 설계가 들어 있는 폴더', 'folder'))
    },

    styleClipboardImage: async (_call: Call): Promise<string | null> => {
      const png = await platform.clipboard.readImage()
      // No picture and a picture of zero bytes both give null, and nothing is stored.
      return png?.length ? keepPicture(png, platform.system) : null
    },
    longformPasteLogo: async (_call: Call): Promise<string | null> => {
      // Taken before the clipboard is read, so the time is that of the request however long the
      // reading takes.
      const now = new Date(platform.timers.now())
      return saveClipboardLogo(await platform.clipboard.readImage(), join(workRoot(), logosFolderName), now)
    },
    stylePrepareImage: async (
      _call: Call,
      request: { readonly path: string; readonly op?: 'cutout' | 'circle' },
    ): Promise<PreparedImage> => {
      const { path } = readPreparedImage(await runner.call('style.prepare_image', recordOf(request)))
      // An empty path passes through `&&` as it is, so `keepPrepared` is never asked to keep a
      // picture that was not made.
      return { path: path && (await keepPrepared(path, platform.system)) }
    },
  }
}

const logosFolderName = 'logos'

/**
 * Without a filter the `filters` key is left out altogether, as in the folder dialogs, rather than
 * set to undefined.
 */
function picker(title: string, pick: OpenDialogOptions['pick'], filter?: FileFilter): OpenDialogOptions {
  return { title, pick, ...(filter && { filters: [filter] }) }
}
