/*
 * Copies a text on click and marks the button for a while. The mark lives in a store shared by the
 * buttons, which tell themselves apart by `useId`, so marking one unmarks another.
 */
import { useId } from 'react'
import type { Timer } from '../../common/races.ts'
import { createStore } from '../../common/store.ts'
import { Button, type ButtonLook } from './button.tsx'
import { copyText } from './clipboard.ts'
import { pageTimers } from './page-timers.ts'
import { useStore } from './use-store.ts'

/** Only the latest button is marked, because only its text is on the clipboard. */
const lastCopied = createStore<string | null>(null)
const markMs = 1_400
let markTimer: Timer | null = null

interface CopyButtonProps {
  readonly text: string
  readonly label?: string
  readonly look?: ButtonLook
  readonly title?: string
  readonly disabled?: boolean
  /** For assistive technology, where several stand in a row. */
  readonly name?: string
}

export function CopyButton({ text, label = '복사', look = 'tiny', name, ...rest }: CopyButtonProps) {
  const id = useId()
  const isMarked = useStore(lastCopied, (last) => last === id)
  const copy = async () => {
    // On failure an earlier mark stays; `copyText` has already told the user.
    if (!(await copyText(text))) return
    // Without this, a copy made 1,000 ms after another would lose its mark 400 ms later, when the
    // older timer resets the store.
    markTimer?.cancel()
    lastCopied.set(id)
    markTimer = pageTimers.after(markMs, lastCopied.reset)
  }
  return (
    <Button {...rest} {...(name !== undefined && { label: name })} look={look} onClick={() => void copy()}>
      {isMarked ? '복사됨 ✓' : label}
    </Button>
  )
}
