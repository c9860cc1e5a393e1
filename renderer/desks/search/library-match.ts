import type { LibraryVideo } from '../../../common/search/library-video.ts'
import { seriesTitle } from '../../../common/search/series-title.ts'

/** Whether the library has a work that is known by its name only. */

type NamedFile = Pick<LibraryVideo, 'file_name'>

/** For comparing: spelling marks don't tell two works apart. */
const normalizeTitle = (title: string): string =>
  title
    .normalize('NFC')
    .toLowerCase()
    .replace(/[\s.\-_[\]()·:,'"]/g, '')

const titleOf = ({ file_name }: NamedFile) => normalizeTitle(seriesTitle(file_name))

const emptyNames: ReadonlySet<string> = new Set(['영상', '동영상', 'video', 'movie', 'new', '무제'])

/** The file's name doesn't say which work it is. */
export function isGenericFileTitle(file_name: string): boolean {
  const title = titleOf({ file_name })
  return title.length < 2 || emptyNames.has(title) || /^(?:0\d*|\d{1,2})$/.test(title)
}

export interface LibraryTitleMatch {
  readonly found: boolean
  readonly count: number
  readonly title: string | null
}

export function findLibraryTitleMatch(program: string | null, films: readonly NamedFile[]): LibraryTitleMatch {
  const wanted = normalizeTitle(program ?? '')
  const matches = films.filter((film) => {
    const title = titleOf(film)
    return wanted.length >= 2 && title.length >= 2 && (title.includes(wanted) || wanted.includes(title))
  })
  const [first] = matches
  return { found: first !== undefined, count: matches.length, title: first ? seriesTitle(first.file_name) : null }
}
