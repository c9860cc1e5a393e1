/*
 * Draws one collected video as a card with picture, channel, title, dates, counts and a copy
 * button. It keeps no state: the screen passes in the time and whether the link was just copied,
 * and gets presses back through two callbacks. Facts that are missing are either left out or
 * replaced by a dash or a short phrase, so the card can be drawn without them.
 */
import { memo } from 'react'
import type { ScoutVideo } from '../../../../common/monitor/market-feeds.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { thumbnailAddress } from '../../../../common/projects/video-id.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { classNames } from '../../../kit/class-names.ts'
import { ChannelAvatar } from '../../../video-cards/channel-avatar.tsx'
import { FallbackThumbnail } from '../../../video-cards/fallback-thumbnail.tsx'
import card from '../../../video-cards/video-card.module.css'
import { isNewlyCollected } from './scout-filter.ts'
import { countOrDash, formatDotDate, formatHoursAgo, formatVideoLength } from './scout-texts.ts'
import styles from './scout-video-card.module.css'

interface ScoutVideoCardProps {
  readonly video: ScoutVideo
  /** Of its language, where the feed names one. */
  readonly language: string | undefined
  /**
   * True only while the screen's short flash for this video lasts.
   */
  readonly isCopied: boolean
  /**
   * Passed in so that the age and the NEW badge are measured from the same moment.
   */
  readonly now: number
  readonly onOpen: (url: string) => void
  /**
   * Gets the whole video, since the screen needs the url to copy and the id to mark the right
   * card.
   */
  readonly onCopy: (video: ScoutVideo) => void
}

/**
 * Lists the picture addresses in the order of preference: two built from the video id, then the
 * feed's own. The last is left out when it is empty or already among the first two, so no address
 * is listed twice.
 */
function scoutThumbnailCandidates({ videoId, thumbnailUrl }: ScoutVideo): readonly string[] {
  const usual = ['hqdefault', 'mqdefault'].map((size) => thumbnailAddress(videoId, size))
  return thumbnailUrl && !usual.includes(thumbnailUrl) ? [...usual, thumbnailUrl] : usual
}

/**
 * The memo compares props by identity, so a card is skipped only if its video, time and callbacks
 * are the same as before. The screen keeps its callbacks in useCallback for this.
 */
export const ScoutVideoCard = memo(function ScoutVideoCard(props: ScoutVideoCardProps) {
  const { video, language, isCopied, now, onOpen, onCopy } = props
  // An unknown upload date makes both texts empty. They are filtered out, the joined text is empty
  // too, and the card says "올라온 날 모름" instead of a lone dot.
  const uploaded = [formatDotDate(video.publishedAt), formatHoursAgo(video.publishedAt, now)].filter(Boolean)
  // Empty for a length of 0, which leaves the badge out.
  const length = formatVideoLength(video.durationSec)
  // An unknown subscriber number is left out altogether, while unknown views, likes and comments
  // show a dash so that the three columns stay in place.
  return (
    <article className={card.card}>
      <div className={classNames(card.picture, card.wide)}>
        <button
          type="button"
          className={card.cover}
          aria-label={video.title}
          title={`${video.title}\n(클릭해 유튜브에서 열기)`}
          onClick={() => onOpen(video.url)}
        >
          <FallbackThumbnail candidates={scoutThumbnailCandidates(video)} fit="cover" />
          {isNewlyCollected(video, now) && (
            <span className={styles.fresh} title="Dovane이 하루 안에 새로 찾아온 영상이에요">
              NEW
            </span>
          )}
          {language && (
            <span
              className={styles.language}
              title="언어권 — 채널이 적어 둔 나라로 정해요. 나라가 없으면 이 영상을 찾은 검색어의 언어로, 한국·일본·대만·베트남이면 제목이 그 나라 글자 위주일 때만 그 나라 말로 정해요"
            >
              {language}
            </span>
          )}
          {length && <span className={card.length}>{length}</span>}
        </button>
      </div>
      <p className={card.channel}>
        <ChannelAvatar title={video.channelTitle} src={video.channelThumbnailUrl} size={18} />
        <span className={card.channelTitle}>{video.channelTitle}</span>
        {video.subscriberCount !== null && (
          <small title={`구독자 ${groupedNumber(video.subscriberCount)}명`}>
            {compactCount(video.subscriberCount)}
          </small>
        )}
      </p>
      <div className={card.body}>
        <span className={card.title} title={video.title}>
          {video.title}
        </span>
        <span className={card.time} title="유튜브에 올라온 날 · 지난 시간">
          {uploaded.join(' · ') || '올라온 날 모름'}
        </span>
        <dl className={styles.counts}>
          <div title={`${formatDotDate(video.refreshedAt) || '받은 날'} 기준 조회수 — 일주일에 한 번 새로 받아요`}>
            <dd>{countOrDash(video.viewCount)}</dd>
            <dt>조회수</dt>
          </div>
          <div title="좋아요 수 (채널이 숨기면 —)">
            <dd>{countOrDash(video.likeCount)}</dd>
            <dt>좋아요</dt>
          </div>
          <div title="댓글 수 — 해외반응 영상은 댓글이 재료예요">
            <dd>{countOrDash(video.commentCount)}</dd>
            <dt>댓글</dt>
          </div>
        </dl>
      </div>
      <button
        type="button"
        className={classNames(styles.copy, isCopied && styles.copied)}
        title={`영상 링크 복사\n${video.url}`}
        onClick={() => onCopy(video)}
      >
        {isCopied ? '✓' : '🔗 영상 링크 복사'}
      </button>
    </article>
  )
})
