import { useEffect, useEffectEvent, useState } from 'react'
import type { LookedAt } from './cut-editor.ts'

interface ShownAddress {
  readonly address: string | null
  readonly isLoading: boolean
}

const nothing: ShownAddress = { address: null, isLoading: false }

/** The address of what is looked at; null without one, and when it can't be had. What was seen once shows at once. */
export function useAddress(known: Map<string, string>, wanted: LookedAt | null): ShownAddress {
  const name = wanted?.name ?? null
  const [answer, setAnswer] = useState<{ readonly name: string; readonly address: string | null } | null>(null)
  const load = useEffectEvent(async () => (wanted ? wanted.load() : ''))
  useEffect(() => {
    if (name === null || known.has(name)) return undefined
    let isWanted = true
    setAnswer(null)
    load().then(
      (address) => {
        known.set(name, address)
        if (isWanted) setAnswer({ name, address })
      },
      () => {
        // What lies behind stays in sight.
        if (isWanted) setAnswer({ name, address: null })
      },
    )
    return () => {
      isWanted = false
    }
  }, [known, name])
  if (name === null) return nothing
  const address = known.get(name) ?? null
  return { address, isLoading: address === null && answer?.name !== name }
}
