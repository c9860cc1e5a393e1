import { useEffect, useState } from 'react'
import { pageTimers } from '../../kit/page-timers.ts'

/** What a question about this computer is answered with, asked again and again while it matters; else false. */
export function useAnswer(ask: () => Promise<boolean>, periodMs: number, matters: boolean): boolean {
  const [answer, setAnswer] = useState(false)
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
      setAnswer(false)
    }
  }, [ask, periodMs, matters])
  return answer
}
