/*
 * Loads a topic's feed when the desk opens, repeats that every 15 minutes, and offers a forced
 * reload. All loads share one Generation, so that only the newest may change the state.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { ScoutFeed } from '../../../../common/monitor/market-feeds.ts'
import { Generation } from '../../../../common/races.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'

const scoutRefreshMs = 15 * 60_000

interface KnownFinds {
  /** The last ones that came; they stay when a later load fails. */
  readonly result: ScoutFeed | null
  /**
   * Also true while an earlier result is still on show.
   */
  readonly loading: boolean
  /**
   * Stays through the next load until that one ends.
   */
  readonly error: string
}

/** The scouts' finds about a country, asked for again while the desk is open. */
export function useScoutFeed(topic: string): KnownFinds & { readonly reload: () => void } {
  const desktop = useDesktop()
  const [known, setKnown] = useState<KnownFinds>({ result: null, loading: true, error: '' })
  const loads = useRef(new Generation())
  const load = useCallback(
    async (force: boolean) => {
      // Begins a new run, which makes a slower earlier one stale; its answer or failure is then
      // dropped instead of overwriting newer finds.
      const run = loads.current.begin()
      setKnown((before) => ({ ...before, loading: true }))
      try {
        const result = await desktop.scoutFeed(force, topic)
        if (!loads.current.isStale(run)) setKnown({ result, loading: false, error: '' })
      } catch (failure) {
        if (loads.current.isStale(run)) return
        setKnown(({ result }) => ({ result, loading: false, error: failureSentence(failure, 'company') }))
      }
    },
    [desktop, topic],
  )
  useEffect(() => {
    const started = loads.current
    void load(false)
    const refresh = pageTimers.every(scoutRefreshMs, () => void load(false))
    return () => {
      // Makes a load under way stale, so it can't write after the desk closes or the topic
      // changes.
      started.begin()
      refresh.cancel()
    }
  }, [load])
  return { ...known, reload: () => void load(true) }
}
