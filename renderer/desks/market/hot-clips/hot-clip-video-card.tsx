import { memo } from 'react'
import { groupedNumber } from '../../../../common/number-text.ts'
import type { ChannelGrade } from '../../../../common/staff/channel-grade.ts'
import {
  clipDuration,
  compactCount,
  formatAgeHours,
  formatMonthDayTime,
  formatMultiple,
} from '../../../../common/staff/video-texts.ts'
import {
  longBaselineVph,
  ratioColour,
  shortsBaselineVph,
  speedTier,
  thumbnailUrls,
  viewsPerSubscriber,
  viewTier,
} from '../../../../common/staff/video-tiers.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Measure, PreviewPlayer, SoundSwitch } from '../../../video-cards/card-parts.tsx'
import { ChannelAvatar } from '../../../video-cards/channel-avatar.tsx'
import { FallbackThumbnail } from '../../../video-cards/fallback-thumbnail.tsx'
import card from '../../../video-cards/video-card.module.css'
import { ratioText } from '../../../video-cards/video-measures.ts'
import { trendingSourceLabel } from '../trending/trending-sources.ts'
import type { Clip } from './clip-filter.ts'
import styles from './hot-clip-video-card.module.css'

/** What a card sets off. One record for the whole list, so that cards are only drawn anew when their video changes. */
export interface HotClipActions {
  readonly open: (url: string) => void
  readonly copyLink: (clip: Clip) => void
  readonly saveChannel: (clip: Clip) => void
  readonly enter: (videoId: string) => void
  readonly leave: () => void
  readonly toggleSound: () => void
}

interface HotClipVideoCardProps {
  readonly clip: Clip
  readonly grade: ChannelGrade | undefined
  readonly showsRegions: boolean
  readonly preview: 'none' | 'silent' | 'sound'
  readonly isCopied: boolean
  readonly isSaved: boolean
  readonly now: number
  readonly actions: HotClipActions
}

const formName = (long: boolean) => (long ? '롱폼' : '숏폼')

/** A video that takes off, with what tells whether it is worth making one like it. */
export const HotClipVideoCard = memo(function HotClipVideoCard(props: HotClipVideoCardProps) {
  const { clip, grade, isCopied, isSaved, now, actions } = props
  const { row, publishedMs } = clip
  const age = formatAgeHours(publishedMs, now)
  return (
    <article className={card.card}>
      <CardPicture {...props} />
      <p className={card.channel}>
        <ChannelAvatar title={row.channelTitle} src={row.channelThumbnailUrl} size={18} />
        <span className={card.channelTitle} title={row.channelTitle}>
          {row.channelTitle}
        </span>
        {row.subscriberCount !== null && <small>{compactCount(row.subscriberCount)}</small>}
        {grade && grade.g !== '—' && (
          <b
            style={{ color: grade.c }}
            title={`채널 등급 ${grade.g} — 이 채널 최근 영상 평균 ${compactCount(grade.avg)}회 기준\n(구독자가 아니라 성과로 매깁니다)`}
          >
            {grade.g}
          </b>
        )}
      </p>
      <div className={card.body}>
        <span className={card.title} title={row.title}>
          {row.title}
        </span>
        <span className={card.time} title="업로드 날짜·시간 · 올라온 지 경과">
          {[formatMonthDayTime(publishedMs), age && `${age} 경과`].filter(Boolean).join(' · ')}
        </span>
        <Measures clip={clip} />
      </div>
      <div className={styles.buttons}>
        {row.channelId && (
          <button
            type="button"
            disabled={isSaved}
            title={
              isSaved
                ? '이미 Kivra에게 저장했어요'
                : '이 채널을 Kivra 작가에게 저장해 계속 지켜보게 합니다 (영상이 아니라 채널이 저장됩니다)'
            }
            onClick={() => actions.saveChannel(clip)}
          >
            {isSaved ? '✓ Kivra한테 저장됨' : 'Kivra한테 채널 저장'}
          </button>
        )}
        <button
          type="button"
          className={classNames(isCopied && styles.copied)}
          title={`영상 링크 복사\n${row.url}`}
          aria-label="영상 링크 복사"
          onClick={() => actions.copyLink(clip)}
        >
          {isCopied ? '✓ 복사됨' : row.channelId ? '🔗' : '🔗 영상 링크 복사'}
        </button>
      </div>
    </article>
  )
})

