import type { MatchSegment, SearchResult } from '../../../../common/search/search-result.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { openPath } from '../../../kit/service/open-path.ts'
import { matchCoverage } from '../../../production/matching/matched-clips.ts'
import { SegmentCard } from '../../search-page/segment-card.tsx'
import styles from './script-composer.module.css'

/** Where in the original the short's pieces are, as far as the library has it. */
export function FoundOriginalList({ original }: { readonly original: SearchResult | null }) {
  const desktop = useDesktop()
  if (!original?.segments.length) return null
  const { segments, verdict } = original
  const open = ({ youtube_url, file_path }: MatchSegment) => {
    if (youtube_url) openLink(desktop, youtube_url)
    else if (file_path) void openPath(desktop, file_path)
  }
  return (
    <section className={styles.original}>
      <header className={styles.head}>
        <h2>{verdict === 'tentative' ? '원본일 수도 있어요' : '찾은 원본'}</h2>
        <span>{`${segments.length}건 · 커버리지 ${matchCoverage(original).pct}%`}</span>
      </header>
      <ul>
        {segments.map((segment, index) => (
          <SegmentCard
            key={`${segment.video_id} ${segment.original_range.join('-')} ${segment.shorts_range.join('-')}`}
            segment={segment}
            best={index === 0}
            onOpen={() => open(segment)}
          />
        ))}
      </ul>
    </section>
  )
}
