import type { IssuePhoto, PhotoCandidate } from '../../../common/issue/issue-records.ts'
import { patchStore } from '../../../common/store.ts'
import { cleanInvokeError, isForTheUser } from '../../kit/texts/error-text.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { measurePicture, type PictureSize } from '../material/picture-address.ts'
import { isImageFile, isMaterialFile, ownFile } from '../rules/materials.ts'
import { isBusy, type ShortDesk, type Zone } from '../short-desk.ts'
import { jobIdOf } from './job-id.ts'
import { askBeside } from './stage-work.ts'

/** What the user does with single pictures and files. */

export const longestSource = 30

export function addFiles(desk: ShortDesk, paths: readonly string[]): void {
  addPhotos(
    desk,
    paths.map((path) => ownFile(path)),
  )
}

export function dropFiles(desk: ShortDesk, zone: Zone, paths: readonly string[]): void {
  if (isBusy(desk)) return
  const usable = paths.filter(isMaterialFile)
  addFiles(desk, usable)
  if (usable.length === paths.length) return
  const text = `${paths.length - usable.length}개는 넣을 수 없는 파일이에요 — 사진은 jpg·png·webp, 영상은 mp4·mov·mkv·webm 을 넣어 주세요.`
  patchStore(desk.side, { note: { zone, text } })
}

export async function pickFiles(context: DeskContext, desk: ShortDesk, kind: 'video' | 'image'): Promise<void> {
  const board = desk.boards.current
  const paths = await context.bridge.issuePickMedia({ kind }).catch(() => [])
  if (!desk.boards.isStale(board)) addFiles(desk, paths)
}

/** A file lies on the desk once, however often it is put there. */
function addPhotos({ board }: ShortDesk, added: readonly IssuePhoto[]): void {
  const photos = board.get().photos ?? []
  const fresh = added.filter(({ path }, index) => {
    const isFirst = added.findIndex((other) => other.path === path) === index
    return isFirst && !photos.some((photo) => photo.path === path)
  })
  if (fresh.length > 0) patchStore(board, { photos: [...photos, ...fresh] })
}

/** The user's own files go; what was found only fades. */
export function leaveOutPhotos({ board }: ShortDesk, paths: readonly string[]): void {
  const { photos, photoOff } = board.get()
  const isOwn = (path: string) => photos?.find((photo) => photo.path === path)?.added === true
  patchStore(board, {
    photos: photos?.filter(({ path }) => !(paths.includes(path) && isOwn(path))) ?? null,
    photoOff: [...new Set([...photoOff, ...paths.filter((path) => !isOwn(path))])],
  })
}

export function takePhotos({ board }: ShortDesk, paths: readonly string[]): void {
  patchStore(board, { photoOff: board.get().photoOff.filter((path) => !paths.includes(path)) })
}

export function takeClips({ board }: ShortDesk, ids: readonly string[]): void {
  patchStore(board, { clipOn: [...new Set([...board.get().clipOn, ...ids])] })
}

export function leaveOutClips({ board }: ShortDesk, ids: readonly string[]): void {
  patchStore(board, { clipOn: board.get().clipOn.filter((id) => !ids.includes(id)) })
}

