import type { SpeechProvider } from './voice-catalogue.ts'

/** Copied and built-in voices of the engine on this computer say so in their ids; every other bare id is of Fish Audio. */
export function providerFromVoiceId(voiceId: string): SpeechProvider {
  return /^(?:clone|preset):/.test(voiceId) ? 'local' : 'fishaudio'
}
