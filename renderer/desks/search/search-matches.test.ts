import { expect, it } from 'vitest'
import { matchOf, pieceOf } from '../../production/matching/search-results-for-tests.ts'
import { searchMatchRows } from './search-matches.ts'

it('lists what the archive found, the likeliest first', () => {
  const shared = {
    source: 'shared',
    original_range: [3725.6, 3729],
    video_title: '',
    channel_title: '골목 영화관',
  } as const
  const own = { source: 'private', file_name: '3화.mp4', original_range: [65, 70] } as const
  expect(searchMatchRows(matchOf([pieceOf([0, 4], shared), pieceOf([0, 4], own)]))).toMatchObject([
    { title: '(제목 없음)', channel: '골목 영화관', pill: '공유 채널', tc: '1:02:05', thumbStart: 3725, best: true },
    { title: '3화.mp4', channel: '내 라이브러리', pill: '내 파일', tc: '1:05', best: false },
  ])
  expect([searchMatchRows(null), searchMatchRows(matchOf([pieceOf([0, 4])], { verdict: 'none' }))]).toEqual([[], []])
})
