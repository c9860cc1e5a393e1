import { useRef, useState } from 'react'
import { groupedNumber } from '../../../../common/number-text.ts'
import styles from './commit-number-input.module.css'

interface CommitNumberInputProps {
  readonly value: number
  /** Days are at least one. */
  readonly kind: 'views' | 'days'
  readonly label: string
  readonly disabled?: boolean
  /** May end later, and may fail: the field then shows the value as it is. */
  readonly onCommit: (value: number) => Promise<void>
}

/** A number that counts once the user leaves the field. */
export function CommitNumberInput({ value, kind, label, disabled = false, onCommit }: CommitNumberInputProps) {
  const shown = numberText(value, kind)
  const [typed, setTyped] = useState<{ readonly text: string; readonly over: number } | null>(null)
  const isCancelled = useRef(false)
  // A value that changes meanwhile counts more than what was typed over the old one.
  const text = typed && typed.over === value && !disabled ? typed.text : shown

  const commit = async () => {
    if (isCancelled.current || text === shown) {
      isCancelled.current = false
      return setTyped(null)
    }
    const next = readNumber(text, kind)
    if (next === value) return setTyped(null)
    const sent = { text: numberText(next, kind), over: value }
    setTyped(sent)
    try {
      await onCommit(next)
    } catch {
      // Whoever stores the value says why it couldn't be.
    }
    // What has been typed since stays.
    setTyped((now) => (now === sent ? null : now))
  }
  return (
    <input
      type="text"
      inputMode="numeric"
      className={styles.field}
      value={text}
      aria-label={label}
      placeholder={kind === 'views' ? '0' : undefined}
      disabled={disabled}
      onChange={(event) => setTyped({ text: event.target.value, over: value })}
      onBlur={() => void commit()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== 'Escape') return
        isCancelled.current = event.key === 'Escape'
        event.currentTarget.blur()
      }}
    />
  )
}

function numberText(value: number, kind: 'views' | 'days'): string {
  if (value === 0) return ''
  return kind === 'views' ? groupedNumber(value) : String(value)
}

const readNumber = (text: string, kind: 'views' | 'days'): number =>
  Math.max(Number(text.replace(/\D/g, '')), kind === 'days' ? 1 : 0)
