interface Known<Parts, T> {
  readonly parts: Parts
  readonly value: T
}

/**
 * A value worked out of parts of a record, anew only when one of the parts has changed. The last two are kept, because a
 * page may draw the newest record and the one before it by turns. A value that says the same as the last one can be
 * kept in its place, so that whoever compares by identity sees no change.
 */
export function derived<Whole, const Parts extends readonly unknown[], T>(
  partsOf: (whole: Whole) => Parts,
  work: (...parts: Parts) => NoInfer<T>,
  keep: (value: T, before: T) => NoInfer<T> = (value) => value,
): (whole: Whole) => T {
  let newest: Known<Parts, T> | null = null
  let older: Known<Parts, T> | null = null
  return (whole) => {
    const parts = partsOf(whole)
    const isOf = (known: Known<Parts, T>) => parts.every((part, index) => Object.is(part, known.parts[index]))
    if (newest && isOf(newest)) return newest.value
    if (older && isOf(older)) return older.value
    const value = work(...parts)
    older = newest
    newest = { parts, value: older ? keep(value, older.value) : value }
    return newest.value
  }
}

/** The earlier list when it holds the very same entries. */
export function keepSameList<Item>(list: readonly Item[], before: readonly Item[]): readonly Item[] {
  return list.length === before.length && list.every((item, index) => Object.is(item, before[index])) ? before : list
}
