import { useEffect, useRef, useState } from 'react'
import { isSameLifeFeed, type LifeFeed } from '../../common/monitor/life-records.ts'
import type { Timers } from '../../common/races.ts'
import { pageTimers } from '../kit/page-timers.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'

const refreshMs = 30_000
const leastDays = 90

interface KnownLives {
  /** The last one that came; it stays when a later load fails. */
  readonly life: LifeFeed | null
  readonly error: string | null
}

/** The shared life records, kept up to date. The span only grows, so that going back to a shorter one needs no load. */
export function useLifeFeed(days: number, timers: Timers = pageTimers): KnownLives {
  const desktop = useDesktop()
  const widest = useRef(leastDays)
  const [known, setKnown] = useState<KnownLives>({ life: null, error: null })
  useEffect(() => {
    widest.current = Math.max(widest.current, days)
    const span = widest.current
    let isOpen = true
    let isLoading = false
    const load = async () => {
      if (isLoading) return
      isLoading = true
      try {
        const life = await desktop.deletionFeedGet(span)
        // The same records again draw nothing anew.
        if (isOpen)
          setKnown((before) =>
            before.error === null && before.life && isSameLifeFeed(before.life, life) ? before : { life, error: null },
          )
      } catch (failure) {
        if (isOpen) setKnown(({ life }) => ({ life, error: failureSentence(failure, 'company') }))
      } finally {
        isLoading = false
      }
    }
    const reload = () => void load()
    reload()
    const repeat = timers.every(refreshMs, reload)
    window.addEventListener('focus', reload)
    return () => {
      isOpen = false
      repeat.cancel()
      window.removeEventListener('focus', reload)
    }
  }, [desktop, days, timers])
  return known
}
