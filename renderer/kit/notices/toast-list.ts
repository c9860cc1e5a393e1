import type { ToastRecord } from '../../../common/app/toast.ts'
import type { Timer, Timers } from '../../../common/races.ts'
import { createStore, type Store } from '../../../common/store.ts'

const toastLifeMs = 5_000
const toastLongLifeMs = 9_000

export interface ShownToast extends ToastRecord {
  readonly id: number
}

/** The notices on screen, the newest last. Each leaves when its own time is over. */
export class ToastList {
  readonly shown: Store<readonly ShownToast[]> = createStore<readonly ShownToast[]>([])
  readonly #timers: Timers
  readonly #running = new Map<number, Timer>()
  #lastId = 0

  constructor(timers: Timers) {
    this.#timers = timers
  }

  /** What stands there already is said once, and stays for as long as the newest of its kind. */
  add(record: ToastRecord): void {
    const same = this.shown.get().find(({ kind, text }) => kind === record.kind && text === record.text)
    if (same) this.remove(same.id)
    this.#lastId += 1
    const id = this.#lastId
    this.shown.update((toasts) => [...toasts, { ...record, id }])
    const life = record.action || record.hold ? toastLongLifeMs : toastLifeMs
    this.#running.set(
      id,
      this.#timers.after(life, () => this.remove(id)),
    )
  }

  remove(id: number): void {
    this.#running.get(id)?.cancel()
    this.#running.delete(id)
    this.shown.update((toasts) => toasts.filter((toast) => toast.id !== id))
  }

  clear(): void {
    this.stop()
    this.shown.set([])
  }

  stop(): void {
    for (const timer of this.#running.values()) timer.cancel()
    this.#running.clear()
  }
}
