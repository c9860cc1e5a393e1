import { useEffect } from 'react'
import { useSavedSpeechKeys } from '../../../api-keys/speech-keys.ts'
import { appEvents } from '../../../kit/app-events.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { type Desktop, useDesktop } from '../../../kit/service/desktop-context.ts'
import { useReloaded } from '../../../kit/service/use-reloaded.ts'
import { useStore } from '../../../kit/use-store.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import { chosenVoice } from '../../../longform/style/voice-choice.ts'
import { useNarratorVoices } from '../../../voice/catalogue/narrator-voices.ts'
import { say } from '../piece/chat-work.ts'

const noteMs = 1_800
const keeper = profileKeepers.kembo

/** What can't be read can't be used either. */
const hasClaudeKey = async (desktop: Desktop): Promise<boolean | null> =>
  Boolean(await desktop.getAnthropicApiKey().catch(() => null))

/** What the chat PD needs before she can begin: a key for the script, and a voice. */
export function useChatSetup() {
  const desktop = useDesktop()
  const kept = useStore(keeper.store)
  const { profile } = kept
  const [hasKey, setHasKey] = useReloaded(appEvents.ttsKeyChanged, hasClaudeKey, null)
  const [savedKeys, setSavedKey] = useSavedSpeechKeys()
  const voices = useNarratorVoices()
  const [note, notes] = useFlashText()
  useEffect(() => void keeper.load(desktop), [desktop])

  const voice = chosenVoice(profile, voices)
  return {
    kept,
    profile,
    saveProfile: (patch: Partial<typeof profile>) => keeper.save(desktop, patch),
    voices,
    voice,
    savedKeys,
    setSavedKey,
    saveClaudeKey: async (key: string) => {
      try {
        await desktop.setAnthropicApiKey(key)
      } catch (error) {
        say('키를 저장하지 못했어요 — 다시 한 번 눌러 주세요.')
        throw error
      }
      setHasKey(true)
      say('클로드 API 키를 저장했어요. 이제 링크를 보내 주시면 대본을 씁니다.')
    },
    note,
    flash: (text: string) => notes.flash(text, noteMs),
    hasKey,
    canSpeak: voice.isUsable,
  }
}

export type ChatSetup = ReturnType<typeof useChatSetup>
