import type { FigureSignals } from '../../../common/staff/standing-figure.ts'
import { createStore, type Store } from '../../../common/store.ts'
import { registerAccountReset } from '../../kit/account/account-resets.ts'

/** What a desk with a store of its own is doing, for those who look on from outside its screen. */
export interface LiveState {
  readonly phase: 'idle' | 'preparing' | 'collecting' | 'clips' | 'photos' | 'scenes' | 'exporting'
  readonly error: boolean
  /** When the last piece was finished, in milliseconds since the epoch. */
  readonly lastDoneAt: number | null
}

/** Empty again for the next account. */
export function createLiveState(name: string): Store<LiveState> {
  const live = createStore<LiveState>({ phase: 'idle', error: false, lastDoneAt: null })
  registerAccountReset(name, live.reset)
  return live
}

/** What the desk's standing figure is told of it. */
export function liveSignals({ phase, error, lastDoneAt }: LiveState): FigureSignals {
  return {
    error,
    matching: phase === 'collecting' || phase === 'photos' || phase === 'clips' || phase === 'scenes',
    exporting: phase === 'exporting',
    processing: phase === 'preparing',
    lastDoneAt,
  }
}
