import type { LongformProfile } from '../../../common/longform/longform-profile.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'
import { findVoiceRow } from '../../voice/catalogue/find-voice.ts'
import type { NarratorVoices } from '../../voice/catalogue/narrator-voices.ts'
import { type VoiceRow, voiceProviderLabel } from '../../voice/catalogue/voice-rows.ts'

export interface ChosenVoice {
  readonly provider: string
  readonly row: VoiceRow | null
  /** Title and service; null without a known voice. */
  readonly label: string | null
  /** A voice is chosen, and as far as anybody knows it exists. */
  readonly isKnown: boolean
  /** It may also be chosen now. */
  readonly isUsable: boolean
}

export function chosenVoice(
  profile: LongformProfile,
  { rows, visibleRows, loaded, failure }: NarratorVoices,
): ChosenVoice {
  const provider = profileVoiceProvider(profile)
  const { voiceId } = profile
  // A list that didn't come says nothing against the voice.
  const isListed = loaded && failure === null
  const row = loaded ? findVoiceRow(rows, provider, voiceId) : null
  const service = provider === 'local' ? '자체 무료 엔진' : row ? voiceProviderLabel(row) : '피시오디오'
  return {
    provider,
    row,
    label: row && `${row.parsed.title} · ${service}`,
    isKnown: voiceId !== '' && (!isListed || row !== null),
    isUsable: voiceId !== '' && (!isListed || (row !== null && visibleRows.includes(row))),
  }
}

/** What a profile keeps of a picked voice. */
export const voiceSettingOf = ({ id, provider }: VoiceRow) => ({ voiceId: id, voiceProvider: provider })
