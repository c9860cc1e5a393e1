import type { TtsProviderEntry, Voice } from '../../../common/speech/voice-catalogue.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { useReloaded } from '../../kit/service/use-reloaded.ts'
import { type VoiceFavorite, voiceFavorites } from '../favorites/voice-favorites.ts'
import { parseVoiceKey } from './voice-key.ts'
import { voiceCostClass } from './voice-rows.ts'

type VoiceBridge = Pick<Desktop, 'getTtsApiKey' | 'ttsVoices'>

/**
 * The voices that the user starred on services of their own, as entries of a catalogue. A service without a key, or one
 * that doesn't answer, is left out.
 */
export async function loadOwnKeyFavoriteVoices(bridge: VoiceBridge): Promise<readonly TtsProviderEntry[]> {
  const starred = voiceFavorites.get().filter(({ cost }) => cost === 'byok')
  const byProvider = Map.groupBy(starred, ({ key }) => parseVoiceKey(key)?.provider)
  const entries: TtsProviderEntry[] = []
  for (const [provider, favorites] of byProvider) {
    const entry = provider && (await loadOwnEntry(bridge, provider).catch(() => null))
    if (entry) entries.push(withStarredVoices(entry, favorites))
  }
  return entries
}

async function loadOwnEntry(bridge: VoiceBridge, provider: string): Promise<TtsProviderEntry | null> {
  if (!(await bridge.getTtsApiKey(provider))) return null
  const { providers } = await bridge.ttsVoices({ providers: [provider], billing: 'byok' })
  return providers.find(({ name }) => name === provider) ?? null
}

function withStarredVoices(entry: TtsProviderEntry, favorites: readonly VoiceFavorite[]): TtsProviderEntry {
  const labels = new Map(entry.voices.map(({ id, label }) => [id, label]))
  const voices = favorites.map(({ key, nick }) => {
    const id = key.slice(entry.name.length + 1)
    return { id, label: labels.get(id) ?? nick, meta: null }
  })
  return { ...entry, voices, requires_api_key: true, cost: 'byok' }
}

/** Adds to each entry the own voices that it doesn't have yet; services it doesn't know come last. */
export function mergeOwnKeyProviders(
  entries: readonly TtsProviderEntry[],
  ownEntries: readonly TtsProviderEntry[],
): readonly TtsProviderEntry[] {
  return ownEntries.reduce((merged, own) => {
    const place = merged.findIndex((entry) => entry.name === own.name && voiceCostClass(entry) === voiceCostClass(own))
    const known = merged[place]
    if (!known) return merged.concat({ ...own, voices: withoutRepeats(own.voices) })
    return merged.with(place, { ...known, voices: withoutRepeats([...known.voices, ...own.voices]) })
  }, entries)
}

function withoutRepeats(voices: readonly Voice[]): readonly Voice[] {
  const seen = new Set<string>()
  return voices.filter(({ id }) => !seen.has(id) && seen.add(id))
}

/** The starred voices of the user's own services, kept up to date while a screen shows them. */
export function useOwnKeyFavoriteVoices(): readonly TtsProviderEntry[] {
  const [entries] = useReloaded(voiceFavorites, loadOwnKeyFavoriteVoices, noEntries)
  return entries
}

const noEntries: readonly TtsProviderEntry[] = []
