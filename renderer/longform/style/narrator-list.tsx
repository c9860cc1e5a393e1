import type { LongformProfile } from '../../../common/longform/longform-profile.ts'
import { longformNarrationSpeed, type NarratorVoices } from '../../voice/catalogue/narrator-voices.ts'
import { voiceKey } from '../../voice/catalogue/voice-key.ts'
import { VoiceList } from '../../voice/list/voice-list.tsx'
import { useVoicePreview } from '../../voice/preview/use-voice-preview.ts'
import { chosenVoice, voiceSettingOf } from './voice-choice.ts'

interface NarratorListProps {
  readonly profile: LongformProfile
  readonly voices: NarratorVoices
  readonly onPick: (patch: Partial<LongformProfile>) => void
}

/** The voices of long videos, with a press of one to choose it. */
export function NarratorList({ profile, voices, onPick }: NarratorListProps) {
  const preview = useVoicePreview()
  const { row } = chosenVoice(profile, voices)
  return (
    <VoiceList
      rows={voices.visibleRows}
      selected={row && voiceKey(row.provider, row.id)}
      onSelect={(picked) => onPick(voiceSettingOf(picked))}
      preview={preview}
      speed={longformNarrationSpeed}
      maxHeight={440}
    />
  )
}
