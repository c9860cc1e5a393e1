import type { TtsProviderEntry } from '../../../common/speech/voice-catalogue.ts'
import { voiceLabelSeparator } from './voice-label.ts'
import type { VoiceRow } from './voice-rows.ts'

/** The id as the rows have it; earlier versions stored ids without the label that some now carry. */
export function matchVoiceId(rows: readonly VoiceRow[], stored: string): string | null {
  if (!stored) return null
  if (rows.some(({ id }) => id === stored)) return stored
  const [only, another] = rows.filter(({ id }) => id.startsWith(stored + voiceLabelSeparator))
  return only && !another ? only.id : null
}

export function findVoiceRow(
  rows: readonly VoiceRow[],
  provider: string | null,
  stored: string | null,
): VoiceRow | null {
  if (!provider || !stored) return null
  const own = rows.filter((row) => row.provider === provider)
  const id = matchVoiceId(own, stored)
  return own.find((row) => row.id === id) ?? null
}

export function defaultVoiceRow(
  rows: readonly VoiceRow[],
  entries: readonly TtsProviderEntry[],
  defaultProvider: string | null,
): VoiceRow | null {
  const entry = entries.find(({ name }) => name === defaultProvider) ?? entries[0]
  return entry ? findVoiceRow(rows, entry.name, entry.default_voice) : null
}
