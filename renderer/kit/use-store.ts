import { useSyncExternalStore } from 'react'
import type { Store } from '../../common/store.ts'

type Readable<T> = Pick<Store<T>, 'get' | 'subscribe'>

/**
 * The store's value, drawn anew on each change. With a selector the component follows only that part; it has to pick
 * something the value holds, for a record made on the fly would count as a change every time.
 */
export function useStore<T>(store: Readable<T>): T
export function useStore<T, Part>(store: Readable<T>, select: (value: T) => Part): Part
export function useStore<T>(store: Readable<T>, select?: (value: T) => unknown): unknown {
  return useSyncExternalStore(store.subscribe, () => (select ? select(store.get()) : store.get()))
}
