import { localTimeStamp } from '../../common/local-time-stamps.ts'
import type { BundlePurpose } from '../../common/projects/project-bundle.ts'
import { type DeskMemberId, memberGenres } from '../../common/staff/member-kinds.ts'

const genreLabels: Readonly<Record<string, string>> = {
  longform: '롱폼해외반응',
  issue: '인물이슈',
  movie: '영화드라마',
  variety: '예능',
  viral: '바이럴',
}

/** The tab of a member, as bundles and their notes name it. */
export function genreLabelOf(member: DeskMemberId): string {
  const genre = memberGenres[member]
  return genreLabels[genre] ?? genre
}

export function bundleFileName(purpose: BundlePurpose, member: DeskMemberId, title: unknown, now: Date): string {
  const report = purpose === 'report' ? '오류보고_' : ''
  return `TLW_${report}${genreLabelOf(member)}_${fileNameTitle(title)}_${localTimeStamp(now, 'YYYYMMDD-HHMM')}.zip`
}

const longestTitle = 40
/** Names that Windows keeps for its devices, with or without an extension. */
const deviceName = /^(con|prn|aux|nul|com\d|lpt\d)(\..*)?$/is

/** The title as every system accepts it in a file name. */
function fileNameTitle(title: unknown): string {
  const text = typeof title === 'string' ? title : ''
  const name = [...text]
    .slice(0, longestTitle)
    .join('')
    .normalize('NFC')
    .replace(/[<>:"/\\|?*\x00-\x1f\x7f]/g, '_')
    .replace(/[. ]+$/, '')
    .trim()
  if (name === '') return '프로젝트'
  return deviceName.test(name) ? `_${name}` : name
}

/** The name itself, then the ones with a number that are tried when it is taken. */
export function numberedZipName(name: string, number: number): string {
  if (number === 1) return name
  const [, stem, ending] = /^(.*)(\.zip)$/is.exec(name) ?? [name, name, '']
  return `${stem} (${number})${ending}`
}
