/*
 * Builds voices and provider entries for tests with neutral values, so a test names only what
 * matters to it. The first voice becomes the default one, and extra is spread last and so wins
 * over derived fields.
 */
import type { TtsProviderEntry, Voice } from '../../common/speech/voice-catalogue.ts'

export const voice = (id: string, label = id, meta: Partial<NonNullable<Voice['meta']>> | null = null): Voice => ({
  id,
  label,
  meta: meta && { category: '', gender: null, models: [], emotions: [], rate: null, ...meta },
})

export const service = (
  name: string,
  cost: string | null,
  voices: readonly Voice[],
  extra: Partial<TtsProviderEntry> = {},
): TtsProviderEntry => ({
  name,
  label: name.toUpperCase(),
  requires_api_key: cost === 'byok',
  cost,
  default_voice: voices[0]?.id ?? '',
  voices,
  options: [],
  chunk_chars: null,
  remote_voices: false,
  account_check: false,
  ...extra,
})
