import { describe, expect, it } from 'vitest'
import { findOriginal, improveCoverage, type OriginalMatchers, restrictMatchToFiles } from './find-original.ts'
import { mergeSegments, withSegments } from './match-segments.ts'
import { matchCoverage, matchedClips } from './matched-clips.ts'
import { lineTimecodeSeconds } from './reference-lines.ts'
import { matchOf, pieceOf } from './search-results-for-tests.ts'

const link = 'https://youtu.be/a'
const film = { video_id: 'film', file_path: '/films/film.mp4' }
const other = { video_id: 'other', file_path: '/films/other.mp4' }
const nothing = matchOf([], { verdict: 'none', match_coverage: 0 })

const offline = () => Promise.reject(new Error('오프라인'))
const matchers = (own: Partial<OriginalMatchers>): OriginalMatchers => ({
  matchFile: offline,
  searchAudio: offline,
  searchVisual: offline,
  ...own,
})

describe('finding the original', () => {
  it('looks into the one chosen film and nowhere else', async () => {
    const asked: object[] = []
    const weak = matchOf([pieceOf([0, 1])], { match_coverage: 0.1 })
    const matchFile = async (request: object) => {
      asked.push(request)
      return weak
    }
    expect(await findOriginal(link, [film], matchers({ matchFile }))).toEqual({ result: weak, error: null })
    expect(asked).toEqual([{ url: link, ...film }])
  })

  it('says why it found nothing', async () => {
    expect(await findOriginal(link, [film], matchers({}))).toEqual({ result: null, error: '오프라인' })
    const quiet = matchers({ searchVisual: async () => nothing })
    expect(await findOriginal(link, [], quiet)).toEqual({ result: nothing, error: '오프라인' })
  })

  it('counts what other films explained as not found', () => {
    const match = matchOf([pieceOf([0, 20]), pieceOf([20, 50], { video_id: 'other' })], {
      match_coverage: 5 / 6,
      unmatched_ranges: [[50, 60]],
    })
    const own = restrictMatchToFiles(match, [film])
    expect(own).toMatchObject({ segments: [{ video_id: 'film' }], verdict: 'confident', unmatched_ranges: [[20, 60]] })
    expect(matchCoverage(own)).toEqual({ pct: 33, partial: true })
    // What is worked out from the pieces and gaps later must agree.
    expect(matchCoverage(withSegments(own, own.segments)).pct).toBe(33)
    expect(restrictMatchToFiles(match, [film, other])).toBe(match)
    expect(restrictMatchToFiles(match, [{ ...film, video_id: 'third' }])).toMatchObject({
      segments: [],
      match_coverage: 0,
      unmatched_ranges: [[0, 60]],
      verdict: 'none',
    })
  })

  const closeLook = (end: number) =>
    matchOf([pieceOf([0, end])], { match_coverage: end / 60, unmatched_ranges: [[end, 60]] })

  it.each([
    ['is better', 0.4, closeLook(20), 0.5],
    ['is no better', 0.4, closeLook(10), 0.4],
    ['finds nothing', 0.4, nothing, 0.4],
    ['fails', 0.4, null, 0.4],
    ['isn’t needed', 0.65, closeLook(60), 0.65],
  ])('keeps the closer look when it %s', async (_, match_coverage, closer, expected) => {
    const match = matchOf([pieceOf([0, 14]), pieceOf([40, 50])], { match_coverage })
    const improved = await improveCoverage(link, match, async () => closer ?? offline())
    expect(improved.match_coverage).toBeCloseTo(expected)
  })
})

describe('lines located in the original', () => {
  const kept = pieceOf([10, 20], { original_range: [110, 120] })
  const inside = (second: number, more = {}) => pieceOf([12, 14], { original_range: [second, second + 2], ...more })

  it.each([
    ['touches a piece', pieceOf([19.8, 22]), undefined, true],
    ['lies within a piece', inside(113), undefined, false],
    ['lies where the piece puts it', inside(112.5), 1, false],
    ['lies elsewhere in the same film', inside(113), 1, true],
    ['lies in another film', inside(113, { file_path: '/films/other.mp4' }), 1, false],
  ])('one that %s', (_, extra, keepInteriorDeviationSec, isAdded) => {
    const options = keepInteriorDeviationSec === undefined ? {} : { keepInteriorDeviationSec }
    const merged = mergeSegments([kept], [extra], options)
    expect(merged).toEqual(isAdded ? [kept, extra] : [kept])
  })

  it('never moves what the subtitle file placed', () => {
    const placed = { ...kept, from_subtitle: true }
    expect(mergeSegments([placed], [inside(150)], { keepInteriorDeviationSec: 1 })).toEqual([placed])
  })

  it('counts the short anew', () => {
    const match = matchOf([kept], {
      match_coverage: 0.25,
      unmatched_ranges: [
        [0, 10],
        [20, 40],
      ],
    })
    expect(withSegments(match, [kept, pieceOf([20.01, 30])])).toMatchObject({
      match_coverage: 0.5,
      unmatched_ranges: [
        [0, 10],
        [30, 40],
      ],
    })
    const unknown = matchOf([], { match_coverage: 0.25 })
    expect(withSegments(unknown, [kept])).toMatchObject({ segments: [kept], match_coverage: 0.25 })
  })
})

it.each([
  ['1:02:05', 3_725],
  [' 7:05 ', 425],
  ['7:5', null],
  ['중간쯤', null],
])('sends the runner to second %s → %s, or nowhere', (timecode, sec) => {
  expect(lineTimecodeSeconds(timecode)).toBe(sec)
})

it('lists the pieces for the export, the surest first where two begin together', () => {
  const shared = pieceOf([5, 6], { source: 'shared', video_id: 'v1', file_path: null, matched_chunks: 1 })
  const clips = matchedClips(matchOf([shared, pieceOf([5, 8], { original_range: [65, 68] }), pieceOf([0, 5])]))
  expect(clips).toEqual([
    { source: 'private', file_path: '/films/film.mp4', start_sec: 0, end_sec: 5, shorts_start: 0, shorts_end: 5 },
    { source: 'private', file_path: '/films/film.mp4', start_sec: 65, end_sec: 68, shorts_start: 5, shorts_end: 8 },
    {
      source: 'shared',
      url: 'https://www.youtube.com/watch?v=v1',
      start_sec: 5,
      end_sec: 6,
      shorts_start: 5,
      shorts_end: 6,
    },
  ])
  expect([matchedClips(nothing), matchedClips(null)]).toEqual([null, null])
})
