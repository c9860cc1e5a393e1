/*
 * Checks with hand-driven timers that a newer text is not cut short by the timer of the older one.
 */
import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { FlashText } from './flash-text.ts'

it('clears only the text it was started for', async () => {
  const timers = createHandDrivenTimers()
  let shown: string | null = null
  const flashText = new FlashText(timers, (text) => {
    shown = text
  })
  flashText.flash('first', 2_000)
  await timers.advance(1_500)
  flashText.flash('second', 2_000)
  // Now at 3,000 ms: the first would have ended at 2,000, the second stands until 3,500.
  await timers.advance(1_500)
  expect(shown).toBe('second')
  await timers.advance(500)
  expect(shown).toBeNull()
})
