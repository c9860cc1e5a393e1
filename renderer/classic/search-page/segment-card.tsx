/*
 * Draws one search match as a list item, with a picture, labels, bars, a confidence ring and a
 * button. The values that steer the layout are worked out from the segment on each render, before
 * any markup. Whether the match is shared decides picture, colour and wording, and whether it can
 * be played decides if the button is enabled. The card opens nothing itself: a click only calls
 * the handler that it was given.
 */
import { thumbnailAddress } from '../../../common/projects/video-id.ts'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { segmentSubtitle, segmentTitle } from '../../../common/search/segment-text.ts'
import { classNames } from '../../kit/class-names.ts'
import { Icon } from '../../kit/icon.tsx'
import { useLocalThumbnail } from '../../library/local-thumbnail.ts'
import { rangeText } from './range-text.ts'
import { colorForName, estimatedSourceDuration, searchIcons, searchTheme } from './search-theme.ts'
import {
  ConfidenceRing,
  MatchWaveBar,
  SearchButton,
  SearchPill,
  SourcePositionBar,
  SourceThumb,
} from './search-widgets.tsx'
import styles from './segment-card.module.css'

interface SegmentCardProps {
  readonly segment: MatchSegment
  /** The most likely one stands out. */
  readonly best: boolean
  readonly onOpen: () => void
}

/** A stretch of an original that the clip may be cut from. */
export function SegmentCard({ segment, best, onOpen }: SegmentCardProps) {
  const { source, video_id, file_name, original_range: range, matched_chunks, source_duration_seconds } = segment
  const isShared = source === 'shared'
  const isMoved = segment.file_missing === true
  // A shared match needs no file here. An own one needs a file name and must not be marked as
  // missing; only an exact true counts as missing, so a segment without that mark stays playable.
  const canPlay = isShared || (Boolean(file_name) && !isMoved)
  const color = isShared ? searchTheme.shared : searchTheme.own
  const title = segmentTitle(segment)
  // React wants the hook called on every render, so the condition goes in as an argument. The
  // start is cut to whole seconds: 12.7 asks for the frame at 12.
  const frame = useLocalThumbnail(video_id, !isShared && canPlay, Math.floor(range[0]))
  // Zero, negative and absent lengths all become null. That also keeps the position bar's
  // condition from putting a bare 0 on the page.
  const knownLength = source_duration_seconds && source_duration_seconds > 0 ? source_duration_seconds : null
  // The estimate serves the wave bar alone; the position bar is left out when the true length is
  // unknown.
  const length = knownLength ?? estimatedSourceDuration(range)
  return (
    <li className={classNames(styles.card, best && styles.best)}>
      <SourceThumb
        picture={isShared ? thumbnailAddress(video_id, 'mqdefault') : frame}
        color={colorForName(video_id || title)}
        shared={isShared}
        {...(best ? { width: 64, height: 84 } : { width: 52, height: 68 })}
      />
      <div className={styles.facts}>
        <p className={styles.pills}>
          <SearchPill color={color} icon={isShared ? 'youtube' : 'folder'}>
            {isShared ? '공유 채널' : '내 파일'}
          </SearchPill>
          {best && (
            <SearchPill color={searchTheme.accent} icon="check" solid>
              가장 정확한 매치
            </SearchPill>
          )}
          {isMoved && (
            <SearchPill color={searchTheme.warning} icon="alert">
              파일 이동됨
            </SearchPill>
          )}
        </p>
        <h3 className={styles.title}>{title}</h3>
        <p className={styles.note}>{segmentSubtitle(segment)}</p>
        <MatchWaveBar
          range={range}
          length={length}
          color={color}
          height={best ? 38 : 30}
          seed={matched_chunks * 31 + 7}
        />
        {knownLength && <SourcePositionBar range={range} length={knownLength} color={color} />}
        <p className={styles.note}>
          <Icon path={searchIcons.clock} size={13} />
          {`원본 ${rangeText(range)}`}
          <span>{`${matched_chunks}개 구간 일치`}</span>
        </p>
      </div>
      <div className={styles.end}>
        <ConfidenceRing value={segment.confidence} size={best ? 58 : 48} />
        <SearchButton
          kind={best ? 'accent' : 'secondary'}
          size="sm"
          icon={isShared ? searchIcons.youtube : searchIcons.play}
          disabled={!canPlay}
          onClick={onOpen}
        >
          {isShared ? (best ? '원본 열기' : '열기') : best ? '매치 재생' : '재생'}
        </SearchButton>
      </div>
    </li>
  )
}
