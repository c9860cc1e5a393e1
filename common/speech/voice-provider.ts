import { textOrNull, trimmedText } from '../json-fields.ts'
import type { TtsProvider } from './voice-catalogue.ts'

/** Copied and built-in voices of the engine on this computer say so in their ids; every other bare id is of Fish Audio. */
export function providerFromVoiceId(voiceId: string): TtsProvider {
  return /^(?:clone|preset):/.test(voiceId) ? 'local' : 'fishaudio'
}

interface NamedVoice {
  readonly voiceProvider?: unknown
  readonly voiceId?: unknown
}

/** The speech service of a longform profile's voice. Profiles of earlier versions name only the voice. */
export function profileVoiceProvider({ voiceProvider, voiceId }: NamedVoice): string {
  return trimmedText(voiceProvider) || providerFromVoiceId(textOrNull(voiceId) ?? '')
}
