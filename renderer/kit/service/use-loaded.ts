import { useEffect, useEffectEvent, useState } from 'react'

/** What a load gives, once; null before that and when it fails. A new key loads anew. */
export function useLoaded<T>(load: () => Promise<T>, key: string | number): T | null {
  const [loaded, setLoaded] = useState<{ readonly key: string | number; readonly value: T } | null>(null)
  const start = useEffectEvent(load)
  useEffect(() => {
    let wanted = true
    start().then(
      (value) => {
        if (wanted) setLoaded({ key, value })
      },
      () => {
        // The screen goes on without it.
      },
    )
    return () => {
      wanted = false
    }
  }, [key])
  return loaded?.key === key ? loaded.value : null
}
