import { useMemo } from 'react'
import { mergeOwnKeyProviders, useOwnKeyFavoriteVoices } from './own-key-voices.ts'
import { type ShownVoiceCatalog, useVoiceCatalog } from './voice-catalog.ts'
import { voiceKey } from './voice-key.ts'
import { flattenVoiceCatalog, type VoiceRow } from './voice-rows.ts'

const narratorProviders = ['fishaudio', 'local']

/** How fast long videos are narrated, unless the user tuned the voice. */
export const longformNarrationSpeed = 1.05

export interface NarratorVoices extends ShownVoiceCatalog {
  /** What may be chosen: the company doesn't pay for the narration of long videos. */
  readonly visibleRows: readonly VoiceRow[]
}

/** What long videos are narrated with: free voices, and the user's stars on services of their own. */
export function useNarratorVoices(): NarratorVoices {
  const catalog = useVoiceCatalog(narratorProviders)
  const ownEntries = useOwnKeyFavoriteVoices()
  const voices = useMemo(() => {
    const providers = mergeOwnKeyProviders(catalog.providers, ownEntries)
    const rows = flattenVoiceCatalog(providers)
    const own = new Set(ownEntries.flatMap(({ name, voices }) => voices.map(({ id }) => voiceKey(name, id))))
    const visibleRows = rows.filter(({ cost, provider, id }) => cost === 'free' || own.has(voiceKey(provider, id)))
    return { providers, rows, visibleRows }
  }, [catalog.providers, ownEntries])
  return { ...catalog, ...voices }
}
