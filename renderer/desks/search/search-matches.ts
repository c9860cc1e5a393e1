import { clockText } from '../../../common/search/clock-text.ts'
import { hasSearchMatch } from '../../../common/search/search-match.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import { segmentSubtitle, segmentTitle } from '../../../common/search/segment-text.ts'

/** A piece of an original that the archive found in a clip. */
export interface SearchMatchRow {
  readonly segment: MatchSegment
  /** From a shared channel, not from a file of the user's. */
  readonly shared: boolean
  readonly title: string
  readonly channel: string
  readonly pill: string
  /** Where it stands in the original, to read and in whole seconds. */
  readonly tc: string
  readonly thumbStart: number
  /** The first one, which is the most likely. */
  readonly best: boolean
}

export function searchMatchRows(result: SearchResult | null): readonly SearchMatchRow[] {
  if (!result || !hasSearchMatch(result)) return []
  return result.segments.map((segment, index) => {
    const [start] = segment.original_range
    const shared = segment.source === 'shared'
    return {
      segment,
      shared,
      title: segmentTitle(segment),
      channel: segmentSubtitle(segment),
      pill: shared ? '공유 채널' : '내 파일',
      tc: clockText(start),
      thumbStart: Math.max(0, Math.floor(start)),
      best: index === 0,
    }
  })
}
