import { expect, it } from 'vitest'
import {
  daysBetween,
  formatDays,
  lifeEpisodes,
  medianOf,
  parseIsoDay,
  survivalRisk,
  survivalSpanText,
} from './life-records.ts'
import { rightsInputForTests as input, lifeRecordForTests as record } from './rights-for-tests.ts'
import { buildRightsModel } from './rights-model.ts'
import { koreanTitleWords } from './title-words.ts'
import { firstKnownHashtag, workHashtagIndex } from './work-names.ts'

it('counts days of the calendar only', () => {
  expect(['2024-02-30', '2024-2-3', null].map(parseIsoDay)).toEqual([null, null, null])
  expect(daysBetween('2024-03-01', '2024-02-28')).toBeNull()
  expect(daysBetween('2024-02-28', '2024-03-01')).toBe(2)
  expect(formatDays(medianOf([3, 9, 4, 10]) ?? 0)).toBe('6.5')
})

it('tells how long a video lived', () => {
  expect(survivalSpanText(record('a'))).toBe('9일째 공개 확인')
  expect(survivalSpanText(record('a', { gone: '2024-01-12' }))).toBe('9~11일 사이')
  expect(survivalSpanText(record('a', { last: '2024-01-01', gone: '2024-01-01' }))).toBe('0일 공개')
  expect(survivalSpanText(record('a', { gone: '2024-01-02' }))).toBe('기간 확인 중')
  const episode = { episode: 1.5, first: '2024-01-01', last: '2024-01-02', gone: null }
  expect(lifeEpisodes(record('a', { episodes: [episode] }))).toEqual([{ ...episode, episode: 1 }])
  const risks = [
    [2, 2],
    [3, 0],
    [4, 1],
    [8, 1],
  ] as const
  expect(risks.map(([total, gone]) => survivalRisk({ total, gone }))).toEqual(['unknown', 'safe', 'risky', 'watch'])
})

it('ranks channels by what they took down, and keeps unknown channels apart', () => {
  const gone = { gone: '2024-01-12' }
  const thrice = [1, 2, 3].map((episode) => ({
    episode,
    first: `2024-01-0${episode}`,
    last: `2024-01-0${episode}`,
    ...gone,
  }))
  const { chRank } = buildRightsModel(
    input([
      record('a', { ...gone, channelTitle: '가' }),
      record('b', { ...gone, channelTitle: '나' }),
      record('c', { ...gone, channelId: 'UC1', channelTitle: '다', episodes: thrice }),
      record('d', { channelId: 'UC2', channelTitle: '라' }),
    ]),
  )
  expect(chRank.map(({ name, removed }) => [name, removed])).toEqual([
    ['다', 3],
    ['가', 1],
    ['나', 1],
  ])
})

it('shows the folders that are switched on', () => {
  const rows = [record('a', { external: true }), record('b', { channelId: 'UC1' }), record('c', { channelId: 'UC2' })]
  const channelFolder = { UC1: 'movie' }
  const everythingOff = new Set(['qudrama', 'movie', 'unassigned'])
  const all = buildRightsModel(input(rows, { channelFolder, folders: [{ id: 'movie' }], rightsOff: everythingOff }))
  expect([all.allOff, all.rows.length, all.rightsCountByFolder.get('movie')]).toEqual([true, 0, 1])
  const tab = { channelFolder, categoryFolders: [{ id: 'movie' }] }
  const ids = (rightsFolder: string) =>
    buildRightsModel(input(rows, { ...tab, rightsFolder })).rows.map(({ life }) => life.videoId)
  expect([ids('all'), ids('movie'), ids('elsewhere')]).toEqual([['a', 'b'], ['b'], ['a', 'b']])
})

it('finds works and persons in titles', () => {
  expect(koreanTitleWords('충격! 강호철이 울었던 이유 #부두 강호철은 최고')).toEqual(['강호철이', '강호철'])
  const model = buildRightsModel(
    input([
      record('a', { title: '강호철이 왔다 #부두 #부두 #Shorts #x', gone: '2024-01-12', viewCount: 5 }),
      record('b', { title: '강호철 등장 #부두' }),
    ]),
  )
  expect(model.worksAll).toMatchObject([{ k: '부두', n: 2, views: 5, gone: 1, medSpan: 9, avgHot: 2 }])
  expect(model.kwsAll.map(({ k, n }) => [k, n])).toEqual([['강호철', 2]])
  expect(firstKnownHashtag('x #shorts #비오는_부두', workHashtagIndex(['비 오는 부두']))).toBe('비 오는 부두')
})
