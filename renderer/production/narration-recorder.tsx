import { useEffect, useState } from 'react'
import { preferences } from '../kit/saving/preferences.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { loadStyleProfile, onStyleSaved } from '../style-editor/style-profile.ts'
import { styleVoiceRow, useCompanyVoiceCatalog } from '../voice/catalogue/company-voices.ts'
import { voiceKey } from '../voice/catalogue/voice-key.ts'
import { voiceProviderLabel } from '../voice/catalogue/voice-rows.ts'
import { favoriteSpeedOr } from '../voice/favorites/favorite-speed.ts'
import { recordingVoice } from '../voice/recorder/recording-voice.ts'
import type { PrepareRecording } from '../voice/recorder/use-recorder.ts'
import { VoicedRecorder } from '../voice/recorder/voiced-recorder.tsx'

interface NarrationRecorderProps {
  readonly member: string
  /** The production that the lines are for. */
  readonly jobId?: string | null
}

const narrationVoiceKey = (member: string) => `kestrelby:narration-studio-voice:${member}`
const narrationDefaultSpeed = 1.1

/** A few more lines for a finished short, in the voice that tells it or another one. */
export function NarrationRecorder({ member, jobId }: NarrationRecorderProps) {
  const desktop = useDesktop()
  const catalog = useCompanyVoiceCatalog()
  const [picked, setPicked] = useState(() => preferences.read(narrationVoiceKey(member)) ?? '')
  const [style, setStyle] = useState(() => loadStyleProfile(member))
  useEffect(() => onStyleSaved(() => setStyle(loadStyleProfile(member))), [member])
  const row = styleVoiceRow(catalog, style)
  const { ttsProvider, ttsVoice } = style
  const own = row ? voiceKey(row.provider, row.id) : ttsProvider && ttsVoice ? voiceKey(ttsProvider, ttsVoice) : ''

  const prepare: PrepareRecording = async (lines) => {
    const { provider, voice: id, billing, needsKey } = recordingVoice(catalog, style, picked)
    const key = needsKey ? await desktop.getTtsApiKey(provider).catch(() => null) : null
    const request = {
      lines,
      provider,
      ...(id && { voice: id }),
      ...(key && { api_key: key }),
      speed: favoriteSpeedOr(provider, id, narrationDefaultSpeed),
      billing,
      agent_id: member,
      ...(jobId && { job_id: jobId }),
    }
    return { for: 'short', request }
  }
  const voiceName = row && (row.parsed.title || voiceProviderLabel(row))
  return (
    <VoicedRecorder
      video={[member, jobId].join(' ')}
      known={catalog.resolveProviders}
      offered={catalog.allProviders}
      defaultProvider={catalog.defaultProvider}
      picked={picked}
      onPick={(key) => {
        setPicked(key)
        preferences.write(narrationVoiceKey(member), key)
      }}
      own={own}
      speed={narrationDefaultSpeed}
      title="녹음에 쓸 목소리"
      ownLabel={`영상과 같은 목소리${voiceName ? ` — ${voiceName}` : ''}`}
      prepare={prepare}
    />
  )
}
