import { localTimeStamp } from '../../../common/local-time-stamps.ts'
import type { Timers } from '../../../common/races.ts'
import type { MonitorStore } from './monitor-store.ts'

/** The file is written for every so many hits only. */
const hitsPerWrite = 50

/** Counts the questions to the platform's web pages of a local day, over restarts of the application too. */
export class HitCounter {
  readonly #store: Pick<MonitorStore, 'state' | 'touch' | 'persist'>
  readonly #timers: Pick<Timers, 'now'>

  constructor(store: Pick<MonitorStore, 'state' | 'touch' | 'persist'>, timers: Pick<Timers, 'now'>) {
    this.#store = store
    this.#timers = timers
  }

  get today(): number {
    const { youtubeDay, youtubeHits = 0 } = this.#store.state
    return youtubeDay === this.#day() ? youtubeHits : 0
  }

  count(): void {
    const youtubeHits = this.today + 1
    this.#store.touch({ youtubeDay: this.#day(), youtubeHits })
    if (youtubeHits % hitsPerWrite === 0) this.#store.persist()
  }

  #day(): number {
    return Number(localTimeStamp(new Date(this.#timers.now()), 'YYYYMMDD'))
  }
}
