import { isTtsProvider, type TtsProvider } from '../../common/speech/voice-catalogue.ts'

/** The stored key of a kind such as "gemini" or "tts-typecast". */
export type ReadSavedKey = (kind: string) => string | null

/** Nobody pays for these with a key of their own. */
const keylessTtsProviders: ReadonlySet<TtsProvider> = new Set(['google', 'local'])

/** The user's key for a speech service; empty where none is stored, and for the engines that need none. */
export function exportTtsKey(readSavedKey: ReadSavedKey, provider: unknown): string {
  if (!isTtsProvider(provider) || keylessTtsProviders.has(provider)) return ''
  return readSavedKey(`tts-${provider}`) ?? ''
}
