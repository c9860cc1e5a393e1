import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type { DegradedCode, DegradedNote } from '../../../common/projects/degraded-note.ts'

const textLimit = 4_000

/** Reads stored values one by one; writes down each that had to be replaced. Missing values are no fault. */
export class DegradedNotes {
  readonly notes: DegradedNote[] = []

  add(field: string, note: DegradedCode, userData = false): void {
    this.notes.push({ field, userData, note })
  }

  textOrNull(value: unknown, field: string, limit = textLimit): string | null {
    if (value === undefined || value === null) return null
    if (typeof value === 'string' && value.length <= limit) return value
    this.add(field, 'bad_string')
    return null
  }

  text(value: unknown, field: string, limit = textLimit, fallback = ''): string {
    if (value === undefined) return fallback
    if (typeof value === 'string' && value.length <= limit) return value
    this.add(field, 'bad_string')
    return fallback
  }

  numberOrNull(value: unknown, field: string): number | null {
    if (value === undefined || value === null) return null
    if (isGoodNumber(value)) return value
    this.add(field, 'bad_number')
    return null
  }

  number(value: unknown, field: string, fallback = 0): number {
    if (value === undefined) return fallback
    if (isGoodNumber(value)) return value
    this.add(field, 'bad_number')
    return fallback
  }

  choice<Word extends string>(value: unknown, field: string, words: readonly Word[], fallback: Word): Word {
    const known = words.find((word) => word === value)
    if (known === undefined && value !== undefined) this.add(field, 'unknown_enum')
    return known ?? fallback
  }

  /** Nothing stands for a status: a missing one is noted too. */
  status<Word extends string>(value: unknown, field: string, words: readonly Word[]): Word | 'unknown' {
    const known = words.find((word) => word === value)
    if (known === undefined) this.add(field, 'unknown_status')
    return known ?? 'unknown'
  }

  texts(value: unknown, field: string): readonly string[] {
    return this.list(value, field, (item) => (typeof item === 'string' ? item : null))
  }

  /** The list's elements as read; what reads as null is noted and dropped. */
  list<T>(
    value: unknown,
    field: string,
    read: (item: unknown, field: string) => T | null,
    note: DegradedCode = 'bad_element',
  ): readonly T[] {
    if (value === undefined) return []
    if (!Array.isArray(value)) {
      this.add(field, 'bad_array')
      return []
    }
    return value.flatMap((item: unknown, at) => {
      const itemField = `${field}[${at}]`
      const good = read(item, itemField)
      if (good === null) this.add(itemField, note)
      return good ?? []
    })
  }

  /** The record; an empty one in place of anything else, which is noted when it is there. */
  record(value: unknown, field: string): JsonRecord {
    if (isRecord(value)) return value
    if (value !== undefined) this.add(field, 'bad_object')
    return {}
  }
}

function isGoodNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0
}
