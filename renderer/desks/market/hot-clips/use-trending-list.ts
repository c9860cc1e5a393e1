import { useEffect, useEffectEvent, useState } from 'react'
import { Generation } from '../../../../common/races.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { type TrendingChoice, type TrendingList, TrendingLists } from '../trending/trending-lists.ts'
import { isPoolSource } from '../trending/trending-sources.ts'

const lists = new TrendingLists(() => pageTimers.now())
const poolRefreshMs = 5 * 60_000

export interface ShownTrendingList {
  /** Null until the chosen source has answered. */
  readonly list: TrendingList | null
  readonly loading: boolean
  /** Why there is nothing to show. */
  readonly error: string
}

/** The list of the chosen source. What was there before stays when the pool can't be asked again. */
export function useTrendingList(
  { source, surge, scopeId }: TrendingChoice,
  onNotice: (text: string) => void,
): ShownTrendingList & { readonly again: () => void } {
  const desktop = useDesktop()
  // All views of the pool are one list.
  const place = isPoolSource(source) ? `${scopeId} ${surge}` : source
  const [latest, setShown] = useState<ShownTrendingList & { readonly place: string }>(() => waitFor(place))
  const shown = latest.place === place ? latest : waitFor(place)
  const [attempt, setAttempt] = useState(0)
  const begin = useEffectEvent(() => setShown({ ...shown, loading: true, error: '' }))
  const fail = useEffectEvent((message: string) => {
    setShown({ ...shown, loading: false, error: shown.list ? '' : message })
    if (shown.list) onNotice(`새로 받아오지 못했어요: ${message}`)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the user has it asked for once more.
  useEffect(() => {
    const choice = { source, surge, scopeId }
    const loads = new Generation()
    const load = async () => {
      const run = loads.begin()
      const known = lists.known(choice)
      if (known) return setShown({ place, list: known, loading: false, error: '' })
      begin()
      try {
        const list = await lists.fetch(choice, desktop)
        if (!loads.isStale(run)) setShown({ place, list, loading: false, error: '' })
      } catch (failure) {
        if (!loads.isStale(run)) fail(failureSentence(failure, isPoolSource(source) ? 'company' : 'video'))
      }
    }
    void load()
    const refresh = isPoolSource(source)
      ? pageTimers.every(poolRefreshMs, () => {
          lists.forgetPool(choice)
          void load()
        })
      : null
    return () => {
      loads.begin()
      refresh?.cancel()
    }
  }, [desktop, source, surge, scopeId, place, attempt])
  return { ...shown, again: () => setAttempt((count) => count + 1) }
}

const waitFor = (place: string) => ({ place, list: null, loading: true, error: '' })
