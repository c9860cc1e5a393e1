import { isSpeechProvider } from '../../common/speech/voice-catalogue.ts'

/** The stored key of a kind such as "gemini" or "tts-typecast". */
export type ReadSavedKey = (kind: string) => string | null

/** The user's key for a speech service; empty where none is stored, and for the engines that need none. */
export function storedSpeechKey(readSavedKey: ReadSavedKey, provider: unknown): string {
  if (!isSpeechProvider(provider) || provider === 'local' || provider === 'google') return ''
  return readSavedKey(`tts-${provider}`) ?? ''
}
