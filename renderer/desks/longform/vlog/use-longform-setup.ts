import { useEffect, useState } from 'react'
import { endAll } from '../../../../common/end-all.ts'
import type { LongformProfile } from '../../../../common/longform/longform-profile.ts'
import { type SpeechKeyId, useSavedSpeechKeys } from '../../../api-keys/speech-keys.ts'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import { chosenVoice } from '../../../longform/style/voice-choice.ts'
import { matchVoiceId } from '../../../voice/catalogue/find-voice.ts'
import { useNarratorVoices } from '../../../voice/catalogue/narrator-voices.ts'

interface GeminiKey {
  readonly isStored: boolean
  /** Of a form that Google stops taking. */
  readonly isLegacy: boolean
}

const noteMs = 1_800

/** What the vlog desk needs before it can begin: a key for the script, a voice that can speak, and a channel. */
export function useLongformSetup() {
  const desktop = useDesktop()
  const keeper = profileKeepers.marlo
  const kept = useStore(keeper.store)
  const { profile, saved, loaded } = kept
  const [gemini, setGemini] = useState<GeminiKey | null>(null)
  const [savedKeys, setSavedKey] = useSavedSpeechKeys()
  const voices = useNarratorVoices()
  const [note, notes] = useFlashText()

  useEffect(() => {
    let wanted = true
    const load = async () => {
      void keeper.load(desktop)
      const [handle, isLegacy] = await Promise.all([
        desktop.getLongformGeminiKey().catch(() => null),
        desktop.isLongformGeminiKeyLegacy().catch(() => false),
      ])
      if (wanted) setGemini({ isStored: Boolean(handle), isLegacy: Boolean(handle) && isLegacy })
    }
    void load()
    const ends = [appEvents.ttsKeyChanged, appEvents.longformProfileChanged].map((event) =>
      onAppEvent(event, () => void load()),
    )
    return () => {
      wanted = false
      endAll(ends)
    }
  }, [desktop])

  const say = (text: string) => notes.flash(text, noteMs)
  const saveProfile = async (patch: Partial<LongformProfile>) => {
    await keeper.save(desktop, patch)
    say('저장됐어요')
  }
  const voice = chosenVoice(profile, voices)
  const { provider } = voice
  const { rows } = voices
  const { voiceId } = profile
  // Earlier versions stored voices under shorter names. Without a stored profile there is nothing to bring up to date.
  const upgraded =
    saved && voices.loaded
      ? matchVoiceId(
          rows.filter((row) => row.provider === provider),
          voiceId,
        )
      : null
  useEffect(() => {
    if (upgraded !== null && upgraded !== voiceId) void keeper.save(desktop, { voiceId: upgraded }).catch(() => {})
  }, [upgraded, voiceId, desktop])

  const hasVoiceKey = provider === 'local' || savedKeys[speechKeyOf(provider)] === true
  const hasScriptKey = gemini?.isStored === true && !gemini.isLegacy
  const canAssemble = hasVoiceKey && voice.isKnown && saved
  return {
    kept,
    profile,
    isSaved: saved,
    isLoaded: loaded && gemini !== null,
    gemini,
    setGemini,
    savedKeys,
    setSavedKey,
    voices,
    voice,
    hasVoiceKey,
    hasScriptKey,
    saveProfile,
    note,
    say,
    canAssemble,
    canWrite: canAssemble && hasScriptKey,
    editor: profile.editor === 'premiere' ? ('premiere' as const) : ('capcut' as const),
  }
}

export type LongformSetup = ReturnType<typeof useLongformSetup>

const speechKeyIds: readonly SpeechKeyId[] = ['fishaudio', 'elevenlabs', 'typecast', 'minimax']
const speechKeyOf = (provider: string): SpeechKeyId => speechKeyIds.find((id) => id === provider) ?? 'fishaudio'
