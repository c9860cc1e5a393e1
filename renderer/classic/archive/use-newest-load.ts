import { useEffect, useEffectEvent, useState } from 'react'
import { Generation } from '../../../common/races.ts'

interface Load<T> {
  readonly read: () => Promise<T>
  readonly loaded: (value: T) => void
  readonly failed?: (failure: unknown) => void
}

/** Loads when the screen opens and when it is asked to. Of loads that overlap only the newest counts. */
export function useNewestLoad<T>({ read, loaded, failed }: Load<T>) {
  const [loads] = useState(() => new Generation())
  const [isLoading, setIsLoading] = useState(true)
  const load = async (): Promise<void> => {
    const run = loads.begin()
    setIsLoading(true)
    try {
      const value = await read()
      if (!loads.isStale(run)) loaded(value)
    } catch (failure) {
      if (!loads.isStale(run)) failed?.(failure)
    }
    if (!loads.isStale(run)) setIsLoading(false)
  }
  const loadAtOnce = useEffectEvent(() => void load())
  useEffect(() => {
    loadAtOnce()
    return () => void loads.begin()
  }, [loads])
  return { isLoading, load }
}
