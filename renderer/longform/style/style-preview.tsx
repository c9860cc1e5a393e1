import { type PointerEvent, useRef, useState } from 'react'
import {
  clampLogoPos,
  clampLogoWidth,
  defaultLogoPos,
  type LogoPosition,
  logoHeightFraction,
  previewFontSize,
} from '../../../common/longform/logo-place.ts'
import type { LongformProfile } from '../../../common/longform/longform-profile.ts'
import {
  defaultSubtitleColor,
  defaultVoiceSubtitleColor,
  normalizeHexColor,
} from '../../../common/longform/subtitle-colors.ts'
import { classNames } from '../../kit/class-names.ts'
import { arrowStep } from '../../kit/fields/arrow-step.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import { SampleFrame } from '../../style-editor/preview/sample-frame.tsx'
import { usePicture } from '../../style-editor/use-picture.ts'
import { frameText, isFlipped, zoomOf } from './style-layers.ts'
import styles from './style-preview.module.css'

interface StylePreviewProps {
  readonly profile: LongformProfile
  /** As it is typed. */
  readonly channelName: string
  readonly showsFrame: boolean
  readonly onLogo: (position: LogoPosition) => void
}

/** The frame of a long video with everything the style lays over it, drawn from the values as they are now. */
export function StylePreview({ profile, channelName, showsFrame, onLogo }: StylePreviewProps) {
  const frame = useRef<HTMLDivElement>(null)
  const size = previewFontSize(profile.subtitleSize)
  const samples = [
    ['육성 자막은 이 색이에요', profile.voiceSubtitleColor, defaultVoiceSubtitleColor, size * 1.35],
    ['나레이션 자막은 이 크기·색이에요', profile.subtitleColor, defaultSubtitleColor, 0],
  ] as const
  return (
    <div ref={frame} className={styles.frame}>
      <SampleFrame fill flip={isFlipped(profile)} zoom={zoomOf(profile) / 100} />
      <span className={styles.mark}>
        <LedDot on={true} color="#F0913A" />
        PREVIEW
      </span>
      <span className={styles.channel}>{channelName.trim() || '채널명'}</span>
      {samples.map(([text, color, usual, above]) => (
        <span
          key={text}
          className={classNames(styles.subtitle, above > 0 && styles.voice)}
          style={{
            color: normalizeHexColor(color) ?? usual,
            fontSize: `${size}cqw`,
            bottom: `calc(9% + ${above}cqw)`,
          }}
        >
          {text}
        </span>
      ))}
      {showsFrame && <span className={styles.facts}>{`${isFlipped(profile) ? '↔ ' : ''}${frameText(profile)}`}</span>}
      {profile.logoPath && <Logo profile={profile} path={profile.logoPath} frame={frame} onMove={onLogo} />}
    </div>
  )
}

interface LogoProps {
  readonly profile: LongformProfile
  readonly path: string
  readonly frame: { readonly current: HTMLElement | null }
  readonly onMove: (position: LogoPosition) => void
}

function Logo({ profile, path, frame, onMove }: LogoProps) {
  const { url } = usePicture(path)
  const [pixels, setPixels] = useState({ path, width: 0, height: 0 })
  const [drag, setDrag] = useState<{ readonly from: LogoPosition; readonly at: LogoPosition } | null>(null)
  const start = useRef({ x: 0, y: 0 })
  const width = clampLogoWidth(profile.logoWidth)
  const height = logoHeightFraction(width, pixels.path === path ? pixels : { width: 0, height: 0 })
  const hold = (position: LogoPosition) => clampLogoPos(position, width, height)
  const position = hold(drag?.at ?? profile.logoPos ?? defaultLogoPos)
  if (!url) return null

  const placeAt = ({ clientX, clientY }: PointerEvent): LogoPosition => {
    const box = frame.current?.getBoundingClientRect()
    if (!drag || !box?.width || !box.height) return position
    const { x, y } = drag.from
    return hold({ x: x + (clientX - start.current.x) / box.width, y: y + (clientY - start.current.y) / box.height })
  }
  const move = (event: PointerEvent) => {
    if (drag) setDrag({ from: drag.from, at: placeAt(event) })
  }
  const end = (event: PointerEvent) => {
    if (!drag) return
    setDrag(null)
    // From here, for the last movements may not have been drawn yet.
    onMove(placeAt(event))
  }
  return (
    <button
      type="button"
      className={classNames(styles.logo, drag && styles.dragged)}
      style={{ left: `${position.x * 100}%`, top: `${position.y * 100}%`, width: `${width * 100}%` }}
      aria-label="채널 로고 — 끌어서 옮기기, 화살표 키로 조금씩"
      title="끌어서 옮기기 · 화살표 키로 조금씩"
      onPointerDown={(event) => {
        if (event.button !== 0) return
        event.currentTarget.setPointerCapture(event.pointerId)
        start.current = { x: event.clientX, y: event.clientY }
        setDrag({ from: position, at: position })
      }}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={() => setDrag(null)}
      onKeyDown={(event) => {
        const step = arrowStep(event.key)
        if (!step) return
        event.preventDefault()
        const by = event.shiftKey ? 0.05 : 0.01
        onMove(hold({ x: position.x + step[0] * by, y: position.y + step[1] * by }))
      }}
    >
      <img
        src={url}
        alt=""
        draggable={false}
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
          setPixels({ path, width: naturalWidth, height: naturalHeight })
        }
      />
    </button>
  )
}
