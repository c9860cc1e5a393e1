import type { ReactNode } from 'react'
import { classNames } from '../../kit/class-names.ts'
import styles from './longform-style-dialog.module.css'

export function DialRow({
  label,
  hint,
  children,
}: {
  readonly label: string
  readonly hint?: string
  readonly children: ReactNode
}) {
  return (
    <div className={styles.dial}>
      <span className={styles.label}>{label}</span>
      <div className={styles.controls}>{children}</div>
      {hint && <p className={styles.hint}>{hint}</p>}
    </div>
  )
}

interface ChoicesProps<T> {
  readonly options: readonly (readonly [value: T, label: string])[]
  readonly current: T | null
  readonly onChoose: (value: T) => void
}

export function Choices<T extends string | number>({ options, current, onChoose }: ChoicesProps<T>) {
  return options.map(([value, label]) => (
    <button
      key={value}
      type="button"
      aria-pressed={current === value}
      className={classNames(styles.choice, current === value && styles.chosen)}
      onClick={() => onChoose(value)}
    >
      {label}
    </button>
  ))
}

export function DialButton({
  children,
  disabled = false,
  title,
  onClick,
}: {
  readonly children: ReactNode
  readonly disabled?: boolean
  readonly title?: string
  readonly onClick: () => void
}) {
  return (
    <button type="button" className={styles.choice} disabled={disabled} title={title} onClick={onClick}>
      {children}
    </button>
  )
}
