import { clockText } from '../../common/search/clock-text.ts'
import { hasSearchMatch } from '../../common/search/search-match.ts'
import type { MatchSegment, SearchResult } from '../../common/search/search-result.ts'
import type { DeskMoment } from '../office/desk/desk-view-model.ts'
import type { MemberProductionState } from '../office/state/member-state.ts'

/** A piece of an original that the archive found in a clip. */
export interface SearchMatchRow {
  readonly videoId: string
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
  readonly onJump: () => void
}

type FindWork = Pick<MemberProductionState, 'chanIndexUrl' | 'findPhase' | 'findUrl' | 'findResult' | 'findError'>

/** What only the archive's desk draws. */
export interface SearchFields extends FindWork {
  readonly searchError: string | null
  /** The search ended well and found nothing. */
  readonly searchEmpty: boolean
  readonly pickedFile: string | null
  readonly searchMatches: readonly SearchMatchRow[]
  readonly matchCount: number

  readonly onChanIndexConsumed: () => void
  readonly onPickFile: () => void
  readonly onClearFile: () => void
  /** Asks what the searched link was cut from; absent where no link was searched. */
  readonly onTraceSource?: () => void
  readonly onTraceDraft: (link: string) => void
}

export function searchFields({ member, work, actions }: DeskMoment): SearchFields {
  const { searchResult, searchError, searchQuery } = work
  const searchMatches = matchRows(searchResult, actions.openMatch)
  const searchedLink = searchQuery?.kind === 'url' ? searchQuery.name.trim() : ''
  return {
    chanIndexUrl: work.chanIndexUrl,
    findPhase: work.findPhase,
    findUrl: work.findUrl,
    findResult: work.findResult,
    findError: work.findError,
    searchError,
    searchEmpty: searchResult !== null && searchMatches.length === 0 && !searchError,
    pickedFile: work.searchFile,
    searchMatches,
    matchCount: searchMatches.length,
    onChanIndexConsumed: actions.searchClearChanIndex,
    onPickFile: () => actions.pickSearchFile(member),
    onClearFile: () => actions.clearSearchFile(member),
    ...(searchedLink && { onTraceSource: () => actions.runFindOriginal(searchedLink, '') }),
    onTraceDraft: (link) => actions.runFindOriginal(link, ''),
  }
}

function matchRows(result: SearchResult | null, open: (match: MatchSegment) => void): readonly SearchMatchRow[] {
  if (!result || !hasSearchMatch(result)) return []
  return result.segments.map((segment, index) => {
    const [start] = segment.original_range
    const shared = segment.source === 'shared'
    return {
      videoId: segment.video_id,
      shared,
      title: shared ? segment.video_title || '(제목 없음)' : segment.file_name || '알 수 없는 원본',
      channel: shared ? segment.channel_title || '공유 채널' : '내 라이브러리',
      pill: shared ? '공유 채널' : '내 파일',
      tc: clockText(start),
      thumbStart: Math.max(0, Math.floor(start)),
      best: index === 0,
      onJump: () => open(segment),
    }
  })
}
