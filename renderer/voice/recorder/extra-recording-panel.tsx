/*
 * Lets the user record extra lines for a finished long video, by default in the voice its style
 * names. The panel loads that voice for display, remembers another one picked for this video, and
 * hands both to VoicedRecorder. When a recording is due, the prepare function settles voice,
 * provider, billing and speed and returns the request. A picked voice goes before the style's own.
 */
import { textOrNull } from '../../../common/json-fields.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'
import { longformHeroId } from '../../../common/staff/member-kinds.ts'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { findVoiceRow } from '../catalogue/find-voice.ts'
import { longformNarrationSpeed, useNarratorVoices } from '../catalogue/narrator-voices.ts'
import { parseVoiceKey, voiceKey } from '../catalogue/voice-key.ts'
import { favoriteSpeedOr } from '../favorites/favorite-speed.ts'
import type { PrepareRecording } from './use-recorder.ts'
import { VoicedRecorder } from './voiced-recorder.tsx'

interface ExtraRecordingPanelProps {
  readonly jobId: string
  /** The finished video's folder. */
  readonly dir: string | null
  /** The chat PD, where it is her video. */
  readonly agentId?: string
}

/** A few more lines for a long video, in the voice that tells it. */
export function ExtraRecordingPanel({ jobId, dir, agentId }: ExtraRecordingPanelProps) {
  const desktop = useDesktop()
  const hero = longformHeroId(agentId)
  const { rows, providers } = useNarratorVoices()
  // Names the remembered pick, so a voice picked for one video doesn't carry over to another. A
  // null dir joins as an empty string.
  const video = [jobId, dir].join(' ')
  // Another tab, or a reload, must not put the next lines into another voice.
  const { text: picked, type: setPicked } = useUnfinishedText('recorder voice', video)
  const readVoice = async () => {
    const profile = (await desktop.getLongformProfile(hero)) ?? {}
    // A missing or blank voice becomes an empty string, which means that none is chosen.
    return { voice: textOrNull(profile.voiceId)?.trim() ?? '', provider: profileVoiceProvider(profile) }
  }
  // For display only; prepare reads the profile again.
  const own = useLoaded(readVoice, hero)
  const rowOf = (provider: string, voice: string) =>
    findVoiceRow(rows, provider, voice) ?? rows.find(({ id }) => id === voice) ?? null

  const prepare: PrepareRecording = async (lines) => {
    const chosen = parseVoiceKey(picked)
    // The style may have changed since this panel was opened.
    const { voice, provider: service } = chosen ?? (await readVoice())
    if (!voice) throw new Error('스타일에서 목소리를 먼저 골라주세요.')
    // A picked voice must match by provider and id. The style's voice may also be found by id
    // alone, when its provider doesn't match a row.
    const row = chosen ? findVoiceRow(rows, service, voice) : rowOf(service, voice)
    // The row's provider wins, as it may differ from the profile's; without a row the stored one
    // is used, and billing falls to byok.
    const provider = row?.provider ?? service
    const request = {
      lines,
      provider,
      voice,
      billing: row?.cost === 'company' ? ('company' as const) : ('byok' as const),
      speed: favoriteSpeedOr(provider, voice, longformNarrationSpeed),
      fuse: true,
      job_id: jobId,
      ledger: hero,
      ...(agentId && { agent_id: agentId }),
    }
    return { for: 'long', request }
  }
  const ownRow = own?.voice ? rowOf(own.provider, own.voice) : null
  // Empty both while the profile loads and when it names no voice; hasNoOwn tells the two apart,
  // being true only after loading.
  const ownKey = own?.voice ? voiceKey(ownRow?.provider ?? own.provider, ownRow?.id ?? own.voice) : ''
  return (
    <VoicedRecorder
      video={video}
      known={providers}
      offered={providers}
      defaultProvider={null}
      picked={picked}
      onPick={setPicked}
      own={ownKey}
      hasNoOwn={own?.voice === ''}
      speed={longformNarrationSpeed}
      title="추가 녹음에 쓸 목소리"
      ownLabel="영상과 같은 목소리 — 이 영상의 성우"
      prepare={prepare}
    />
  )
}
