/*
 * Embeds the video platform's player in an iframe and draws a timeline of the matched stretch
 * under it. The iframe's address carries the start second, so a seek changes `position`, and with
 * it the address, and the player loads again from there. In the other direction the player reports
 * its length and playhead in window messages, which usePlayerNews keeps as state after greeting
 * it. Until a length has arrived, the timeline shows only the ends of the match and cannot be
 * clicked.
 */
import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { embedAddress, embedOrigin } from '../../../common/projects/video-id.ts'
import { clockText } from '../../../common/search/clock-text.ts'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { UnderlineButton } from '../../kit/classic/notes.tsx'
import { Badge } from '../../kit/classic/surface.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import styles from './match-players.module.css'
import { rangeText } from './range-text.ts'

/** The player answers only once it has loaded, and nobody says when that is. */
const greetingDelaysMs = [300, 800, 1_500, 3_000]

/** Shows a shared channel's video in the video platform's own player, from the matched second. */
export function EmbedMatchPlayer({ segment }: { readonly segment: MatchSegment }) {
  const { video_id, video_title, original_range, shorts_range, confidence, matched_chunks } = segment
  // Whole seconds, never below zero: a range of [12.7, 18] gives 12 and 18. The end is held at or
  // after the start, so the band cannot get a negative width.
  const start = Math.max(0, Math.floor(original_range[0]))
  const end = Math.max(start, Math.floor(original_range[1]))
  // Takes `start` on the first render only; a segment with another start needs a fresh instance of
  // this component.
  const [position, setPosition] = useState(start)
  const address = playerAddress(video_id, position)
  const frame = useRef<HTMLIFrameElement>(null)
  const { length, playhead } = usePlayerNews(frame, address)

  return (
    <section className={styles.player} aria-label="매치 재생">
      <iframe
        ref={frame}
        className={styles.screen}
        src={address}
        title={video_title || video_id}
        allow="autoplay; encrypted-media; picture-in-picture; fullscreen"
        allowFullScreen
      />
      <p className={styles.facts}>
        <Badge>{`🎯 ${confidence.toFixed(2)}`}</Badge>
        {`원본 ${rangeText(original_range)} · 쇼츠 ${rangeText(shorts_range)} 구간과 일치 · 매치 ${matched_chunks}구간`}
      </p>
      <MatchTimeline start={start} end={end} length={length} playhead={playhead} onSeek={setPosition} />
      {position !== start && (
        <UnderlineButton onClick={() => setPosition(start)}>{`↩ 매치 지점(${clockText(start)})으로`}</UnderlineButton>
      )}
    </section>
  )
}

function playerAddress(id: string, start: number): string {
  // The origin holds a colon and slashes, so it is encoded to fit in a query value. With
  // enablejsapi the player takes part in the exchange of messages below.
  const origin = encodeURIComponent(window.location.origin)
  return `${embedAddress(id)}?start=${start}&autoplay=1&rel=0&enablejsapi=1&origin=${origin}`
}

interface PlayerNews {
  readonly address: string
  /** 0 until the player has said it. */
  readonly length: number
  readonly playhead: number | null
}

/** What the player says of itself once it has been greeted. */
function usePlayerNews(frame: { readonly current: HTMLIFrameElement | null }, address: string): PlayerNews {
  const [news, setNews] = useState<PlayerNews>({ address, length: 0, playhead: null })
  useEffect(() => {
    const onMessage = ({ origin, source, data }: MessageEvent<unknown>) => {
      // Other windows can post messages here too, so one counts only if it comes from the player's
      // origin and from this very iframe. A second embed on the same origin fails the source test.
      if (origin !== embedOrigin || source !== frame.current?.contentWindow || typeof data !== 'string') return
      const info = recordOf(recordOf(parseJson(data)).info)
      const length = numberOrNull(info.duration)
      const playhead = numberOrNull(info.currentTime)
      // A message may carry only some of the fields. A missing or zero length keeps the last one,
      // while a missing playhead keeps the last one only under the same address, since after a
      // seek it would point at the old second.
      setNews((last) => ({
        address,
        length: length && length > 0 ? length : last.length,
        playhead: playhead ?? (last.address === address ? last.playhead : null),
      }))
    }
    window.addEventListener('message', onMessage)
    const greeting = JSON.stringify({ event: 'listening', channel: 'widget' })
    const greetings = greetingDelaysMs.map((delay) =>
      pageTimers.after(delay, () => frame.current?.contentWindow?.postMessage(greeting, embedOrigin)),
    )
    // A new address loads a new player, so the effect runs again and greets it from the start. The
    // old listener and the greetings still waiting must go first.
    return () => {
      window.removeEventListener('message', onMessage)
      for (const waiting of greetings) waiting.cancel()
    }
  }, [frame, address])
  return news
}

interface MatchTimelineProps extends Omit<PlayerNews, 'address'> {
  readonly start: number
  readonly end: number
  readonly onSeek: (second: number) => void
}

function MatchTimeline({ start, end, length, playhead, onSeek }: MatchTimelineProps) {
  // Without a length there is no scale to place the match on, so the band fills the track and the
  // labels are the ends of the match, not of the video.
  if (length <= 0) {
    return (
      <div>
        <span className={styles.track}>
          <span className={styles.band} style={{ left: 0, width: '100%' }} />
        </span>
        <TimelineEnds from={start} to={end} />
      </div>
    )
  }
  // A second as a percentage of the length, held between 0 and 100: with a length of 600, second
  // 12 lies at 2.
  const place = (second: number) => Math.min(100, Math.max(0, (second / length) * 100))
  const seek = ({ clientX, currentTarget }: MouseEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    // A click 100 pixels into a bar 200 wide, with a length of 600, seeks to 300. currentTarget is
    // the button even when the click lands on the band or the playhead, so the share is always
    // that of the whole bar.
    onSeek(Math.max(0, Math.floor(((clientX - left) / width) * length)))
  }
  // The band is at least one percent wide, so a short match in a long video stays visible: 6
  // seconds of 3600 would be about 0.17 percent.
  return (
    <div>
      <button type="button" className={styles.timeline} title="클릭해서 그 지점으로 이동" onClick={seek}>
        <span
          className={styles.band}
          style={{ left: `${place(start)}%`, width: `${Math.max(1, place(end) - place(start))}%` }}
        />
        {playhead !== null && <span className={styles.playhead} style={{ left: `${place(playhead)}%` }} />}
      </button>
      <TimelineEnds from={0} to={length} />
    </div>
  )
}

function TimelineEnds({ from, to }: { readonly from: number; readonly to: number }) {
  return (
    <span className={styles.ends}>
      <span>{clockText(from)}</span>
      <span>{clockText(to)}</span>
    </span>
  )
}
