import { readSavedKey } from '../../api-keys/legacy-key.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'

/** Where earlier versions kept keys, in plain text. Google's is the same as the Gemini key and no longer read. */
const legacyKeyEntries: Readonly<Record<string, string>> = {
  typecast: 'kestrelby.tts.typecastKey',
  fishaudio: 'kestrelby.tts.fishaudioKey',
}
const unreadLegacyEntry = 'kestrelby.tts.googleKey'

/** The handle of a service's saved key, or an empty text. */
export function readVoiceKey(
  desktop: Pick<Desktop, 'getTtsApiKey' | 'setTtsApiKey' | 'isSavedKeyLocked'>,
  provider: string,
): Promise<string> {
  window.localStorage.removeItem(unreadLegacyEntry)
  return readSavedKey(desktop, {
    legacyEntry: legacyKeyEntries[provider],
    savedKind: `tts-${provider}`,
    read: () => desktop.getTtsApiKey(provider),
    store: (key) => desktop.setTtsApiKey(provider, key),
  })
}
