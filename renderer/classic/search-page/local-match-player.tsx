import { useEffect, useRef, useState } from 'react'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { Paragraph } from '../../kit/classic/surface.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import styles from './match-players.module.css'
import { rangeText } from './range-text.ts'

type Address = { readonly url: string } | { readonly problem: string }

/** Plays the matched stretch of one of the user's own films. */
export function LocalMatchPlayer({ segment }: { readonly segment: MatchSegment }) {
  const { video_id, original_range: range } = segment
  const [start, end] = range
  const address = useFilmAddress(video_id)
  const video = useRef<HTMLVideoElement>(null)
  const [length, setLength] = useState(0)
  const url = address && 'url' in address ? address.url : null

  useEffect(() => {
    // Another match of the same film: the address stays, and so does the player.
    if (url && video.current && video.current.readyState >= video.current.HAVE_METADATA) playFrom(video.current, start)
  }, [url, start])

  if (!address) return <Paragraph>플레이어 준비 중…</Paragraph>
  if ('problem' in address) return <Paragraph>{address.problem}</Paragraph>
  const share = (seconds: number) => (length > 0 ? `${(seconds / length) * 100}%` : '0%')
  return (
    <section className={styles.player} aria-label="매치 재생">
      {/* biome-ignore lint/a11y/useMediaCaption: films of the user's own, which bring none */}
      <video
        ref={video}
        className={styles.screen}
        src={address.url}
        controls
        onLoadedMetadata={({ currentTarget }) => {
          setLength(Number.isFinite(currentTarget.duration) ? currentTarget.duration : 0)
          playFrom(currentTarget, start)
        }}
      />
      <span className={styles.track}>
        <span className={styles.band} style={{ left: share(start), width: share(end - start) }} />
      </span>
      <Paragraph>{`매치 구간 ${rangeText(range)}`}</Paragraph>
    </section>
  )
}

function playFrom(video: HTMLVideoElement, second: number): void {
  video.currentTime = second
  video.play().catch(() => {
    // The browser may want the user to start it; it waits at the right place.
  })
}

/** Null until the service process has answered. */
function useFilmAddress(id: string): Address | null {
  const desktop = useDesktop()
  const [found, setFound] = useState<{ readonly id: string; readonly address: Address } | null>(null)
  useEffect(() => {
    let wanted = true
    const show = (address: Address) => {
      if (wanted) setFound({ id, address })
    }
    desktop.searchMediaToken(id).then(
      (reply) => {
        if ('url' in reply) show({ url: reply.url })
        else show({ problem: reply.error === 'missing_file' ? movedText : unknownText })
      },
      () => show({ problem: unknownText }),
    )
    return () => {
      wanted = false
    }
  }, [desktop, id])
  return found?.id === id ? found.address : null
}

const movedText = '파일을 찾을 수 없음(이동/삭제됨)'
const unknownText = '원본을 찾을 수 없음'
