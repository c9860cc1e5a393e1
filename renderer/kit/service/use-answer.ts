import { useEffect, useState } from 'react'
import { pageTimers } from '../page-timers.ts'

/**
 * The answer to a question about this computer, which is asked again and again while it matters; false while it
 * doesn't. `guess` stands until the first answer.
 */
export function useAnswer(ask: () => Promise<boolean>, periodMs: number, matters: boolean, guess = false): boolean {
  const [answer, setAnswer] = useState<boolean | null>(null)
  useEffect(() => {
    if (!matters) return undefined
    let wanted = true
    const askAgain = () => {
      ask().then(
        (next) => {
          if (wanted) setAnswer(next)
        },
        () => {
          // The next one may be answered.
        },
      )
    }
    askAgain()
    const clock = pageTimers.every(periodMs, askAgain)
    return () => {
      wanted = false
      clock.cancel()
      setAnswer(null)
    }
  }, [ask, periodMs, matters])
  return matters && (answer ?? guess)
}
