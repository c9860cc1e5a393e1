import { clockText } from '../../../common/search/clock-text.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import { Button } from '../../kit/button.tsx'
import { FoldBox } from '../../kit/fold-summary.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { openLink } from '../../kit/service/open-link.ts'
import { matchCoverage } from '../../production/matching/matched-clips.ts'
import { bestSegment } from '../original/found-original.ts'
import { useSceneThumbnail } from '../original/use-scene-thumbnail.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './found-original.module.css'

/** How much of the reference was found, and where the surest piece comes from. */
export function FoundOriginal({ match }: { readonly match: SearchResult }) {
  const { pct, partial } = matchCoverage(match)
  const best = bestSegment(match)
  const title = partial
    ? `원본 일부만 찾음 · 쇼츠의 ${pct}%만 원본 확인`
    : `원본 찾음 · 커버리지 ${pct}% · 원본 장면 자동 삽입`
  return (
    <FoldBox icon={partial ? '⚠️' : '🎬'} title={title} meta={`Layout A · 조각 일치도 ${confidencePercent(best)}%`}>
      <div className={styles.content}>
        {partial && (
          <p className={styles.advice}>
            {`나머지 ${100 - pct}%는 원본을 못 찾아 편집자가 직접 채워야 해요. 여러 회차를 엮은 편집 쇼츠라면 `}
            <b>라이브러리에 그 회차들도 추가</b>하면 더 찾습니다.
          </p>
        )}
        {best && <BestSegment segment={best} />}
        <p className={styles.note}>
          {partial
            ? `찾은 ${pct}% 구간은 자막(원본 소리 유지) 줄에 원본 장면이 자동으로 깔려요. 나머지는 빈 칸으로 나오니 편집에서 채워 주세요.`
            : '원본을 찾았으니 자막(원본 소리 유지) 줄엔 원본 장면이 자동으로 깔려요. 손댈 필요 없어요.'}
        </p>
      </div>
    </FoldBox>
  )
}

const confidencePercent = (segment: MatchSegment | null) => Math.round((segment?.confidence ?? 0) * 100)

function BestSegment({ segment }: { readonly segment: MatchSegment }) {
  const { bridge } = useScriptSession()
  const thumbnail = useSceneThumbnail(segment)
  const { source, youtube_url: page, matched_chunks } = segment
  const [start, end] = segment.original_range
  const [name, place] =
    source === 'shared'
      ? [segment.video_title || '(제목 없음)', segment.channel_title || '공유 채널']
      : [segment.file_name || '내 파일', '내 라이브러리']
  const percent = confidencePercent(segment)
  return (
    <div className={styles.segment}>
      <span className={styles.picture}>
        <LoadedPicture src={thumbnail} />
      </span>
      <div className={styles.words}>
        <p className={styles.name}>{name}</p>
        <p className={styles.place}>{place}</p>
        <p className={styles.range}>{`원본 ${clockText(start)}–${clockText(end)} · ${matched_chunks}개 구간 일치`}</p>
      </div>
      <span className={styles.ring} style={{ '--filled': `${percent}%` }}>
        {`${percent}%`}
      </span>
      {source === 'shared' && page && (
        <Button look="tiny" onClick={() => openLink(bridge, page)}>
          원본 열기
        </Button>
      )}
    </div>
  )
}
