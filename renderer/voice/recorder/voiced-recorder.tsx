import { useState } from 'react'
import type { TtsProviderEntry } from '../../../common/speech/voice-catalogue.ts'
import { parseVoiceKey } from '../catalogue/voice-key.ts'
import { favoriteSpeedOr } from '../favorites/favorite-speed.ts'
import { VoiceChip } from '../voice-chip.tsx'
import { VoicePickerDialog } from '../voice-picker-dialog.tsx'
import { RecorderStrip } from './recorder-strip.tsx'
import { type PrepareRecording, useRecorder } from './use-recorder.ts'

interface VoicedRecorderProps {
  /** Names the video that the lines are for. */
  readonly video: string
  /** Everything that the voice may be, and what can be chosen. */
  readonly known: readonly TtsProviderEntry[]
  readonly offered: readonly TtsProviderEntry[]
  readonly defaultProvider: string | null
  /** The chosen voice's key; empty for the one that tells the video. */
  readonly picked: string
  readonly onPick: (key: string) => void
  /** The video's own voice. */
  readonly own: string
  /** The video is known to have none. */
  readonly hasNoOwn?: boolean
  /** How fast a voice speaks that the user hasn't tuned. */
  readonly speed: number
  readonly title: string
  readonly ownLabel: string
  readonly prepare: PrepareRecording
}

/** The recorder with the voice that it speaks with. */
export function VoicedRecorder(props: VoicedRecorderProps) {
  const {
    video,
    known,
    offered,
    defaultProvider,
    picked,
    onPick,
    own,
    hasNoOwn = false,
    speed,
    title,
    ownLabel,
  } = props
  const [isPicking, setIsPicking] = useState(false)
  const recorder = useRecorder(video, props.prepare)
  const shown = parseVoiceKey(picked || own)
  return (
    <>
      <RecorderStrip
        {...recorder}
        speed={shown ? favoriteSpeedOr(shown.provider, shown.voice, speed) : speed}
        voice={
          <VoiceChip
            providers={known}
            value={picked || own}
            defaultProvider={defaultProvider}
            isUnset={hasNoOwn && !picked}
            speed={speed}
            onOpen={() => setIsPicking(true)}
          />
        }
      />
      {isPicking && (
        <VoicePickerDialog
          providers={offered}
          value={picked}
          speed={speed}
          title={title}
          defaultLabel={ownLabel}
          onPick={onPick}
          onClose={() => setIsPicking(false)}
        />
      )}
    </>
  )
}
