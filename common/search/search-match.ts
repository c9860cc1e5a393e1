import type { SearchResult } from './search-result.ts'

/** Where sound alone explains less of a clip than this, a search by picture fills the gaps. */
export const audioCoverageThreshold = 0.6

export function hasSearchMatch(result: Pick<SearchResult, 'verdict'> | null | undefined): boolean {
  return Boolean(result && result.verdict !== 'none')
}
