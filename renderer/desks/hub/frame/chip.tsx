import type { ReactNode } from 'react'
import styles from './hub-controls.module.css'

interface ChipProps {
  readonly children: ReactNode
  readonly onClick: () => void
  /** Absent for chips that only do something. */
  readonly isOn?: boolean
  readonly colour?: string
  readonly title?: string
  /** Name for assistive technology, where the content doesn't say enough. */
  readonly label?: string
  readonly disabled?: boolean
}

/** A choice that holds beside others, or a condition that a press takes away. */
export function Chip({ children, onClick, isOn, colour, title, label, disabled }: ChipProps) {
  return (
    <button
      type="button"
      className={styles.chip}
      style={colour ? { '--chip-colour': colour } : {}}
      aria-pressed={isOn}
      title={title}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
    >
      {children}
    </button>
  )
}
