import type { NarrationRequest } from '../../../common/speech/narration.ts'
import { type CompanyVoiceCatalog, type StyleVoice, styleVoiceRow } from '../catalogue/company-voices.ts'
import { parseVoiceKey } from '../catalogue/voice-key.ts'
import { voiceCostClass } from '../catalogue/voice-rows.ts'

export interface RecordingVoice extends Pick<NarrationRequest, 'provider' | 'billing'> {
  /** Empty when only the service is known. */
  readonly voice: string
  /** The user's own key has to go along. */
  readonly needsKey: boolean
}

/**
 * Who speaks a few more lines of a short, and who pays for them. The company pays for the voice that tells the video;
 * every other one goes on the user's own key.
 */
export function recordingVoice(catalog: CompanyVoiceCatalog, style: StyleVoice, picked: string): RecordingVoice {
  const row = styleVoiceRow(catalog, style)
  const own = {
    provider: row?.provider ?? style.ttsProvider ?? 'google',
    voice: row?.id ?? style.ttsVoice ?? '',
  }
  const { provider, voice } = parseVoiceKey(picked) ?? own
  const isOwn = provider === own.provider && voice === own.voice
  const isCompanyService = catalog.providers.some(({ name }) => name === provider)
  if (isOwn && isCompanyService && row?.cost !== 'byok') return { provider, voice, billing: 'company', needsKey: false }
  // A service may stand there twice, once for each way to pay.
  const entries = catalog.allProviders.filter(({ name }) => name === provider)
  const entry = entries.find((one) => voiceCostClass(one) === 'byok') ?? entries[0]
  return { provider, voice, billing: 'byok', needsKey: entry?.requires_api_key ?? true }
}
