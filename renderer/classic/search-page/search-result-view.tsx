/*
 * Shows the outcome of a finished search: the clip that was looked for, then either the matching
 * segments or advice to add films. hasSearchMatch chooses between the two, and for a match the
 * verdict sets how sure the heading sounds. The view keeps no state; opening a segment, starting
 * over and adding films go back to the page through callbacks.
 */
import { hasSearchMatch } from '../../../common/search/search-match.ts'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { Card } from '../../kit/classic/surface.tsx'
import { Icon } from '../../kit/icon.tsx'
import type { ClipSearch } from './clip-search.ts'
import styles from './search-cards.module.css'
import { searchIcons, toPercent } from './search-theme.ts'
import { ColorTile, SearchButton } from './search-widgets.tsx'
import { SegmentCard } from './segment-card.tsx'

interface SearchResultViewProps {
  /**
   * Narrowed to the finished state, so `result` and `foundBy` can be read without a check.
   */
  readonly search: Extract<ClipSearch, { status: 'done' }>
  readonly onOpen: (segment: MatchSegment) => void
  readonly onReset: () => void
  readonly onAddFilms: () => void
}

export function SearchResultView({ search, onOpen, onReset, onAddFilms }: SearchResultViewProps) {
  const { query, result, foundBy } = search
  // Governs both the body and the notice above it: a visual search that found nothing gets the
  // advice and no notice.
  const isFound = hasSearchMatch(result)
  return (
    <div className={styles.card}>
      {isFound && foundBy === 'visual' && <p className={styles.notice}>🎬 영상으로 찾았어요 (음성에선 못 찾은 클립)</p>}
      <Card padding={16}>
        <div className={styles.strip}>
          <ColorTile name={query.name} />
          <div className={styles.words}>
            <p className={styles.name}>{query.name}</p>
            <p className={styles.note}>{`검색한 클립 · ${result.duration_ms}ms`}</p>
          </div>
          <SearchButton kind="ghost" onClick={onReset}>
            새 검색
          </SearchButton>
        </div>
      </Card>
      {isFound ? (
        <FoundSegments search={search} onOpen={onOpen} />
      ) : (
        <Card>
          <div className={styles.empty}>
            <Icon path={searchIcons.search} size={32} />
            <h2>원본을 찾지 못했어요</h2>
            <p className={styles.note}>
              이 클립의 원본이 아직 라이브러리에 없을 수 있어요. 원본 영화/드라마를 추가하거나 채널을 구독한 뒤 다시
              시도해보세요.
            </p>
            <div className={styles.strip}>
              <SearchButton kind="accent" onClick={onAddFilms}>
                원본 추가하기
              </SearchButton>
              <SearchButton kind="secondary" onClick={onReset}>
                다른 클립으로
              </SearchButton>
            </div>
          </div>
        </Card>
      )}
    </div>
  )
}

function FoundSegments({ search: { result }, onOpen }: Pick<SearchResultViewProps, 'onOpen' | 'search'>) {
  const { segments, verdict, match_coverage } = result
  // A tentative verdict asks the user to check and leaves the coverage out; any other verdict
  // reads as found. A coverage of 0.87 is shown as 87%.
  const isTentative = verdict === 'tentative'
  // One video can match in several places, so the key joins its id with both ranges. The first
  // segment is marked as the best, which relies on the order of `segments`, as nothing is sorted
  // here.
  return (
    <>
      <header className={styles.found}>
        <h2>{isTentative ? '원본일 수도 있어요' : '원본을 찾았어요'}</h2>
        <span className={isTentative ? styles.unsure : styles.note}>
          {isTentative
            ? `확인 필요 · ${segments.length}건`
            : `${segments.length}건 · 커버리지 ${toPercent(match_coverage)}%`}
        </span>
      </header>
      <ul className={styles.segments}>
        {segments.map((segment, index) => (
          <SegmentCard
            key={`${segment.video_id} ${segment.original_range.join('-')} ${segment.shorts_range.join('-')}`}
            segment={segment}
            best={index === 0}
            onOpen={() => onOpen(segment)}
          />
        ))}
      </ul>
    </>
  )
}
