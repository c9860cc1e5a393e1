/*
 * Wraps a controlled textarea that starts at one row and reports each edit as plain text; no
 * height is computed here, so growth is left to the stylesheet.
 */
import type { KeyboardEventHandler } from 'react'
import { classNames } from '../class-names.ts'
import styles from './auto-grow-textarea.module.css'

interface AutoGrowTextareaProps {
  /**
   * The owner must pass the text from `onChange` back in here, or React restores the old one.
   */
  readonly value: string
  readonly onChange: (text: string) => void
  readonly label: string
  readonly placeholder?: string
  readonly className?: string | undefined
  readonly onKeyDown?: KeyboardEventHandler<HTMLTextAreaElement>
}

/** A text box as tall as its text. */
export function AutoGrowTextarea({ value, onChange, label, placeholder, className, onKeyDown }: AutoGrowTextareaProps) {
  return (
    <textarea
      className={classNames(styles.box, className)}
      rows={1}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={onKeyDown}
      aria-label={label}
      placeholder={placeholder}
      spellCheck={false}
    />
  )
}
