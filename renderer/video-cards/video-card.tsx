import { type MouseEvent, memo } from 'react'
import { scoreColor } from '../../common/monitor/hub-choices.ts'
import { formLabels, formOfItem, type HubItem } from '../../common/monitor/hub-item.ts'
import type { MonitoredChannel, VideoForm, VideoStat } from '../../common/monitor/monitor-records.ts'
import { formatElapsed } from '../../common/monitor/monitor-texts.ts'
import { groupedNumber } from '../../common/number-text.ts'
import type { ChannelGrade } from '../../common/staff/channel-grade.ts'
import { compactCount, formatMonthDayTime, formatMultiple } from '../../common/staff/video-texts.ts'
import { longBaselineVph, ratioColour, shortsBaselineVph, viewsPerSubscriber } from '../../common/staff/video-tiers.ts'
import { classNames } from '../kit/class-names.ts'
import { Measure, PreviewPlayer, SoundSwitch } from './card-parts.tsx'
import { ChannelAvatar } from './channel-avatar.tsx'
import { FallbackThumbnail } from './fallback-thumbnail.tsx'
import { hubThumbnailCandidates } from './thumbnail-candidates.ts'
import styles from './video-card.module.css'
import { gradeByLength, measuresOf, ratioText, type VideoMeasures } from './video-measures.ts'

/** What a card sets off. One record for the whole list, so that cards are only drawn anew when their video changes. */
export interface VideoCardActions {
  readonly open: (item: HubItem) => void
  readonly openChannel: (channel: MonitoredChannel) => void
  readonly openMenu: (item: HubItem, at: { readonly x: number; readonly y: number }) => void
  readonly toggleFavorite: (item: HubItem) => void
  readonly enter: (item: HubItem) => void
  readonly leave: (item: HubItem) => void
  readonly toggleSound: () => void
}

interface VideoCardProps {
  readonly item: HubItem
  /** The form that the whole grid shows; without it the video's own. */
  readonly form?: VideoForm
  readonly stat?: VideoStat | undefined
  readonly channel?: MonitoredChannel | undefined
  readonly grade?: ChannelGrade | undefined
  readonly favorite: boolean
  /** Lists by channel name the channel themselves. */
  readonly showsChannel: boolean
  /** Says which saved videos are the account's own, where both kinds are listed. */
  readonly marksOwn: boolean
  readonly preview: 'none' | 'silent' | 'sound'
  readonly now: number
  readonly actions: VideoCardActions
}

const statusLabels: Readonly<Record<HubItem['status'], string>> = { collected: '', todo: '만들 영상', done: '완료' }

/** A video in the grids of the hub. */
export const VideoCard = memo(function VideoCard(props: VideoCardProps) {
  const { item, stat, channel, now, actions } = props
  const isCollected = item.src === 'channel'
  const measures = measuresOf(item, stat, now)
  const views = stat ? compactCount(stat.viewCount) : item.views
  const uploaded = formatMonthDayTime(item.publishedMs ?? 0) || item.age || ''
  const elapsed = formatElapsed(item.publishedMs, now)
  const openMenu = (event: MouseEvent) => {
    if (isCollected || !item.ref) return
    event.preventDefault()
    actions.openMenu(item, { x: event.clientX, y: event.clientY })
  }
  return (
    <article className={styles.card}>
      <CardPicture {...props} views={views} measures={measures} onContextMenu={openMenu} />
      {isCollected && item.channelTitle && props.showsChannel && (
        <CardChannelLine title={item.channelTitle} channel={channel} grade={props.grade} onOpen={actions.openChannel} />
      )}
      <button type="button" className={styles.body} onClick={() => actions.open(item)} onContextMenu={openMenu}>
        <span className={styles.title}>
          {!isCollected && item.score && <i className={styles.dot} style={{ background: scoreColor(item.score) }} />}
          {item.title}
        </span>
        {(uploaded || elapsed) && (
          <span className={styles.time} title="업로드 날짜·시간 · 올라온 지 경과">
            {[uploaded, elapsed && `${elapsed} 경과`].filter(Boolean).join(' · ')}
          </span>
        )}
        {isCollected ? (
          <Measures item={item} views={views} measures={measures} subscribers={channel?.subscriberCount} />
        ) : (
          views && <span className={styles.time}>{`👁 ${views}`}</span>
        )}
      </button>
    </article>
  )
})

interface CardPictureProps extends VideoCardProps {
  readonly views: string
  readonly measures: VideoMeasures
  readonly onContextMenu: (event: MouseEvent) => void
}

