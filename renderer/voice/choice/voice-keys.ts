import type { Desktop } from '../../kit/desktop-context.ts'
import { preferences } from '../../kit/preferences.ts'

/** Where earlier versions kept keys, in plain text. Google's is the same as the Gemini key and no longer read. */
const legacyKeyEntries: Readonly<Record<string, string>> = {
  typecast: 'kestrelby.tts.typecastKey',
  fishaudio: 'kestrelby.tts.fishaudioKey',
}
const unreadLegacyEntry = 'kestrelby.tts.googleKey'

/** The handle of a service's saved key, or an empty text. A key that lies about in plain text moves to the service. */
export async function readVoiceKey(
  desktop: Pick<Desktop, 'getTtsApiKey' | 'setTtsApiKey' | 'isSavedKeyLocked'>,
  provider: string,
): Promise<string> {
  preferences.remove(unreadLegacyEntry)
  const entry = legacyKeyEntries[provider]
  const legacy = entry ? preferences.read(entry) : null
  let key = await desktop.getTtsApiKey(provider)
  // A newer one is stored, only not to be opened now.
  if (!key && legacy && (await desktop.isSavedKeyLocked(`tts-${provider}`))) return ''
  if (!key && legacy) {
    await desktop.setTtsApiKey(provider, legacy)
    key = (await desktop.getTtsApiKey(provider)) ?? legacy
  }
  if (entry && legacy !== null) preferences.remove(entry)
  return key ?? ''
}
