import { parentFolder, pathBaseName } from '../../../../common/path-parts.ts'
import type { ListedLibraryVideo } from '../../../../common/search/library-video.ts'
import { seriesTitle, stripExtension } from '../../../../common/search/series-title.ts'
import type { OriginalWork } from '../../../office/state/member-state.ts'

/** The archive keeps single files; the user thinks of films and series. */
export interface LibraryWork {
  readonly title: string
  /** At least one. */
  readonly files: readonly ListedLibraryVideo[]
}

/** The tenth episode comes after the ninth. */
export const byKoreanOrder = new Intl.Collator('ko', { numeric: true }).compare

/** Each episode by itself. */
export function worksPerFile(videos: readonly ListedLibraryVideo[]): readonly LibraryWork[] {
  return videos
    .map((video) => ({ title: stripExtension(video.file_name), files: [video] }))
    .toSorted((one, other) => byKoreanOrder(one.title, other.title))
}

/** The episodes of a series together; the longest series come first. */
export function groupSeries(videos: readonly ListedLibraryVideo[]): readonly LibraryWork[] {
  const outerFolders = foldersAround(new Set(videos.map(folderOf)))
  const series = Map.groupBy(
    videos,
    (video) => seriesTitleFromFolder(folderOf(video), outerFolders) ?? seriesTitle(video.file_name),
  )
  return [...series]
    .map(([title, files]) => ({
      title,
      files: files.toSorted((one, other) => byKoreanOrder(one.file_name, other.file_name)),
    }))
    .toSorted((one, other) => other.files.length - one.files.length || byKoreanOrder(one.title, other.title))
}

/** The title, or the file of the work that is looked for: people don't know which work their film was put into. */
export function nameFound({ title, files }: LibraryWork, wanted: string): string | undefined {
  const names = [title, ...files.map(({ file_name }) => file_name)].map((name) => name.normalize('NFC'))
  return names.find((name) => name.toLowerCase().includes(wanted))
}

/** The folder that a work stands in; one that only the series itself is in belongs to the series. */
export function workFolderLabel({ title, files: [first] }: LibraryWork): string {
  const folder = first ? folderOf(first) : ''
  return pathBaseName(folder) === title ? parentFolder(folder) : folder
}

/** The work as a remake keeps it, with the files that can be used. */
export function originalWork({ title, files }: LibraryWork): OriginalWork {
  const present = files.filter(({ file_missing }) => !file_missing)
  return {
    title,
    fileCount: present.length,
    files: present.map(({ local_video_id: video_id, file_name, file_path }) => ({ video_id, file_name, file_path })),
  }
}

const sortingFolders: ReadonlySet<string> = new Set([
  ...['영화', '영화원본', '원본', '원본영상', '드라마', '예능', '방송', '자료', '작업', '기타'],
  ...['movie', 'movies', 'video', 'videos', 'media', 'download', 'downloads', 'source', 'etc'],
  // Folders that every system has.
  ...['desktop', 'documents', 'my documents', 'my videos', 'pictures', 'music', 'onedrive'],
  ...['바탕 화면', '바탕화면', '다운로드', '문서', '내 문서', '동영상', '비디오', '내 비디오', '사진', '음악'],
])
const driveName = /^[a-z]:$/i
const sortingFolderEnding = /(?:영화|드라마|예능|방송|영상|자료|콘텐츠|모음|보관|백업)$/

/** The series that the folder is named after; null for a folder that only keeps things in order. */
function seriesTitleFromFolder(folder: string, outerFolders: ReadonlySet<string>): string | null {
  const name = pathBaseName(folder).trim()
  const sorts =
    name.length < 2 || driveName.test(name) || sortingFolders.has(name.toLowerCase()) || sortingFolderEnding.test(name)
  return sorts || outerFolders.has(folder) ? null : name
}

/** Every folder that some of the folders lie in. */
function foldersAround(folders: Iterable<string>): ReadonlySet<string> {
  const around = new Set<string>()
  for (const folder of folders) {
    for (let outer = parentFolder(folder); outer && !around.has(outer); outer = parentFolder(outer)) around.add(outer)
  }
  return around
}

/** In whole letters, which some systems take apart. */
const folderOf = ({ file_path }: ListedLibraryVideo) => parentFolder(file_path.normalize('NFC'))
