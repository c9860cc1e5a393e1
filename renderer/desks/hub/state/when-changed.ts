import type { Store } from '../../../../common/store.ts'

/**
 * Runs at once and then whenever one of the parts of the store's record has changed. What a run gives is called before
 * the next one and at the end. Returns the function that ends it.
 */
export function whenChanged<Whole, Parts extends unknown[]>(
  store: Pick<Store<Whole>, 'get' | 'subscribe'>,
  partsOf: (whole: Whole) => [...Parts],
  run: (...parts: NoInfer<Parts>) => undefined | (() => void),
): () => void {
  let known: [...Parts] | null = null
  let endRun: undefined | (() => void)
  const look = () => {
    const parts = partsOf(store.get())
    if (known?.every((part, index) => Object.is(part, parts[index]))) return
    // A run may change the record itself.
    known = parts
    endRun?.()
    endRun = undefined
    const end = run(...parts)
    if (known === parts) endRun = end
    else end?.()
  }
  const leave = store.subscribe(look)
  look()
  return () => {
    leave()
    endRun?.()
  }
}
