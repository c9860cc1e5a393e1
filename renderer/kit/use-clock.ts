import { useEffect, useState } from 'react'
import { pageTimers } from './page-timers.ts'

/** The time in milliseconds, read when the clock starts or stops and every second while it runs. */
export function useClock(running: boolean): number {
  const [last, setLast] = useState(() => ({ running, now: pageTimers.now() }))
  // What it showed before a standstill is long past.
  const clock = last.running === running ? last : { running, now: pageTimers.now() }
  if (clock !== last) setLast(clock)
  useEffect(() => {
    if (!running) return undefined
    const seconds = pageTimers.every(1_000, () => setLast({ running, now: pageTimers.now() }))
    return () => seconds.cancel()
  }, [running])
  return clock.now
}
