/*
 * Connects the stored options of a tab with the dials on screen. The first hook reads the store
 * and cleans the record against the specs; its caller then asks for dials with narrowing rules and
 * passes both to the second hook, which writes corrected choices back.
 */
import { useEffect, useMemo } from 'react'
import type { VoiceOptionSpec } from '../../../../../common/speech/voice-catalogue.ts'
import { useStore } from '../../../../kit/use-store.ts'
import {
  cleanOptionValues,
  type NarrowingRule,
  type OptionDial,
  type OptionValues,
  repairValues,
  studioOptions,
  visibleDials,
} from './option-values.ts'

export interface OptionDials {
  readonly values: OptionValues
  /**
   * Takes the rules late, because the caller needs the values to work them out.
   */
  readonly dialsFor: (rules: readonly NarrowingRule[]) => readonly OptionDial[]
  readonly change: (values: OptionValues) => void
}

/** The options of a tab, read anew whenever the service says what it understands. */
export function useOptionDials(tabId: string, specs: readonly VoiceOptionSpec[]): OptionDials {
  const kept = useMemo(() => studioOptions(tabId), [tabId])
  const stored = useStore(kept)
  return useMemo(() => {
    const values = cleanOptionValues(specs, stored)
    return { values, dialsFor: (rules) => visibleDials(specs, values, rules), change: kept.set }
  }, [specs, stored, kept])
}

/** Leaves no dial at a choice that is gone. */
export function useRepairedDials({ values, change }: OptionDials, dials: readonly OptionDial[]): void {
  // An unchanged record comes back as the same object, so comparing identity is enough to avoid a
  // needless write.
  const repaired = repairValues(dials, values)
  useEffect(() => {
    if (repaired !== values) change(repaired)
  }, [repaired, values, change])
}
