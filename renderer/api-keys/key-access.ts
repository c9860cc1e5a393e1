import { appEvents, fireAppEvent } from '../kit/app-events.ts'
import type { Desktop } from '../kit/service/desktop-context.ts'
import { cleanInvokeError, isForTheUser } from '../kit/texts/error-text.ts'
import type { TtsKeyProvider } from './speech-key-providers.ts'

export type SpeechKeyId = TtsKeyProvider['id']

/** A service that works with a key of the user's own. */
export type ApiKeyId = 'youtube' | 'gemini' | 'anthropic' | SpeechKeyId

type KeyDesktop = Pick<
  Desktop,
  | 'getLongformGeminiKey'
  | 'setLongformGeminiKey'
  | 'getYoutubeDataApiKey'
  | 'setYoutubeDataApiKey'
  | 'getAnthropicApiKey'
  | 'setAnthropicApiKey'
  | 'getTtsApiKey'
  | 'setTtsApiKey'
>

/** What stands for the stored key, never the key itself; empty when none is stored. */
export async function readApiKey(desktop: KeyDesktop, id: ApiKeyId): Promise<string> {
  switch (id) {
    case 'gemini':
      return (await desktop.getLongformGeminiKey()) ?? ''
    case 'youtube':
      return (await desktop.getYoutubeDataApiKey()) ?? ''
    case 'anthropic':
      return (await desktop.getAnthropicApiKey()) ?? ''
    default:
      return (await desktop.getTtsApiKey(id)) ?? ''
  }
}

/** Stores the key, or clears it; a speech key has every screen that shows keys look again. */
export async function saveApiKey(desktop: KeyDesktop, id: ApiKeyId, key: string | null): Promise<void> {
  const stored = key || null
  switch (id) {
    case 'gemini':
      return desktop.setLongformGeminiKey(stored)
    case 'youtube':
      return desktop.setYoutubeDataApiKey(stored)
    case 'anthropic':
      return desktop.setAnthropicApiKey(stored)
    default:
      await desktop.setTtsApiKey(id, stored)
      fireAppEvent(appEvents.ttsKeyChanged)
  }
}

/** Why a key could not be stored. A Korean sentence of the service process says it best. */
export function keySaveProblem(failure: unknown): string {
  const reason = cleanInvokeError(failure)
  if (reason.endsWith('(ENOSPC)')) return '디스크 공간이 부족해서 저장하지 못했어요. 공간을 비운 뒤 다시 시도해 주세요.'
  const isSentence = isForTheUser(reason) && !fileFailure.test(reason)
  return isSentence ? reason : '저장에 실패했어요. 다시 시도해 주세요.'
}

/** Names a file and a code, for those who read logs. */
const fileFailure = /저장 실패\(\w+\)$/
