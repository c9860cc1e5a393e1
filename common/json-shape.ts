import { listOf, recordOf } from './json-fields.ts'

/**
 * Readers for answers of other programs. A screen can rely on every field that a type names, whatever really came: what
 * is missing or of another kind reads as empty. Fields that the type does not name stay as they are.
 */
export type Reader<T> = (value: unknown) => T

export const text: Reader<string> = (value) => (typeof value === 'string' ? value : '')
/**
 * What people read, type and search for, such as titles and names: some systems send Korean letters in pieces. Never for
 * paths, which stay as the disk has them.
 */
export const words: Reader<string> = (value) => text(value).normalize('NFC')
export const number: Reader<number> = (value) => numberOrNull(value) ?? 0
export const flag: Reader<boolean> = (value) => value === true
export const numberOrNull: Reader<number | null> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

/** A whole number that is no smaller than the least one. */
export function wholeNumberOrNull(value: unknown, least = 0): number | null {
  const found = numberOrNull(value)
  return found !== null && Number.isInteger(found) && found >= least ? found : null
}

/** The first word stands for anything unknown. */
export function oneOf<const Word extends string>(...words: readonly [Word, ...Word[]]): Reader<Word> {
  return (value) => words.find((word) => word === value) ?? words[0]
}

export function list<T>(read: Reader<T>): Reader<readonly T[]> {
  return (value) => listOf(value).map(read)
}

export function orNull<T>(read: Reader<T>): Reader<T | null> {
  return (value) => (value === null || value === undefined ? null : read(value))
}

/** Two numbers: a stretch of time, from and to. */
export const range: Reader<readonly [number, number]> = (value) => {
  const [from, to] = listOf(value)
  return [number(from), number(to)]
}

/** A record with a reader for each field of its type. */
export function shape<T extends object>(fields: { readonly [Name in keyof T]-?: Reader<T[Name]> }): Reader<T> {
  const readers: readonly [string, Reader<unknown>][] = Object.entries(fields)
  return (value) => {
    const record = recordOf(value)
    const read = Object.fromEntries(readers.map(([name, reader]) => [name, reader(record[name])]))
    // The readers give exactly what the type asks for, field by field; the compiler has checked them above.
    return { ...record, ...read } as T
  }
}