/** Downloads the picture, unless that was done before. */
export async function addCandidate(context: DeskContext, desk: ShortDesk, candidate: PhotoCandidate): Promise<void> {
  const { board, side } = desk
  const { image_url } = candidate
  const { candPath, workDir } = board.get()
  // One whose file has been deleted since is downloaded again.
  const known = board.get().photos?.find(({ path }) => path === candPath[image_url])
  if (known) return takePhotos(desk, [known.path])
  if (!workDir || side.get().fetching[image_url] === 'loading') return
  const fetching = (state: 'loading' | 'failed' | null) => {
    const { [image_url]: _before, ...others } = side.get().fetching
    patchStore(side, { fetching: state ? { ...others, [image_url]: state } : others })
  }
  fetching('loading')
  const answer = await askBeside(context, desk, (sender) =>
    context.bridge.issuePhotoAdd({ ...sender, work_dir: workDir, candidate }),
  )
  if (answer.kind === 'stale') return
  if (answer.kind === 'failure') {
    const said = cleanInvokeError(answer.failure)
    console.warn('[issue.photoAdd]', said)
    // Any site may refuse, so it is neither the account's fault nor that of a key.
    const text = isForTheUser(said)
      ? said
      : '이 사이트에서 사진을 받지 못했어요 — 다시 누르거나 다른 사진을 넣어 주세요.'
    patchStore(side, { note: { zone: 'photos', text } })
    return fetching('failed')
  }
  const photo = answer.value
  const { photos, photoCands, candPath: paths } = board.get()
  fetching(null)
  // A new search has taken its candidate away.
  if (!photoCands.some((other) => other.image_url === image_url)) return
  const others = (photos ?? []).filter(({ path }) => path !== photo.path)
  patchStore(board, { photos: [...others, photo], candPath: { ...paths, [image_url]: photo.path } })
}

export function writeSource({ board }: ShortDesk, path: string, text: string): void {
  const source = text.trim().slice(0, longestSource)
  const photos = board.get().photos?.map((photo) => (photo.path === path ? { ...photo, source } : photo)) ?? null
  patchStore(board, { photos })
}

const sourceOf = ({ board }: ShortDesk, path: string) =>
  board.get().photos?.find((photo) => photo.path === path)?.source

/**
 * Reads the source of a picture from a capture of its caption. Returns what was read, empty when nothing was. What the
 * user has written meanwhile stays.
 */
export async function readPhotoSource(
  context: DeskContext,
  desk: ShortDesk,
  capture: string,
  photo: string,
): Promise<string> {
  const { board, side } = desk
  const before = sourceOf(desk, photo)
  patchStore(side, { reading: [...side.get().reading, photo] })
  const answer = await askBeside(context, desk, (sender) =>
    context.bridge.issuePhotoSource({ ...sender, path: capture, job_id: jobIdOf(board.get().workDir) }),
  )
  if (answer.kind === 'stale') return ''
  patchStore(side, { reading: side.get().reading.filter((path) => path !== photo) })
  if (answer.kind === 'failure') console.warn('[issue.photoSource]', answer.error)
  const source = answer.kind === 'answer' ? answer.value.source.trim() : ''
  if (!source) {
    patchStore(side, { note: { zone: 'photos', text: '출처를 읽지 못했어요 — 사진 밑을 눌러 직접 적어 주세요.' } })
  } else if (sourceOf(desk, photo) === before) writeSource(desk, photo, source)
  return source
}

/** A capture this flat is a line of text, not a picture. */
const isCaption = ({ width, height }: PictureSize) => height <= 160 && width <= 900

/** A copied picture lies down with the others; the capture of a caption names the source of the last one. */
export async function pasteClipboardImage(
  context: DeskContext,
  desk: ShortDesk,
  measure: typeof measurePicture = measurePicture,
): Promise<void> {
  if (isBusy(desk)) return
  const board = desk.boards.current
  const path = await context.bridge.styleClipboardImage().catch(() => null)
  if (desk.boards.isStale(board)) return
  if (!path) {
    const text = '복사해 둔 사진이 없어요 — 화면을 캡처하거나 사진을 복사한 뒤 다시 해 주세요.'
    patchStore(desk.side, { note: { zone: 'photos', text } })
    return
  }
  const images = () => (desk.board.get().photos ?? []).filter((photo) => isImageFile(photo.path))
  const size = images().length > 0 ? await measure(context.bridge, path) : null
  if (desk.boards.isStale(board) || isBusy(desk)) return
  const captioned = images().findLast(({ source }) => !source.trim()) ?? images().at(-1)
  if (size && isCaption(size) && captioned) await readPhotoSource(context, desk, path, captioned.path)
  else addPhotos(desk, [ownFile(path, '')])
}
