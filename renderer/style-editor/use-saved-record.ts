import { useEffect, useState } from 'react'

/** Changes some fields and saves at once. A change that comes late touches only its own fields. */
export type Change<T> = (change: Partial<T> | ((record: T) => Partial<T>)) => void

interface SavedRecord<T> {
  readonly load: () => T
  readonly save: (record: T) => void
}

/** A record that lives in storage and is edited on one screen. How it is loaded and saved never changes. */
export function useSavedRecord<T extends object>(storage: SavedRecord<T>): readonly [T, Change<T>] {
  const [record, setRecord] = useState(storage.load)
  const [edits] = useState(() => new Edits(record, storage, setRecord))
  useEffect(() => edits.watch(), [edits])
  return [record, edits.change]
}

class Edits<T extends object> {
  readonly #storage: SavedRecord<T>
  readonly #show: (record: T) => void
  #record: T
  #watched = false

  constructor(record: T, storage: SavedRecord<T>, show: (record: T) => void) {
    this.#record = record
    this.#storage = storage
    this.#show = show
  }

  watch(): () => void {
    this.#watched = true
    return () => {
      this.#watched = false
    }
  }

  readonly change: Change<T> = (change) => {
    // Once the screen is gone, somebody else may have edited the record since.
    const before = this.#watched ? this.#record : this.#storage.load()
    this.#record = { ...before, ...(typeof change === 'function' ? change(before) : change) }
    this.#storage.save(this.#record)
    this.#show(this.#record)
  }
}