function CardPicture(props: CardPictureProps) {
  const { item, form, favorite, preview, actions, onContextMenu } = props
  const ownForm = formOfItem(item)
  const isPlaying = preview !== 'none' && item.videoId !== undefined
  return (
    <div
      className={classNames(styles.picture, (form ?? ownForm) === 'long' && styles.wide)}
      onPointerEnter={() => item.videoId && actions.enter(item)}
      onPointerLeave={() => item.videoId && actions.leave(item)}
    >
      {/* The title below opens the same and is what the keyboard reaches. */}
      <button
        type="button"
        tabIndex={-1}
        className={styles.cover}
        aria-label={item.title}
        onClick={() => actions.open(item)}
        onContextMenu={onContextMenu}
      >
        {item.thumbnailUrl ? (
          <FallbackThumbnail
            candidates={hubThumbnailCandidates(ownForm, item.videoId, item.thumbnailUrl)}
            fit={ownForm === 'long' ? 'contain' : 'cover'}
          />
        ) : (
          <span className={styles.triangle}>▶</span>
        )}
        {isPlaying && <PreviewPlayer videoId={item.videoId} muted={preview === 'silent'} />}
        <CornerBadge {...props} />
        {item.dur && (
          <span className={styles.length} title="런닝타임">
            {item.dur}
          </span>
        )}
        {ownForm === 'long' && !isPlaying && (
          <span className={styles.longMark} title="롱폼 — 등급·속도를 롱폼 기준으로 잽니다(숏폼과 문턱이 다릅니다)">
            롱폼
          </span>
        )}
      </button>
      {isPlaying && <SoundSwitch isOn={preview === 'sound'} onToggle={actions.toggleSound} />}
      {item.src === 'direct' && (
        <button
          type="button"
          className={classNames(styles.star, favorite && styles.starred)}
          aria-label="즐겨찾기"
          aria-pressed={favorite}
          onClick={() => actions.toggleFavorite(item)}
        >
          {favorite ? '★' : '☆'}
        </button>
      )}
    </div>
  )
}

/** All kinds share one corner; a video's grade counts more than what has become of it. */
function CornerBadge({ item, marksOwn, views, measures }: CardPictureProps) {
  const grade = item.src === 'channel' ? gradeByLength(item, measures.views) : null
  if (grade) {
    const usual = measures.ratio === null ? '' : ` · 채널 평소보다 ${ratioText(measures.ratio)}배`
    return (
      <span
        className={classNames(styles.badge, grade.hot ? styles.filled : styles.outlined)}
        style={{ '--badge': grade.c }}
        title={`조회수 ${views} · 우리 기준 '${grade.name}'${usual}`}
      >
        {grade.hot ? `🔥 ${grade.name}` : grade.name}
      </span>
    )
  }
  const word = marksOwn && item.origin === 'mine' ? '내 영상' : statusLabels[item.status]
  if (!word) return null
  return (
    <span
      className={classNames(styles.badge, styles.filled)}
      style={{ '--badge': item.status === 'todo' ? 'var(--team-warn)' : 'var(--team-good)' }}
    >
      {word}
    </span>
  )
}

interface MeasuresProps {
  readonly item: HubItem
  readonly views: string
  readonly measures: VideoMeasures
  readonly subscribers: number | null | undefined
}

/** The four figures that tell at a glance whether a video is taking off. */
function Measures({ item, views, measures, subscribers }: MeasuresProps) {
  const { perHour, speed } = measures
  const perSubscriber = viewsPerSubscriber(measures.views, subscribers)
  return (
    <span className={styles.measures}>
      <Measure label="조회수" value={views} help="지금까지 누적 조회수" />
      <Measure
        label="VPH"
        value={perHour === null ? '' : compactCount(Math.round(perHour))}
        help="시간당 조회수 = 누적 ÷ 올라온 지 시간"
      />
      <Measure label="속도" value={speed?.label} color={speed?.c} help={speedHelp(item, measures.ratio)} />
      <Measure
        label="구독대비"
        value={perSubscriber === null ? '' : formatMultiple(perSubscriber)}
        color={ratioColour(perSubscriber)}
        help={
          perSubscriber === null
            ? '구독자 수를 아직 못 받았거나 비공개인 채널이에요.'
            : `구독자 ${compactCount(subscribers ?? 0)} 대비 조회수 ${formatMultiple(perSubscriber)}\n채널 규모보다 훨씬 많이 봤다면 콘텐츠가 터진 거예요.`
        }
      />
    </span>
  )
}

function speedHelp(item: HubItem, ratio: number | null): string {
  if (ratio === null) return '올라온 시각을 몰라 속도를 못 재요.'
  const form = formOfItem(item)
  const usual = groupedNumber(form === 'long' ? longBaselineVph : shortsBaselineVph)
  return [
    `평소의 ${ratioText(ratio)}배 속도 (${formLabels[form]} 기준 1배 = 시간당 ${usual}회)`,
    '보통 1배 · 빠름 3배 · 떡상 5배 · 초떡상 15배',
    '채널이 달라도 같은 뜻이라 그대로 비교돼요.',
  ].join('\n')
}

interface CardChannelLineProps {
  readonly title: string
  readonly channel: MonitoredChannel | undefined
  readonly grade: ChannelGrade | undefined
  readonly onOpen: (channel: MonitoredChannel) => void
}

/** Whose video it is, and the way to how the channel does. */
function CardChannelLine({ title, channel, grade, onOpen }: CardChannelLineProps) {
  const words = (
    <>
      <ChannelAvatar title={title} src={channel?.thumbnailUrl} size={18} />
      <span className={styles.channelTitle}>{title}</span>
      {typeof channel?.subscriberCount === 'number' && <small>{compactCount(channel.subscriberCount)}</small>}
      {grade && grade.g !== '—' && <b style={{ color: grade.c }}>{grade.g}</b>}
    </>
  )
  if (!channel) {
    return (
      <p className={styles.channel} title={title}>
        {words}
      </p>
    )
  }
  return (
    <button
      type="button"
      className={styles.channel}
      title={`${title} — 채널 분석 열기`}
      onClick={() => onOpen(channel)}
    >
      {words}
    </button>
  )
}
