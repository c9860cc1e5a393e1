import { useMemo } from 'react'
import type { CompanyVoiceCatalog } from '../../voice/catalogue/company-voices.ts'
import { voiceKey } from '../../voice/catalogue/voice-key.ts'
import { flattenVoiceCatalog } from '../../voice/catalogue/voice-rows.ts'
import { VoiceList } from '../../voice/list/voice-list.tsx'
import { useVoicePreview } from '../../voice/preview/use-voice-preview.ts'
import type { StyleDesk } from '../style-desk.ts'

interface VoiceSectionProps {
  readonly desk: StyleDesk
  readonly voices: CompanyVoiceCatalog
}

export function VoiceSection({ desk: { style, change }, voices }: VoiceSectionProps) {
  const preview = useVoicePreview()
  const rows = useMemo(() => flattenVoiceCatalog(voices.allProviders), [voices])
  const { ttsProvider, ttsVoice } = style
  return (
    <VoiceList
      rows={rows}
      selected={ttsProvider && ttsVoice ? voiceKey(ttsProvider, ttsVoice) : null}
      onSelect={({ provider, id }) => change({ ttsProvider: provider, ttsVoice: id })}
      preview={preview}
      fill={true}
    />
  )
}
