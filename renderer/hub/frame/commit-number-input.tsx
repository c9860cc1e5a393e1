import { type KeyboardEvent, useRef, useState } from 'react'
import { groupedNumber } from '../../../common/number-text.ts'
import { classNames } from '../../kit/class-names.ts'
import styles from './commit-number-input.module.css'

interface CommitNumberInputProps {
  readonly value: number
  readonly kind: 'views' | 'days'
  readonly label: string
  /** May fail: the field then shows the value again. */
  readonly onCommit: (value: number) => unknown
  readonly disabled?: boolean
  readonly className?: string
}

/** A number that counts once the user leaves the field. */
export function CommitNumberInput({ value, kind, label, onCommit, disabled, className }: CommitNumberInputProps) {
  const [draft, setDraft] = useState<{ readonly text: string; readonly value: number } | null>(null)
  const newestCommit = useRef(0)
  const isCancelled = useRef(false)
  const shown = (number: number) =>
    kind === 'views' ? (number > 0 ? groupedNumber(number) : '') : String(number || '')
  // Another value or a locked field makes what was typed void.
  const typed = draft && draft.value === value && !disabled ? draft.text : null

  const commit = async () => {
    if (isCancelled.current) {
      isCancelled.current = false
      return
    }
    if (typed === null) return
    const next = Math.max(kind === 'days' ? 1 : 0, Number(typed.replace(/\D/g, '')))
    if (next === value) return setDraft(null)
    setDraft({ text: shown(next), value })
    newestCommit.current += 1
    const own = newestCommit.current
    try {
      await onCommit(next)
    } catch {
      if (own === newestCommit.current) setDraft(null)
    }
  }

  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter') event.currentTarget.blur()
    if (event.key !== 'Escape') return
    event.stopPropagation()
    isCancelled.current = true
    setDraft(null)
    event.currentTarget.blur()
  }

  return (
    <input
      className={classNames(styles.field, className)}
      inputMode="numeric"
      value={typed ?? shown(value)}
      placeholder={kind === 'views' ? '0' : ''}
      aria-label={label}
      disabled={disabled}
      onChange={(event) => setDraft({ text: event.target.value, value })}
      onBlur={() => void commit()}
      onKeyDown={pressKey}
    />
  )
}
