import { useEffect, useMemo, useState } from 'react'
import type { TtsProviderEntry } from '../../../common/speech/voice-catalogue.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { speechFailureSentence } from '../speech-refusal.ts'
import { flattenVoiceCatalog, type VoiceRow } from './voice-rows.ts'

/** The catalogue of a screen. */
export interface ShownVoiceCatalog {
  readonly providers: readonly TtsProviderEntry[]
  readonly defaultProvider: string | null
  readonly rows: readonly VoiceRow[]
  /** An answer has come, or none will. */
  readonly loaded: boolean
  /** Why no voices came. */
  readonly failure: string | null
}

const notLoadedYet = { providers: [], defaultProvider: null, loaded: false, failure: null }

/** Voices of the named services, or of all, loaded while the screen shows them and as soon as it wants them. */
export function useVoiceCatalog(
  names: readonly string[] = [],
  billing?: 'company' | 'byok',
  isWanted = true,
): ShownVoiceCatalog {
  const bridge = useDesktop()
  const [catalog, setCatalog] = useState<Omit<ShownVoiceCatalog, 'rows'>>(notLoadedYet)
  const asked = names.join(',')
  useEffect(() => {
    if (!isWanted) return undefined
    let wanted = true
    const request = { ...(asked && { providers: asked.split(',') }), ...(billing && { billing }) }
    bridge.ttsVoices(request).then(
      ({ providers, default_provider }) => {
        if (wanted) setCatalog({ providers, defaultProvider: default_provider, loaded: true, failure: null })
      },
      (failure: unknown) => {
        if (wanted) setCatalog((current) => ({ ...current, loaded: true, failure: speechFailureSentence(failure) }))
      },
    )
    return () => {
      wanted = false
    }
  }, [bridge, asked, billing, isWanted])
  const rows = useMemo(() => flattenVoiceCatalog(catalog.providers), [catalog.providers])
  return { ...catalog, rows }
}
