import { type TtsProvider, ttsProviders } from '../speech/voice-catalogue.ts'

/**
 * The page never holds a stored API key. It holds a handle, a short text that names which key is stored, shows that one
 * masked, and hands it back wherever the key itself belongs; the service process then puts the key in its place.
 */
export type SavedKeyKind = 'gemini' | 'longform-gemini' | 'youtube' | 'anthropic' | `tts-${TtsProvider}`

const savedKeyPrefix = 'tlw-saved-key:'

const savedKeyKinds: readonly SavedKeyKind[] = [
  'gemini',
  'longform-gemini',
  'youtube',
  'anthropic',
  ...ttsProviders.map((provider) => `tts-${provider}` as const),
]

export function savedKeyHandle(kind: SavedKeyKind, storedKey: string | null): string | null {
  return storedKey ? savedKeyPrefix + kind : null
}

export function isSavedKeyKind(value: unknown): value is SavedKeyKind {
  return savedKeyKinds.some((kind) => kind === value)
}

/** Which stored key a handle means; null for every other text, such as a key that was just typed. */
export function savedKeyKindOf(value: unknown): SavedKeyKind | null {
  if (typeof value !== 'string' || !value.startsWith(savedKeyPrefix)) return null
  const kind = value.slice(savedKeyPrefix.length)
  return isSavedKeyKind(kind) ? kind : null
}

export function isSavedKeyHandle(value: unknown): boolean {
  return savedKeyKindOf(value) !== null
}
