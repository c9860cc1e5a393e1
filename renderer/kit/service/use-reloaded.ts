import { type Dispatch, type SetStateAction, useEffect, useState } from 'react'
import { Generation } from '../../../common/races.ts'
import type { Store } from '../../../common/store.ts'
import { onAppEvent } from '../app-events.ts'
import { type Desktop, useDesktop } from './desktop-context.ts'

/**
 * What a load gives, loaded again after each window event of that name, or each change of that store; only the newest load
 * counts. The load has to be the same function every time and takes care of its own failures. The screen may change the
 * value until the next one.
 */
export function useReloaded<T>(
  news: string | Pick<Store<unknown>, 'subscribe'>,
  load: (desktop: Desktop) => Promise<T>,
  initial: T,
): readonly [T, Dispatch<SetStateAction<T>>] {
  const desktop = useDesktop()
  const [value, setValue] = useState(initial)
  useEffect(() => {
    const loads = new Generation()
    const reload = async () => {
      const run = loads.begin()
      const loaded = await load(desktop)
      if (!loads.isStale(run)) setValue(() => loaded)
    }
    void reload()
    const again = () => void reload()
    const unsubscribe = typeof news === 'string' ? onAppEvent(news, again) : news.subscribe(again)
    return () => {
      loads.begin()
      unsubscribe()
    }
  }, [desktop, news, load])
  return [value, setValue]
}
