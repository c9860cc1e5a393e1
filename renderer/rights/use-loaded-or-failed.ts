import { useEffect, useEffectEvent, useState } from 'react'
import { failureSentence } from '../kit/task-errors.ts'

interface LoadedOrFailed<T> {
  readonly value: T | null
  readonly error: string | null
}

/** Loads once, for as long as the component is there. */
export function useLoadedOrFailed<T>(load: () => Promise<T>): LoadedOrFailed<T> {
  const [state, setState] = useState<LoadedOrFailed<T>>({ value: null, error: null })
  const start = useEffectEvent(load)
  useEffect(() => {
    let wanted = true
    start().then(
      (value) => wanted && setState({ value, error: null }),
      (failure) => wanted && setState({ value: null, error: failureSentence(failure, 'company') }),
    )
    return () => {
      wanted = false
    }
  }, [])
  return state
}
