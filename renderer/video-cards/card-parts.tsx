import type { ReactNode } from 'react'
import { embedAddress } from '../../common/projects/video-id.ts'
import { classNames } from '../kit/class-names.ts'
import styles from './video-card.module.css'

/** What the cards of all lists of videos have in common. */

/** The video itself in place of its picture. A click still reaches what lies below. */
export function PreviewPlayer({ videoId, muted }: { readonly videoId: string; readonly muted: boolean }) {
  const query = `autoplay=1&mute=${muted ? 1 : 0}&controls=0&playsinline=1&rel=0&iv_load_policy=3&modestbranding=1`
  const address = `${embedAddress(videoId)}?${query}`
  return (
    <iframe key={address} className={styles.player} src={address} title="미리보기" allow="autoplay" tabIndex={-1} />
  )
}

export function SoundSwitch({ isOn, onToggle }: { readonly isOn: boolean; readonly onToggle: () => void }) {
  const help = isOn ? '미리보기 소리 끄기' : '미리보기 소리 켜기 (세션 동안 유지)'
  return (
    <button type="button" className={styles.sound} aria-label={help} title={help} onClick={onToggle}>
      {isOn ? '🔊' : '🔇'}
    </button>
  )
}

interface MeasureProps {
  readonly label: string
  /** A dash stands for what isn't known. */
  readonly value: ReactNode
  readonly color?: string | undefined
  readonly help: string
}

export function Measure({ label, value, color, help }: MeasureProps) {
  return (
    <span className={styles.measure} title={help}>
      <small>{label}</small>
      <b style={value && color ? { color } : {}} className={classNames(!value && styles.unknown)}>
        {value || '—'}
      </b>
    </span>
  )
}
