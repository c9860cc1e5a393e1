import { useEffect, useState } from 'react'
import { pageTimers } from './page-timers.ts'

/** The time in milliseconds, read anew every second while it runs. */
export function useClock(running: boolean): number {
  const [now, setNow] = useState(pageTimers.now)
  useEffect(() => {
    if (!running) return undefined
    const clock = pageTimers.every(1_000, () => setNow(pageTimers.now()))
    return () => clock.cancel()
  }, [running])
  return now
}
