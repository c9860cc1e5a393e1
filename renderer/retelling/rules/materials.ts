import type { FoundClips, IssueClip, IssuePhoto } from '../../../common/issue/issue-records.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import type { ShortBoard } from '../short-board.ts'

/** Which pictures and clips lie on the desk, and which of them go into the short. */

type Photos = Pick<ShortBoard, 'photos' | 'photoOff' | 'photoCands' | 'candPath'>

export const isImageFile = (path: string) => /\.(?:jpe?g|png|webp|bmp|gif)$/i.test(path)
/** What can be dropped on the desk. */
export const isMaterialFile = (path: string) => /\.(?:jpe?g|png|webp|mp4|mov|mkv|webm)$/i.test(path)

/** Pictures that did not come from a candidate. */
export function stillPhotos({ photos, candPath }: Pick<Photos, 'photos' | 'candPath'>): readonly IssuePhoto[] {
  const downloads = new Set(Object.values(candPath))
  return (photos ?? []).filter(({ path }) => isImageFile(path) && !downloads.has(path))
}

export function ownVideos({ photos }: Pick<Photos, 'photos'>): readonly IssuePhoto[] {
  return (photos ?? []).filter(({ path }) => !isImageFile(path))
}

/** Candidates that the user took, each with its file. */
export function fetchedPhotos({ photos, photoCands, candPath }: Omit<Photos, 'photoOff'>) {
  return photoCands.flatMap((candidate) => {
    const photo = photos?.find(({ path }) => path === candPath[candidate.image_url])
    return photo ? [{ candidate, photo }] : []
  })
}

/** Pictures as they stand on the desk, then the user's videos. */
export function exportPhotos(board: Photos): readonly IssuePhoto[] {
  const { photoOff } = board
  const isOn = ({ path }: IssuePhoto) => !photoOff.includes(path)
  const downloaded = fetchedPhotos(board).map(({ photo }) => ({ ...photo, added: true }))
  return [...stillPhotos(board).filter(isOn), ...downloaded.filter(isOn), ...ownVideos(board)]
}

export function exportClips({ clipPool, clipOn }: Pick<ShortBoard, 'clipPool' | 'clipOn'>): readonly IssueClip[] {
  return (clipPool ?? []).filter(({ video_id }) => clipOn.includes(video_id))
}

/** The user's own files, which outlive every new search. */
export function unusedAddedFiles({ photos, candPath }: Pick<Photos, 'photos' | 'candPath'>): readonly IssuePhoto[] {
  const downloads = new Set(Object.values(candPath))
  return (photos ?? []).filter(({ path, added }) => added && !downloads.has(path))
}

/** How many pictures to look for: one for each line that no clip fills, and some to choose from. */
export function photoQuota(lines: number, clips: number): number {
  return Math.max(8, Math.min(30, lines - clips + 3)) + 6
}

/** Every clip once, without those that are known. */
export function newClips(
  { clips, more_clips }: Pick<FoundClips, 'clips' | 'more_clips'>,
  known: readonly IssueClip[] = [],
): readonly IssueClip[] {
  const seen = new Set(known.map(({ video_id }) => video_id))
  return [...clips, ...more_clips].filter(({ video_id }) => !seen.has(video_id) && seen.add(video_id))
}

/** A file of the user's as it lies on the desk. */
export function ownFile(path: string, source = titleFromFileName(path)): IssuePhoto {
  return { path, source, domain: '', page_url: '', title: '', width: 0, height: 0, added: true }
}

const longestTitle = 30
/** Digits and signs, with the words that programs put between them. */
const numbering = String.raw`(?:[\d\s_.,:()[\]-]|오전|오후|am|pm|at|copy|복사본|사본)*`
const deviceNames =
  'img|dsc|dscn|pxl|photo|video|image|kakaotalk|screen[ _]?shot|screen[ _]?record(?:ing)?|capture|recording|rpreplay(?:_final)?|스크린샷|캡처|화면 ?기록|화면 ?녹화|녹화'
const unnamedPattern = new RegExp(`^(?:(?:${deviceNames})${numbering}|[\\d\\s_.,:()[\\]-]*)$`, 'i')
const stampPattern =
  /(?<!\d)(?:19|20)\d\d([-_.]?)\d\d\1\d\d(?: +|_|-)(?:(?:오전|오후|at)\s+)?\d{1,2}([-_.:]?)\d\d\2\d\d/i

/** What the user called the file; empty for names that a device gave it. */
export function titleFromFileName(path: string): string {
  const name = pathBaseName(path)
    .normalize('NFC')
    .replace(/\.[^.]*$/, '')
    .trim()
  if (unnamedPattern.test(name) || stampPattern.test(name)) return ''
  return name.replaceAll('_', ' ').replace(/\s+/g, ' ').trim().slice(0, longestTitle)
}

/** "첫, 둘, 셋 외" */
export function namesWithOthers(names: readonly string[]): string {
  return names.slice(0, 3).join(', ') + (names.length > 3 ? ' 외' : '')
}
