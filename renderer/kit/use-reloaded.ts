import { type Dispatch, type SetStateAction, useEffect, useState } from 'react'
import { Generation } from '../../common/races.ts'
import { onAppEvent } from './app-events.ts'
import { type Desktop, useDesktop } from './desktop-context.ts'

/**
 * What a load gives, loaded again after each window event of that name; only the newest load counts. The load has to be
 * the same function every time and takes care of its own failures. The screen may change the value until the next one.
 */
export function useReloaded<T>(
  eventName: string,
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
    const unsubscribe = onAppEvent(eventName, () => void reload())
    return () => {
      loads.begin()
      unsubscribe()
    }
  }, [desktop, eventName, load])
  return [value, setValue]
}
