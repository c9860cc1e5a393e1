/** Reading values that came from outside (files, the network, another process) field by field. */

export type JsonRecord = Readonly<Record<string, unknown>>

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The record itself, or an empty one in place of anything else. */
export const recordOf = (value: unknown): JsonRecord => (isRecord(value) ? value : {})

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : [])

export const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** The trimmed text; empty for anything that is no text. */
export const trimmedText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

export const textsOf = (value: unknown): readonly string[] =>
  listOf(value).filter((entry): entry is string => typeof entry === 'string')

/** The JSON value of the text, or undefined when the text is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
