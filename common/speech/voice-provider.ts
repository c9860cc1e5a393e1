import { type JsonRecord, textOrNull, trimmedText } from '../json-fields.ts'
import type { TtsProvider } from './voice-catalogue.ts'

/** Copied and built-in voices of the engine on this computer say so in their ids; every other bare id is of Fish Audio. */
export function providerFromVoiceId(voiceId: string): TtsProvider {
  return /^(?:clone|preset):/.test(voiceId) ? 'local' : 'fishaudio'
}

/** The speech service of a longform profile's voice. Profiles of earlier versions name only the voice. */
export function profileVoiceProvider({ voiceProvider, voiceId }: JsonRecord): string {
  return trimmedText(voiceProvider) || providerFromVoiceId(textOrNull(voiceId) ?? '')
}
