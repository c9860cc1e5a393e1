/*
 * Shows a running search: the clip's name, what it is being searched by, a bar with its percentage
 * and a button to stop. It keeps no state of its own and draws everything from the search it is
 * given, while stopping goes straight to clip-search.
 */
import { Card } from '../../kit/classic/surface.tsx'
import { Spinner } from '../../kit/progress.tsx'
import { ProgressBar } from '../../kit/progress-bar.tsx'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import { type ClipSearch, stopClipSearch } from './clip-search.ts'
import styles from './search-cards.module.css'
import { ColorTile, SearchButton } from './search-widgets.tsx'

export function SearchProgressCard({ search }: { readonly search: Extract<ClipSearch, { status: 'searching' }> }) {
  const { query, phase, news } = search
  // Before the first news the bar stands at 0.
  const percent = wholePercent(news?.percent ?? 0)
  // Any phase other than the visual one is worded as the search by sound. The same flag picks the
  // waiting text when the news has no detail or an empty one.
  const isByEye = phase === 'visual'
  return (
    <Card>
      <div className={styles.card}>
        <div className={styles.strip}>
          <ColorTile name={query.name} />
          <div className={styles.words}>
            <p className={styles.name}>{query.name}</p>
            <p className={styles.note}>{`${query.kind === 'url' ? 'URL 클립' : '클립 파일'} · 검색 중`}</p>
          </div>
          <Spinner />
          <SearchButton kind="ghost" onClick={stopClipSearch}>
            중단
          </SearchButton>
        </div>
        <p className={isByEye ? styles.notice : styles.phase} role="status">
          {isByEye ? '🎬 음성에선 못 찾음 — 영상으로 찾는 중' : '🔊 음성으로 찾는 중…'}
        </p>
        <ProgressBar label="검색" percent={percent} />
        <p className={styles.progress}>
          <span>{news?.detail || (isByEye ? '원본 분석 준비 중…' : '검색 준비 중…')}</span>
          <span>{`${percent}%`}</span>
        </p>
      </div>
    </Card>
  )
}
