import type { HTMLInputTypeAttribute } from 'react'
import styles from './team-input.module.css'

interface TeamInputProps {
  readonly value: string
  readonly onChange: (text: string) => void
  /** Enter, but not the one that ends a Korean syllable. */
  readonly onEnter?: () => void
  readonly label: string
  readonly placeholder?: string
  readonly type?: HTMLInputTypeAttribute
  readonly disabled?: boolean
}

/** The single-line field of the desks. */
export function TeamInput({ value, onChange, onEnter, label, placeholder, type = 'text', disabled }: TeamInputProps) {
  return (
    <input
      className={styles.input}
      type={type}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => {
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) onEnter?.()
      }}
      aria-label={label}
      placeholder={placeholder}
      disabled={disabled}
      spellCheck={false}
    />
  )
}
