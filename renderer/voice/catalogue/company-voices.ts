import { useMemo } from 'react'
import type { TtsProviderEntry } from '../../../common/speech/voice-catalogue.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { defaultVoiceRow, findVoiceRow } from './find-voice.ts'
import { loadOwnKeyFavoriteVoices, mergeOwnKeyProviders, useOwnKeyFavoriteVoices } from './own-key-voices.ts'
import { useVoiceCatalog } from './voice-catalog.ts'
import { flattenVoiceCatalog, type VoiceRow } from './voice-rows.ts'

/** The voice that a member's style names; null for the usual one. */
export interface StyleVoice {
  readonly ttsProvider: string | null
  readonly ttsVoice: string | null
}

/** What the shorts desks speak with: the company's voices, and the user's stars on services of their own. */
export interface CompanyVoiceCatalog {
  /** The company's services. Its own voices at Fish Audio are not offered, but those stored earlier are still found. */
  readonly providers: readonly TtsProviderEntry[]
  readonly defaultProvider: string | null
  /** Everything that a stored voice may be. */
  readonly resolveProviders: readonly TtsProviderEntry[]
  /** What the user can choose from. */
  readonly allProviders: readonly TtsProviderEntry[]
}

function companyCatalog(
  entries: readonly TtsProviderEntry[],
  defaultProvider: string | null,
  ownEntries: readonly TtsProviderEntry[],
): CompanyVoiceCatalog {
  const providers = entries.filter(({ name }) => name !== 'fishaudio')
  return {
    providers,
    defaultProvider,
    resolveProviders: mergeOwnKeyProviders(entries, ownEntries),
    allProviders: [...providers, ...ownEntries],
  }
}

/** Fails when the voices can't be asked for. */
export async function loadCompanyVoiceCatalog(
  bridge: Pick<Desktop, 'getTtsApiKey' | 'ttsVoices'>,
): Promise<CompanyVoiceCatalog> {
  const [{ providers, default_provider }, ownEntries] = await Promise.all([
    bridge.ttsVoices({ billing: 'company' }),
    loadOwnKeyFavoriteVoices(bridge),
  ])
  return companyCatalog(providers, default_provider, ownEntries)
}

export function useCompanyVoiceCatalog(): CompanyVoiceCatalog {
  const { providers, defaultProvider } = useVoiceCatalog([], 'company')
  const ownEntries = useOwnKeyFavoriteVoices()
  return useMemo(() => companyCatalog(providers, defaultProvider, ownEntries), [providers, defaultProvider, ownEntries])
}

/** The voice that a member speaks with: the one of their style, else the usual one. */
export function styleVoiceRow(
  { providers, defaultProvider, resolveProviders }: CompanyVoiceCatalog,
  { ttsProvider, ttsVoice }: StyleVoice,
): VoiceRow | null {
  const rows = flattenVoiceCatalog(resolveProviders)
  return findVoiceRow(rows, ttsProvider, ttsVoice) ?? defaultVoiceRow(rows, providers, defaultProvider)
}