function CardPicture({ clip, showsRegions, preview, actions }: HotClipVideoCardProps) {
  const { row, long } = clip
  const isPlaying = preview !== 'none'
  return (
    <div
      className={card.picture}
      onPointerEnter={() => actions.enter(row.videoId)}
      onPointerLeave={() => actions.leave()}
    >
      <button
        type="button"
        className={card.cover}
        aria-label={row.title}
        title={`${row.title}\n(클릭해 유튜브에서 열기)`}
        onClick={() => actions.open(row.url)}
      >
        <FallbackThumbnail candidates={thumbnailUrls(row.videoId, !long)} fit={long ? 'contain' : 'cover'} />
        {isPlaying && <PreviewPlayer videoId={row.videoId} muted={preview === 'silent'} />}
        <TierBadge clip={clip} />
        {row.durationSec > 0 && <span className={card.length}>{clipDuration(row.durationSec)}</span>}
        {long && !isPlaying && (
          <span
            className={classNames(card.longMark, styles.longMark)}
            title="롱폼 — 등급·속도를 롱폼 기준으로 잽니다(숏폼과 문턱이 다릅니다)"
          >
            롱폼
          </span>
        )}
        {showsRegions && row.regions.length > 0 && <RegionBadge regions={row.regions} />}
      </button>
      {isPlaying && <SoundSwitch isOn={preview === 'sound'} onToggle={actions.toggleSound} />}
    </div>
  )
}

function TierBadge({ clip: { row, long } }: { readonly clip: Clip }) {
  const tier = viewTier(row.viewCount, long)
  if (!tier) return null
  return (
    <span
      className={classNames(card.badge, tier.hot ? card.filled : card.outlined)}
      style={{ '--badge': tier.c }}
      title={`조회수 ${compactCount(row.viewCount)} · ${formName(long)} 기준 '${tier.name}'\n(롱폼은 10만+부터 레전드, 숏폼은 1000만+부터 레전드)`}
    >
      {tier.hot ? `🔥 ${tier.name}` : tier.name}
    </span>
  )
}

function RegionBadge({ regions }: { readonly regions: readonly string[] }) {
  const labels = regions.map(trendingSourceLabel)
  return (
    <span className={classNames(styles.regions, regions.length > 1 && styles.everywhere)} title={labels.join(' · ')}>
      {regions.length > 1 ? `${regions.length}개국` : labels[0]}
    </span>
  )
}

function Measures({ clip }: { readonly clip: Clip }) {
  const { row, capturedMs, perHour, speed, long } = clip
  const tier = speedTier(speed)
  const perSubscriber = viewsPerSubscriber(row.viewCount, row.subscriberCount)
  const seen = capturedMs === null ? '' : formatMonthDayTime(capturedMs)
  const usual = groupedNumber(long ? longBaselineVph : shortsBaselineVph)
  return (
    <span className={card.measures}>
      <Measure
        label="조회수"
        value={compactCount(row.viewCount)}
        help={seen ? `${seen} 기준 누적 조회수` : '지금까지 누적 조회수'}
      />
      <Measure
        label="VPH"
        value={perHour === null ? '' : compactCount(Math.round(perHour))}
        help={
          seen
            ? `시간당 조회수 = 관측 시점 누적 ÷ 올라온 뒤 관측까지의 시간\n(관측 ${seen})`
            : '시간당 조회수 = 누적 ÷ 올라온 지 시간'
        }
      />
      <Measure
        label="속도"
        value={tier?.label}
        color={tier?.c}
        help={`평소의 ${ratioText(speed)}배 속도 (${formName(long)} 기준 1배 = 시간당 ${usual}회)\n보통 1배 · 빠름 3배 · 떡상 5배 · 초떡상 15배`}
      />
      <Measure
        label="구독대비"
        value={perSubscriber === null ? '' : formatMultiple(perSubscriber)}
        color={ratioColour(perSubscriber)}
        help={
          perSubscriber === null
            ? '구독자 수를 공개하지 않은 채널이에요.'
            : [
                `구독자 ${compactCount(row.subscriberCount ?? 0)} 대비 조회수 ${formatMultiple(perSubscriber)}`,
                '채널 규모보다 훨씬 많이 봤다면 **콘텐츠가 터진 것** — 가져올 값어치가 있어요.',
                '(큰 채널의 평범한 영상은 배수가 낮게 나옵니다)',
              ].join('\n')
        }
      />
    </span>
  )
}
