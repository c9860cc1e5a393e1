import type { SearchResult } from './search-result.ts'

/** Where sound alone explains less of a clip than this, a search by picture fills the gaps. */
export const audioCoverageThreshold = 0.6

/** There is an original: a verdict alone is nothing to show or to cut from. */
export function hasSearchMatch<
  Result extends Pick<SearchResult, 'verdict'> & { readonly segments: readonly unknown[] },
>(result: Result | null | undefined): result is Result {
  return Boolean(result && result.verdict !== 'none' && result.segments.length > 0)
}
