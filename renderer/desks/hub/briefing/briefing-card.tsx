/*
 * Shows what has been said of a channel, with a button to ask for it. A click hands the channel's
 * shorts to requestChannelBriefing, which writes to the shared briefings store that this card
 * reads, and the change there draws the card again. An excuse leaves the button in place below its
 * text; an answer removes it.
 */
import { dominantForm, type HubItem } from '../../../../common/monitor/hub-item.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { renderBoldMarkup } from '../../../kit/texts/bold-markup.tsx'
import { FacePicture } from '../../../staff-pictures/face-picture.tsx'
import { memberFace } from '../../../staff-pictures/persona-images.ts'
import { useHub } from '../state/hub.ts'
import styles from './briefing-card.module.css'
import { requestChannelBriefing, useBriefings } from './channel-briefing.ts'

interface BriefingCardProps {
  readonly channel: MonitoredChannel
  /** Newest first. */
  readonly videos: readonly HubItem[]
}

/** A channel of shorts in a few spoken sentences; only when the user asks, because each costs something. */
export function BriefingCard({ channel, videos }: BriefingCardProps) {
  const hub = useHub()
  const { byChannel, asked } = useBriefings()
  // Stands below the hooks, since React needs the same hooks to run on each render.
  if (dominantForm(videos) === 'long') return null
  const briefing = byChannel.get(channel.id)
  // Filtering keeps the newest first, which matters because the request takes only the front of
  // this list.
  const shorts = videos.filter(({ form }) => form === 'shorts')
  // True for this channel's card alone. While another channel is being looked at, the button here
  // stays enabled, but requestChannelBriefing returns without asking.
  const isAsked = asked === channel.id
  const face = memberFace('kivra')
  const label = () => {
    if (isAsked) return 'Kivra가 훑어보는 중… 😎'
    return shorts.length === 0 ? '분석할 쇼츠가 아직 없어요' : 'Kivra한테 이 채널 보고 받기'
  }
  return (
    <section className={styles.card} aria-label="Kivra 브리핑">
      {briefing && (
        <div className={styles.briefing}>
          <h4>
            <FacePicture src={face} size={32} accent />
            Kivra 브리핑
          </h4>
          <p>{renderBoldMarkup(briefing.text)}</p>
        </div>
      )}
      {!briefing?.isAnswer && (
        <>
          <button
            type="button"
            className={styles.ask}
            disabled={isAsked || shorts.length === 0}
            onClick={() => void requestChannelBriefing(hub, channel, shorts)}
          >
            <FacePicture src={face} size={28} />
            {label()}
          </button>
          <small>제목·숫자만 보고 브리핑해요 · 누를 때만 AI 호출(토큰 절약)</small>
        </>
      )}
    </section>
  )
}
