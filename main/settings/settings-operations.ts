import type { ToastRecord } from '../../common/app/toast.ts'
import { isRecord, textOrNull } from '../../common/json-fields.ts'
import type { KeyCheckResult } from '../../common/settings/key-check-result.ts'
import { type SavedKeyKind, savedKeyHandle } from '../../common/settings/saved-keys.ts'
import { isTtsProvider, type TtsProvider } from '../../common/speech/voice-catalogue.ts'
import { longformHeroId } from '../../common/staff/member-kinds.ts'
import type { Redactor } from '../logging/redaction.ts'
import type { Call } from '../operations.ts'
import { isLegacyGeminiKeyForm, type KeyCheck } from './key-check.ts'
import type { SettingsStore, StoredLongformProfile } from './settings-store.ts'

export interface SettingsOperationParts {
  readonly settings: SettingsStore
  readonly keyCheck: Pick<KeyCheck, 'checkApiKey'>
  readonly redactor: Pick<Redactor, 'registerSecret'>
  readonly showToast: (toast: ToastRecord) => void
}

/** API keys and the longform desks' profiles. Keys come in as texts and go out as handles only. */
export function settingsOperations({ settings, keyCheck, redactor, showToast }: SettingsOperationParts) {
  const handleOf = (kind: SavedKeyKind) => {
    const handle = savedKeyHandle(kind, settings.readSavedKey(kind))
    // The page that asks is there to show it.
    const news = settings.takeNews()
    if (news) showToast({ kind: 'error', text: news, hold: true })
    return handle
  }
  const store = (kind: SavedKeyKind, key: unknown) =>
    settings.writeSavedKey(kind, (textOrNull(key) ?? '').trim() || null)

  return {
    getGeminiApiKey: (_call: Call) => handleOf('gemini'),
    setGeminiApiKey: (_call: Call, key: string | null): void => store('gemini', key),
    getLongformGeminiKey: (_call: Call) => handleOf('longform-gemini'),
    setLongformGeminiKey: (_call: Call, key: string | null): void => store('longform-gemini', key),
    isLongformGeminiKeyLegacy: (_call: Call) => isLegacyGeminiKeyForm(settings.readSavedKey('longform-gemini') ?? ''),
    getYoutubeDataApiKey: (_call: Call) => handleOf('youtube'),
    setYoutubeDataApiKey: (_call: Call, key: string | null): void => store('youtube', key),
    getAnthropicApiKey: (_call: Call) => handleOf('anthropic'),
    setAnthropicApiKey: (_call: Call, key: string | null): void => store('anthropic', key),
    getTtsApiKey: (_call: Call, provider: string) => handleOf(`tts-${requireTtsProvider(provider)}`),
    setTtsApiKey: (_call: Call, provider: string, key: string | null): void => {
      store(`tts-${requireTtsProvider(provider)}`, textOrNull(key)?.replace(invisibleCharacters, ''))
    },
    /** What can't be opened now is not gone: the screens say so instead of asking for the key again. */
    isSavedKeyLocked: (_call: Call, kind: string): boolean => settings.isSavedKeyLocked(kind),
    verifyApiKey: (_call: Call, kind: string, key: string): Promise<KeyCheckResult> => {
      const text = textOrNull(key) ?? ''
      redactor.registerSecret(text.trim())
      return keyCheck.checkApiKey(kind, text)
    },

    getLongformProfile: (_call: Call, profileId: string): StoredLongformProfile | null =>
      settings.readLongformProfile(longformHeroId(profileId)),
    setLongformProfile: (_call: Call, profile: StoredLongformProfile | null, profileId?: string): void => {
      settings.writeLongformProfile(isRecord(profile) ? profile : null, longformHeroId(profileId))
    },
  }
}

/** They come along when a key is copied from a web page, and no service takes a key that holds one. */
const invisibleCharacters = /[\u200b-\u200d\u2060\ufeff\u00a0]/g

function requireTtsProvider(provider: unknown): TtsProvider {
  if (!isTtsProvider(provider)) throw new Error(`unknown tts provider: ${provider}`)
  return provider
}
