/*
 * Offers an on/off switch made of two radio buttons, and a labelled row built around it. Both are
 * controlled: the caller owns the state, and set receives the wanted state rather than a request
 * to flip.
 */
import { type ReactNode, useId } from 'react'
import { LedDot } from '../../kit/led-dot.tsx'
import styles from './on-off-dial.module.css'
import { usePanelTone } from './panel-tone.ts'

interface OnOffDialProps {
  readonly on: boolean
  readonly set: (on: boolean) => void
  readonly tone: string
  readonly label: string
  readonly textColor?: string
  /** Of each half, in pixels. */
  readonly width?: number
}

export function OnOffDial({ on, set, tone, label, textColor = '#E2D4FF', width = 64 }: OnOffDialProps) {
  // Radio buttons with the same name form one group, so each dial needs its own or two dials would
  // switch each other off.
  const name = useId()
  return (
    <span
      className={styles.dial}
      role="radiogroup"
      aria-label={label}
      style={{ '--tone': tone, '--dial-text': textColor, '--dial-width': `${width}px` }}
    >
      {[true, false].map((half) => (
        <label key={String(half)} className={styles.half}>
          <input type="radio" name={name} checked={on === half} onChange={() => set(half)} />
          {half ? '켬' : '끔'}
        </label>
      ))}
    </span>
  )
}

interface ToggleRowProps {
  readonly on: boolean
  readonly set: (on: boolean) => void
  readonly label: string
  readonly hint?: ReactNode
  /**
   * Adds a lamp before the label that follows the same state as the dial.
   */
  readonly led?: boolean
}

export function ToggleRow({ on, set, label, hint, led }: ToggleRowProps) {
  // The dial takes its tone as a prop and reads no context, so the row looks it up and passes it
  // on.
  const tone = usePanelTone()
  return (
    <div className={styles.row}>
      <span className={styles.label}>
        {led && <LedDot on={on} color={tone} />}
        {label}
      </span>
      <OnOffDial on={on} set={set} tone={tone} label={label} textColor="#F4F5F8" />
      {hint && <span className={styles.hint}>{hint}</span>}
    </div>
  )
}
