import { useEffect, useMemo, useState } from 'react'
import type { VoiceOptionSpec } from '../../../../../common/speech/voice-catalogue.ts'
import {
  type NarrowingRule,
  type OptionDial,
  type OptionValues,
  readStudioOptions,
  repairValues,
  visibleDials,
  writeStudioOptions,
} from './option-values.ts'

export interface OptionDials {
  readonly values: OptionValues
  readonly dialsFor: (rules: readonly NarrowingRule[]) => readonly OptionDial[]
  readonly change: (values: OptionValues) => void
}

/** The options of a tab, read anew whenever the service says what it understands. */
export function useOptionDials(tabId: string, specs: readonly VoiceOptionSpec[]): OptionDials {
  const [read, setRead] = useState(() => ({ specs, values: readStudioOptions(tabId, specs) }))
  const current = read.specs === specs ? read : { specs, values: readStudioOptions(tabId, specs) }
  if (current !== read) setRead(current)
  const { values } = current
  return useMemo(
    () => ({
      values,
      dialsFor: (rules) => visibleDials(specs, values, rules),
      change: (changed) => {
        writeStudioOptions(tabId, changed)
        setRead({ specs, values: changed })
      },
    }),
    [tabId, specs, values],
  )
}

/** Leaves no dial at a choice that is gone. */
export function useRepairedDials({ values, change }: OptionDials, dials: readonly OptionDial[]): void {
  const repaired = repairValues(dials, values)
  useEffect(() => {
    if (repaired !== values) change(repaired)
  }, [repaired, values, change])
}
