import type { KeyboardEvent } from 'react'
import { focusableIn } from './focusable.ts'

const steps: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Lets the arrow keys go from button to button within a list, menu or bar, as Tab does. */
export function moveFocusWithArrows(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key]
  if (!step) return
  const buttons = focusableIn(event.currentTarget).filter((element) => !element.closest('[inert]'))
  const place = buttons.findIndex((button) => button.matches(':focus'))
  const next = buttons[place + step]
  if (place < 0 || !next) return
  event.preventDefault()
  next.focus()
}
