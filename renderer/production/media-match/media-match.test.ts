import { expect, it } from 'vitest'
import { type MediaItem, readMediaItem } from '../../../common/production/found-materials.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { assignLinePictures, carryLineQueries, mapLineQueries } from './line-pictures.ts'
import {
  completeMediaMatch,
  isBasisStale,
  mediaCutList,
  mediaMatchBoard,
  peekMediaMatch,
  placeMediaItem,
  remapLineQueries,
  removeLineMedia,
  restoreMediaMatch,
  setMediaBasis,
  spareImages,
} from './media-match.ts'

const item = (id: string, kind: MediaItem['kind'] = 'image', query = 'q'): MediaItem => {
  return readMediaItem({ id, kind, query, url: `https://example.com/${id}`, title: id })
}
const [a, b, c] = [item('a'), item('b', 'video'), item('c')]
const reference = (): ReferenceExtract => {
  const nothing = { style_id: 'viral', title: '', top_text: '', raw: '', analysis: '' }
  return { ...nothing, segments: [], screen_texts: [] }
}
const ids = (lines: ReadonlyMap<number, MediaItem>) => [...lines].map(([line, { id }]) => `${line}${id}`).join(' ')

it.each([
  ['pictures and clips in turn', [1, 1, 1], [a, c, b], '0a 1b 2c'],
  ['a line without a query as a clip', [1, 0, 1], [a, b, c], '0a 2c'],
  ['every item once', [1, 1], [a], '0a'],
  ['nothing for an unknown query', [2], [a], ''],
])('lays %s', (_, lineQueries, items, lines) => {
  expect(ids(assignLinePictures({ lineQueries, items, queries: ['q'] }))).toBe(lines)
})

it('keeps the queries with their lines', () => {
  expect(mapLineQueries(['가', ' ', '나', '다'], [2, 1])).toEqual([2, 0, 1, 0])
  expect(carryLineQueries(['가', '나'], [1, 2], ['가', '다'])).toEqual([1, 2])
  expect(carryLineQueries(['가', '가'], [1, 2], ['새', '가', '가'])).toEqual([0, 1, 2])
})

it('keeps what the user lays by hand, through an edit and a restart', () => {
  const extract = reference()
  const found = { items: [a, b, c], queries: ['q', 'r'], line_queries: [1, 2], warnings: [] }
  const lines = ['가', '', '나']
  completeMediaMatch(extract, found, lines)
  const cut = () => ids(peekMediaMatch(extract)?.cut ?? new Map())
  expect(cut()).toBe('0a')
  expect(placeMediaItem(extract, c, 3)).toBeNull()
  removeLineMedia(extract, 0)
  expect([placeMediaItem(extract, b, 3), cut(), spareImages(extract).map(({ id }) => id)]).toEqual([
    0,
    '0b',
    ['a', 'c'],
  ])
  expect(mediaCutList(extract)).toEqual([{ index: 0, kind: 'video', url: b.url, id: 'b', title: 'b' }])

  const board = mediaMatchBoard(extract)
  const reopened = reference()
  restoreMediaMatch(reopened, JSON.parse(JSON.stringify(board)))
  expect(JSON.stringify(mediaMatchBoard(reopened))).toBe(JSON.stringify(board))

  setMediaBasis(extract, lines)
  expect([cut(), isBasisStale({ items: found.items, basis: lines }, ['가', '', '다'])]).toEqual(['', true])
  remapLineQueries(extract, lines)
  expect(cut()).toBe('0a')
  const empty = reference()
  restoreMediaMatch(empty, null)
  expect(peekMediaMatch(empty)?.status).toBe('restored')
})
