import type { TtsProviderEntry } from '../../../common/speech/voice-catalogue.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { useVoiceCatalog } from '../catalogue/voice-catalog.ts'
import { readVoiceKey } from './voice-keys.ts'

export interface ChosenVoice {
  readonly provider: string
  readonly voice: string
}

/** Which service and voice speak, out of all that there are, and whether they can. */
export interface TtsChoice extends ChosenVoice {
  readonly providers: readonly TtsProviderEntry[]
  /** The chosen service, once the list is there. */
  readonly entry: TtsProviderEntry | null
  /** A saved-key handle; empty when none is needed or known. */
  readonly apiKey: string
  readonly needsKey: boolean
  readonly ready: boolean
}

interface TtsChoiceOptions {
  /** Null until the user has chosen; the list says what to begin with. */
  readonly chosen: ChosenVoice | null
  readonly geminiKey: string
  /** Keys are looked up again once the settings were open. */
  readonly settingsOpen: boolean
  /** False while no voice is needed yet: then nothing is asked for. */
  readonly isWanted?: boolean
}

/** Follows the user's choice; a voice that the service doesn't have gives way to its usual one. */
export function useTtsChoice({ chosen, geminiKey, settingsOpen, isWanted = true }: TtsChoiceOptions): TtsChoice {
  const { providers, defaultProvider } = useVoiceCatalog([], undefined, isWanted)
  const keys = useProviderKeys(providers, settingsOpen)
  const provider = chosen?.provider ?? defaultProvider ?? 'google'
  const entry = providers.find(({ name }) => name === provider) ?? null
  const wanted = chosen?.voice ?? ''
  const voice = !entry || entry.voices.some(({ id }) => id === wanted) ? wanted : entry.default_voice
  const apiKey = provider === 'google' ? geminiKey.trim() : (keys.get(provider) ?? '')
  const needsKey = entry?.requires_api_key ?? true
  return { providers, entry, provider, voice, apiKey, needsKey, ready: !needsKey || apiKey !== '' }
}

const noKeys: ReadonlyMap<string, string> = new Map()

function useProviderKeys(providers: readonly TtsProviderEntry[], settingsOpen: boolean): ReadonlyMap<string, string> {
  const desktop = useDesktop()
  // The engine on this computer never takes one, and the page holds Google's already.
  const names = providers
    .filter(({ name, requires_api_key }) => requires_api_key && name !== 'local' && name !== 'google')
    .map(({ name }) => name)
  const load = async () => {
    const keys = names.map(async (name) => [name, await readVoiceKey(desktop, name).catch(() => '')] as const)
    return new Map(await Promise.all(keys))
  }
  return useLoaded(load, `${names.join()} ${settingsOpen}`) ?? noKeys
}
