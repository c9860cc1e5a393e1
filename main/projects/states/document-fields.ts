import { isRecord, type JsonRecord, listOf, textsOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'

/** How single values of a screen's state are brought into order, on every save and every open. */

export type Scrub = (text: string) => string

export const cutText = (value: unknown, limit: number): string => cutTextOrNull(value, limit) ?? ''

export const cutTextOrNull = (value: unknown, limit: number): string | null =>
  typeof value === 'string' ? value.slice(0, limit) : null

export const cutTexts = (value: unknown, limit = 2_000): readonly string[] =>
  textsOf(value).map((text) => text.slice(0, limit))

/** A whole number of things; 0 for anything else. */
export const countOf = (value: unknown): number => Math.max(0, Math.trunc(numberOrNull(value) ?? 0))

/** The record when it looks as it must, else null. */
export const recordIf = (value: unknown, isSound: (record: JsonRecord) => boolean = () => true): JsonRecord | null =>
  isRecord(value) && isSound(value) ? value : null

export const recordsOf = (value: unknown, isSound: (record: JsonRecord) => boolean): readonly JsonRecord[] =>
  listOf(value).filter((item): item is JsonRecord => isRecord(item) && isSound(item))

/** The sound records of a list; null for anything that is no list. */
export const recordsOrNull = (
  value: unknown,
  isSound: (record: JsonRecord) => boolean,
): readonly JsonRecord[] | null => (Array.isArray(value) ? recordsOf(value, isSound) : null)

/** Error texts can hold paths and keys, and the log of a whole run. */
export function errorText(value: unknown, scrub: Scrub): string | null {
  return scrub(cutText(value, 20_000)).slice(0, 2_000) || null
}

export const hasSegments = (record: JsonRecord): boolean => Array.isArray(record.segments)
/** The saved draft of a script, in the only version there is. */
export const isDraft = (record: JsonRecord): boolean => record.v === 1
