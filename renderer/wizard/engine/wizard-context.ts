import { Generation, type Timers } from '../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import type { Confirm } from '../../kit/confirm.tsx'
import type { Desktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError, mentionsCancel } from '../../kit/error-text.ts'
import { RunnerRuns } from '../../production/progress/runner-runs.ts'
import type { CutsRecord } from './cuts-record.ts'
import type { RemakeRecord } from './remake-record.ts'
import { newWizard, type ProduceState, type WizardRecord } from './wizard-record.ts'

/** What every action of one wizard works with. It lasts as long as the wizard is on screen. */
export interface WizardContext {
  readonly store: Store<WizardRecord>
  readonly bridge: Desktop
  readonly confirm: Confirm
  readonly timers: Timers
  /** The address that is signed in; empty for nobody. */
  readonly owner: () => string
  /** What the runner does for this wizard. */
  readonly runs: RunnerRuns
  /** Which work owns the screen. */
  readonly works: Generation
  /** The history entry that the work on screen is kept in. */
  readonly kept: { cuts: CutsRecord | null; remake: RemakeRecord | null }
}

export type WizardParts = Pick<WizardContext, 'bridge' | 'confirm' | 'timers' | 'owner'>

export function newWizardContext(parts: WizardParts): WizardContext {
  return {
    ...parts,
    store: createStore<WizardRecord>(newWizard),
    runs: new RunnerRuns(parts.bridge, parts.timers),
    works: new Generation(),
    kept: { cuts: null, remake: null },
  }
}

/** Moves the screen on, and the step with it where the work decides that. */
export function showWork({ store }: WizardContext, produce: ProduceState, changes: Partial<WizardRecord> = {}): void {
  patchStore(store, { produce, cancelling: false, ...changes })
}

/**
 * Makes room for other work: what the runner still does is stopped, whatever comes back late is dropped, and what was typed
 * last is written.
 */
export function abandonWork({ works, runs, kept }: WizardContext): number {
  const work = works.begin()
  runs.dropAll()
  void kept.cuts?.flush()
  void kept.remake?.flush()
  kept.remake = null
  kept.cuts = null
  return work
}

/** Has the runner do something long and shows its news. */
export function callRunner<T>(
  { runs, store }: WizardContext,
  job: string,
  send: (run_token: string) => Promise<T>,
): Promise<T> {
  patchStore(store, { progress: null })
  return runs.call({ owner: 'wizard', job, send, onNews: (progress) => patchStore(store, { progress }) })
}

export const wasStopped = (failure: unknown): boolean => mentionsCancel(cleanInvokeError(failure))
