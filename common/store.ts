/** State that outlives a screen: a value that is replaced, never changed in place, and told to whoever follows it. */
export interface Store<T> {
  get(): T
  set(value: T): void
  update(change: (value: T) => T): void
  /** Called after each change; returns the function that ends the subscription. */
  subscribe(listener: () => void): () => void
  /** Back to the initial value. */
  reset(): void
}

export function createStore<T>(initial: T): Store<T> {
  let current = initial
  const listeners = new Set<() => void>()
  const set = (value: T) => {
    if (Object.is(value, current)) return
    current = value
    for (const listener of [...listeners]) listener()
  }
  return {
    get: () => current,
    set,
    update: (change) => set(change(current)),
    subscribe: (listener) => {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    reset: () => set(initial),
  }
}

/** Replaces some fields of a record. */
export function patchStore<T extends object>(store: Pick<Store<T>, 'update'>, changes: NoInfer<Partial<T>>): void {
  store.update((current) => ({ ...current, ...changes }))
}

/** Resolves once the value is as it is waited for. */
export function when<T>(
  { get, subscribe }: Pick<Store<T>, 'get' | 'subscribe'>,
  isSo: (value: T) => boolean,
): Promise<T> {
  return new Promise((resolve) => {
    const look = () => {
      const value = get()
      if (!isSo(value)) return
      leave()
      resolve(value)
    }
    const leave = subscribe(look)
    look()
  })
}
