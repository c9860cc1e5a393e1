/*
 * Checks how a clip is traced by sound and then by picture, how picture pieces are merged into a
 * match, and which private film explains most of a clip. The table feeds fixed answers or errors
 * to searchAudioThenVisual and compares both the outcome and the order of the reported phases. The
 * remaining tests cover rejection, stopping by the user, and the two helpers on their own.
 */
import { expect, it, vi } from 'vitest'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import { stoppedWork } from '../../kit/texts/error-text.ts'
import { longestPrivateSource, type SearchOptions, type SearchPhase, searchAudioThenVisual } from './clip-search.ts'
import { mergeVisualSegments } from './merge-visual-segments.ts'
import { matchOf, pieceOf } from './search-results-for-tests.ts'

const nothing = matchOf([], { verdict: 'none', match_coverage: 0 })
/**
 * The coverage is set freely, apart from the ranges, to test the threshold. The open range 10 to
 * 20 is just what `seen` fills, so merging the two explains all 20 seconds.
 */
const heard = (match_coverage: number) => matchOf([pieceOf([0, 10])], { match_coverage, unmatched_ranges: [[10, 20]] })
const seen = matchOf([pieceOf([10, 20])], { found_by: 'visual' })
/**
 * Stands for a picture match that the sound search itself brings back, which is why it is passed
 * as `audio` below.
 */
const unsure: SearchResult = { ...seen, verdict: 'tentative' }
const both: SearchOptions = { fillCoverage: true, dropWeakCloudVisual: true }

// The rows with 0.59 and 0.6 enclose the threshold: just below it the pictures are asked to
// complete the match, at it they aren't. Rows without phases expect both searches to be reported.
it.each<{
  readonly what: string
  readonly audio: SearchResult | Error
  readonly visual: SearchResult | Error
  readonly options?: SearchOptions
  readonly phases?: readonly SearchPhase[]
  readonly outcome: object
}>([
  { what: 'a sound match', audio: heard(0.3), visual: seen, phases: ['audio'], outcome: { foundBy: 'audio' } },
  { what: 'nothing heard', audio: nothing, visual: seen, outcome: { result: seen, foundBy: 'visual' } },
  {
    what: 'a failed sound search',
    audio: new Error('소리를 못 읽었어요'),
    visual: seen,
    outcome: { result: seen, foundBy: 'visual', audioError: '소리를 못 읽었어요' },
  },
  { what: 'a picture match from the index', audio: unsure, visual: nothing, outcome: { result: unsure } },
  {
    what: 'the same where it must be sure',
    audio: unsure,
    visual: nothing,
    options: both,
    outcome: { result: nothing },
  },
  {
    what: 'little heard, and completed',
    audio: heard(0.59),
    visual: seen,
    options: both,
    outcome: { foundBy: 'audio', result: { match_coverage: 1, unmatched_ranges: [], verdict: 'confident' } },
  },
  { what: 'enough heard', audio: heard(0.6), visual: seen, options: both, phases: ['audio'], outcome: {} },
  { what: 'nothing to complete it', audio: heard(0.5), visual: new Error('-'), options: both, outcome: {} },
])('$what', async ({ audio, visual, options, phases = ['audio', 'visual'], outcome }) => {
  const reported: SearchPhase[] = []
  // Throws only when the search is called, so an error given for a search that isn't needed does
  // no harm.
  const answer = (result: SearchResult | Error) => async () => {
    if (result instanceof Error) throw result
    return result
  }
  const found = searchAudioThenVisual(answer(audio), answer(visual), (phase) => reported.push(phase), options)
  expect(await found).toMatchObject(outcome)
  expect(reported).toEqual(phases)
})

// With the sound search failed the pictures have to decide, so theirs is the error that comes out.
it('fails only with the search that had to decide', async () => {
  const search = searchAudioThenVisual(
    () => Promise.reject(new Error('소리')),
    () => Promise.reject(new Error('화면')),
  )
  await expect(search).rejects.toThrow('화면')
})

it('looks at no pictures once the user has stopped it', async () => {
  const seen = vi.fn(async () => nothing)
  // A stop arrives as a rejection like any other failure, but must not lead on to the second
  // search.
  await expect(searchAudioThenVisual(() => Promise.reject(stoppedWork()), seen)).rejects.toThrow('cancelled by user')
  expect(seen).not.toHaveBeenCalled()
})

it('adds only what lies beside the pieces it has', () => {
  const base = matchOf([pieceOf([10, 20])], {
    unmatched_ranges: [
      [0, 10],
      [20, 40],
    ],
    verdict: 'tentative',
  })
  // The pieces reach 0.6 and 0.5 seconds into the one that ends at 20, and only the latter is
  // taken. Together 10 to 20 and 19.5 to 30 cover 20 of 40 seconds, hence 0.5.
  const extra = matchOf([pieceOf([19.4, 30]), pieceOf([19.5, 30])])
  expect(mergeVisualSegments(base, extra)).toMatchObject({
    segments: [{ shorts_range: [10, 20] }, { shorts_range: [19.5, 30] }],
    match_coverage: 0.5,
    unmatched_ranges: [
      [0, 10],
      [30, 40],
    ],
    verdict: 'confident',
  })
  // The very same object comes back when nothing is added.
  expect(mergeVisualSegments(base, matchOf([pieceOf([12, 18])]))).toBe(base)
})

it('finds the film that explains most, of those on this computer', () => {
  const film = (video_id: string, to: number): MatchSegment =>
    pieceOf([0, to], { video_id, file_path: `/films/${video_id}.mp4` })
  const lost = pieceOf([0, 99], { file_path: null })
  const shared = pieceOf([0, 99], { source: 'shared', file_path: null })
  // The two pieces of b add up to 12 seconds, level with a and c, so a wins as the one met first.
  // The 99 seconds of `lost` and `shared` don't count: one has no path, the other isn't private.
  const segments = [lost, shared, film('a', 12), film('b', 6), film('c', 12), film('b', 6)]
  expect(longestPrivateSource(matchOf(segments))).toEqual({ video_id: 'a', file_path: '/films/a.mp4' })
  expect([longestPrivateSource(matchOf([lost, shared])), longestPrivateSource(null)]).toEqual([null, null])
})
