import { expect, it } from 'vitest'
import type { ListedLibraryVideo } from '../../../../common/search/library-video.ts'
import { seriesTitle } from '../../../../common/search/series-title.ts'
import { countTreeWorks, type LibraryFolderNode, libraryFolderTree, wayToFolder } from './library-folders.ts'
import { groupSeries, nameFound, originalWork, worksPerFile } from './library-works.ts'

it.each([
  ['바다일기 제123회.mp4', '바다일기'],
  ['Tidewater S01E02.mkv', 'Tidewater'],
  ['Show.S02E03.1080p.mkv', 'Show'],
  ['Drama EP.12.mp4', 'Drama'],
  ['DramaEP12.mp4', 'Drama'],
  ['별빛정원_03화_고화질.mp4', '별빛정원'],
  ['다큐 [5부].mp4', '다큐'],
  // What counts as an episode is decided by kind, then by place.
  ['연애학교 18기 1화.mp4', '연애학교 18기'],
  ['Show 2시즌 3화.mp4', 'Show 2시즌'],
  // Nothing would be left.
  ['1화 바다일기.mp4', '1화 바다일기'],
  ['제1화.mp4', '제1화'],
  ['Ep 3.mp4', 'Ep 3'],
  // No episodes.
  ['바다일기 5부작.mp4', '바다일기 5부작'],
  ['Home 2.mp4', 'Home 2'],
  ['Title (1).mp4', 'Title (1)'],
])('%s belongs to %s', (name, title) => {
  expect(seriesTitle(name)).toBe(title)
})

function film(path: string, more: Partial<ListedLibraryVideo> = {}): ListedLibraryVideo {
  const file_name = path.split(/[\\/]/).at(-1) ?? path
  return {
    local_video_id: path,
    file_name,
    file_path: path,
    status: 'completed',
    chunks: 1,
    indexed_at: '2026-12-01',
    error: null,
    file_missing: false,
    ...more,
  }
}

const titles = (works: readonly { readonly title: string }[]) => works.map(({ title }) => title)

/** The folder as nested names. */
const outline = ({ name, works, folders }: LibraryFolderNode): unknown => [name, titles(works), ...folders.map(outline)]

it('takes the episodes of a folder for a series, but not what only lies in order there', () => {
  const works = groupSeries([
    film('D:\\드라마\\바다일기\\2부.mp4'.normalize('NFD')),
    film('D:\\드라마\\바다일기\\10부.mp4'),
    film('D:\\드라마\\바다일기\\1부.mp4'),
    film('D:\\드라마\\주말드라마\\별빛 3화.mp4'),
    film('D:\\드라마\\A\\혼자.mp4'),
    film('D:\\작품\\밖.mp4'),
    film('D:\\작품\\안쪽 시리즈\\a.mp4'),
    film('movie.mp4'),
  ])
  expect(titles(works)).toEqual(['바다일기', '밖', '별빛', '안쪽 시리즈', '혼자', 'movie'])
  expect(works[0]?.files.map(({ file_name }) => file_name.normalize('NFC'))).toEqual(['1부.mp4', '2부.mp4', '10부.mp4'])
})

it('makes no work of what lies in a folder of the system, and finds a film by its file in any work', () => {
  for (const folder of [
    'C:\\Users\\a\\Desktop',
    '/home/a/바탕 화면',
    'C:\\Users\\a\\Documents',
    '/a/다운로드',
    '/a/문서',
    'D:',
  ]) {
    expect(titles(groupSeries([film(`${folder}\\겨울.mp4`), film(`${folder}\\봄.mp4`)]))).toEqual(['겨울', '봄'])
  }
  const [work] = groupSeries([
    film('D:\\내가 고른 것\\Winter.mp4'),
    film('D:\\내가 고른 것\\겨울 나라.mp4'.normalize('NFD')),
  ])
  const found = ['고른', 'winter', '겨울 나', '가을'].map((wanted) => work && nameFound(work, wanted))
  expect(found).toEqual(['내가 고른 것', 'Winter.mp4', '겨울 나라.mp4', undefined])
})

it('shows the innermost folder that holds everything, and series beside their own folders', () => {
  const series = [film('D:\\드라마\\바다일기\\01화.mp4'), film('D:\\드라마\\바다일기\\02화.mp4')]
  expect(outline(libraryFolderTree(groupSeries(series)))).toEqual(['드라마', ['바다일기']])
  expect(outline(libraryFolderTree(worksPerFile(series)))).toEqual(['바다일기', ['01화', '02화']])

  const top = libraryFolderTree(
    groupSeries([...series, film('D:\\영화\\명작\\옛날\\겨울.mp4'), film('D:\\영화\\봄.mp4')]),
  )
  expect(outline(top)).toEqual(['D:', [], ['드라마', ['바다일기']], ['영화', ['봄'], ['명작', ['옛날']]]])
  expect(countTreeWorks(top)).toBe(3)
  expect(titles(wayToFolder(top, 'D:\\영화\\명작').map(({ name }) => ({ title: name })))).toEqual([
    'D:',
    '영화',
    '명작',
  ])
  expect(wayToFolder(top, 'gone')).toEqual([top])
})

it('gives a remake only the files that are there', () => {
  const [work] = groupSeries([film('/자료/봄 1화.mp4'), film('/자료/봄 2화.mp4', { file_missing: true })])
  expect(work && originalWork(work)).toEqual({
    title: '봄',
    fileCount: 1,
    files: [{ video_id: '/자료/봄 1화.mp4', file_name: '봄 1화.mp4', file_path: '/자료/봄 1화.mp4' }],
  })
})
