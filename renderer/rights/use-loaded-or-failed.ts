import { useEffect, useEffectEvent, useState } from 'react'
import { failureSentence } from '../kit/texts/task-errors.ts'

interface LoadedOrFailed<T> {
  readonly value: T | null
  readonly error: string | null
}

/** Loads once. After a failure each new occasion, such as another answer of the same server, is worth a try. */
export function useLoadedOrFailed<T>(load: () => Promise<T>, occasion: unknown): LoadedOrFailed<T> {
  const [state, setState] = useState<LoadedOrFailed<T>>({ value: null, error: null })
  const start = useEffectEvent(load)
  const isLoaded = state.value !== null
  const retryWith = state.error === null ? null : occasion
  // biome-ignore lint/correctness/useExhaustiveDependencies: the occasion says when, not what.
  useEffect(() => {
    if (isLoaded) return undefined
    let wanted = true
    start().then(
      (value) => wanted && setState({ value, error: null }),
      (failure) => wanted && setState({ value: null, error: failureSentence(failure, 'company') }),
    )
    return () => {
      wanted = false
    }
  }, [isLoaded, retryWith])
  return state
}
