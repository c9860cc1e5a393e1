import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import { Generation, type Timers } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import type { Confirm } from '../../../kit/confirm.tsx'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { isStoppedByUser } from '../../../kit/error-text.ts'
import { RunnerRuns } from '../../../kit/runner-runs.ts'
import { showToast } from '../../../kit/toast.tsx'
import type { CutsRecord } from './cuts-record.ts'
import type { RemakeRecord } from './remake-record.ts'
import { idleExports, newWizard, type ProduceState, type WizardRecord } from './wizard-record.ts'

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
  /** What runs may finish when the wizard is gone. */
  readonly screen: { isGone: boolean }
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
    screen: { isGone: false },
    kept: { cuts: null, remake: null },
  }
}

/** Moves the screen on, and the step with it where the work decides that. */
export function showWork(
  { store, screen }: WizardContext,
  produce: ProduceState,
  changes: Partial<WizardRecord> = {},
): void {
  // Back in the office nobody would ever hear of it.
  if (screen.isGone && produce.kind === 'error')
    showToast({ kind: 'error', text: `쇼츠 작업 실패: ${produce.message}` })
  patchStore(store, { produce, cancelling: false, ...changes })
}

/** Whose runs write drafts and scripts: out of work that is kept in the history, which they go on for. */
export const makerOf = (work: number) => `maker-${work}`
const isMaker = (owner: string | null) => owner?.startsWith('maker-') === true

/**
 * Makes room for other work. What was typed last is written. An analysis that nobody waits for any more is stopped, and
 * whatever comes back late is dropped; only what is being made out of finished work ends by itself, in the history.
 */
export function abandonWork(context: WizardContext): number {
  const { store, works, runs, kept } = context
  const work = works.begin()
  runs.dropAll(isMaker)
  patchStore(store, { exports: idleExports })
  saveNow(context)
  kept.remake = null
  kept.cuts = null
  return work
}

/** Writes what was typed last. */
export function saveNow({ kept }: WizardContext): void {
  void kept.cuts?.flush()
  void kept.remake?.flush()
}

/** Stops all that the runner does for the work on screen. */
export function stopRuns({ runs, works }: WizardContext): void {
  runs.drop('wizard')
  runs.drop(makerOf(works.current))
}

type Send<T> = (run_token: string) => Promise<T>

/** Has the runner look something through, and shows its news. */
export const callRunner = <T>(context: WizardContext, job: string, send: Send<T>): Promise<T> =>
  callFor(context, 'wizard', job, send)

/** Has the runner write something out of the work on screen, which is wanted whatever shows by then. */
export const makeWithRunner = <T>(context: WizardContext, job: string, send: Send<T>): Promise<T> =>
  callFor(context, makerOf(context.works.current), job, send)

function callFor<T>({ runs, store, works }: WizardContext, owner: string, job: string, send: Send<T>): Promise<T> {
  const work = works.current
  patchStore(store, { progress: null })
  const onNews = (progress: RunnerProgress) => {
    if (!works.isStale(work)) patchStore(store, { progress })
  }
  return runs.call({ owner, job, send, onNews })
}

export const wasStopped = (failure: unknown): boolean => isStoppedByUser(failure)
