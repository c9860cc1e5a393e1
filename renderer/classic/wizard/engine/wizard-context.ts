import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import type { ToastRecord } from '../../../../common/app/toast.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import { Generation, type Timers } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account-resets.ts'
import type { Confirm } from '../../../kit/confirm.tsx'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { isStoppedByUser, stoppedWork } from '../../../kit/error-text.ts'
import { RunnerRuns } from '../../../kit/runner-runs.ts'
import { failureSentence, taskErrorText } from '../../../kit/task-errors.ts'
import { showToast } from '../../../kit/toast.tsx'
import { keepText, unfinishedText } from '../../../kit/unfinished-texts.ts'
import type { CutsRecord } from './cuts-record.ts'
import { forgetOrder, noted, type OrderNote } from './order-notes.ts'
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
  /** Whose wizard it is. */
  readonly account: string
  /** What the runner does for this wizard. */
  readonly runs: RunnerRuns
  /** Which work owns the screen. */
  readonly works: Generation
  /** Works that the user has begun and not given up. What was ordered for them is made, whatever shows by then. */
  readonly wanted: Set<number>
  /** What runs may finish when the wizard is gone, or while another page lies over it. */
  readonly screen: { isGone: boolean; isHidden: boolean }
  /** The history entry that the work on screen is kept in. */
  readonly kept: { cuts: CutsRecord | null; remake: RemakeRecord | null }
}

export type WizardParts = Pick<WizardContext, 'bridge' | 'confirm' | 'timers' | 'owner'>

export function newWizardContext(parts: WizardParts): WizardContext {
  const { orderOpen, orderEnd } = parts.bridge
  const runnerCancel = (token: string) => {
    // However long it still takes to end, no later page waits for it.
    forgetOrder(token)
    return parts.bridge.runnerCancel(token)
  }
  return {
    ...parts,
    account: accountScope(),
    store: createStore<WizardRecord>(newWizard),
    runs: new RunnerRuns({ runnerCancel, orderOpen, orderEnd }, parts.timers),
    works: new Generation(),
    wanted: new Set([0]),
    screen: { isGone: false, isHidden: false },
    kept: { cuts: null, remake: null },
  }
}

/** Whoever is signed in now has begun the wizard's work. */
const isForAccount = ({ account }: WizardContext): boolean => account === accountScope()

/** Says something of the wizard's work in the window's corner, and never to the next account. */
export function tellOfWork(context: WizardContext, notice: ToastRecord): void {
  if (isForAccount(context)) showToast(notice)
}

/** Moves the screen on, and the step with it where the work decides that. */
export function showWork(context: WizardContext, produce: ProduceState, changes: Partial<WizardRecord> = {}): void {
  const { store, screen } = context
  // Back in the office nobody would ever hear of it.
  if (screen.isGone && produce.kind === 'error')
    tellOfWork(context, { kind: 'error', text: `쇼츠 작업 실패: ${produce.message}` })
  patchStore(store, { produce, cancelling: false, ...changes })
}

/** The user still looks at the work. */
export const isOnScreen = ({ works, screen, store }: WizardContext, work: number): boolean =>
  !screen.isGone && !screen.isHidden && !works.isStale(work) && store.get().tab === 'produce'

/** Says that something is in the history now, to whoever has gone on to something else. */
export function tellElsewhere(context: WizardContext, work: number, text: string): void {
  if (!isOnScreen(context, work)) tellOfWork(context, { kind: 'success', text, hold: true })
}

/** Where a link stands that nothing has been made of yet. */
export const linkPlace = { desk: 'shorts-wizard', field: 'link' } as const

/** Nothing came of it, and no screen has it any more: the next wizard begins with it. */
export function giveBackLink(link: string): void {
  if (!unfinishedText(linkPlace)) keepText(linkPlace, link)
}

interface WorkBefore {
  readonly produce: ProduceState
  readonly step: number
  /** What the work was to be made of, unless that is kept elsewhere. */
  readonly link?: string
}

/** A stop leads back to what showed before; any other failure is told wherever the user is by then. */
export function showFailure(
  context: WizardContext,
  work: number,
  failure: unknown,
  { produce, step, link }: WorkBefore,
): void {
  const { works, screen } = context
  // Nobody else is to hear of it, or to find its link.
  if (!isForAccount(context)) return
  const sentence = failureSentence(failure)
  if (sentence && !isOnScreen(context, work)) showToast({ kind: 'error', text: `쇼츠 작업 실패: ${sentence}` })
  if (screen.isGone && sentence && link) giveBackLink(link)
  if (screen.isGone || works.isStale(work)) return
  if (wasStopped(failure)) showWork(context, produce, { step })
  else {
    const { text: message } = taskErrorText(failure)
    showWork(context, { kind: 'error', message, ...(produce.kind !== 'idle' && { from: produce }) })
  }
}

/** Whose the runs of a piece of work are. */
export const ownerOf = (work: number) => `work ${work}`

/**
 * Makes room for other work. What was typed last is written; what was ordered for the older work ends by itself, in the
 * history.
 */
export function abandonWork(context: WizardContext): number {
  const { store, works, wanted, kept } = context
  const work = works.begin()
  wanted.add(work)
  patchStore(store, { exports: idleExports })
  saveNow(context)
  kept.remake = null
  kept.cuts = null
  return work
}

/** The user has stopped the work on screen: nothing more is made of it. */
export function giveUpWork(context: WizardContext): number {
  const { works, wanted } = context
  stopRuns(context)
  wanted.delete(works.current)
  return abandonWork(context)
}

/** The user has agreed that everything stops, also what is out of sight. */
export function giveUpEverything({ runs, wanted }: WizardContext): void {
  wanted.clear()
  runs.dropAll()
}

/** Writes what was typed last. */
export function saveNow({ kept }: WizardContext): void {
  void kept.cuts?.flush()
  void kept.remake?.flush()
}

/** Stops all that the runner does for the work on screen. */
export function stopRuns({ runs, works }: WizardContext): void {
  runs.drop(ownerOf(works.current))
}

/** Whether something more may be ordered for the work. What its account has left undone is not for the next one to pay. */
export const mayOrder = (context: WizardContext, work: number): boolean =>
  context.wanted.has(work) && isForAccount(context)

interface Order<T> {
  readonly work: number
  /** What the runner's news call this kind of work. */
  readonly job: string
  readonly send: (run_token: string) => Promise<T>
  /** What becomes of the answer when the page is loaded anew before it comes. */
  readonly note?: OrderNote | null
}

/** Has the runner do something long. Its news shows for as long as the work is on screen. */
export async function callRunner<T>(context: WizardContext, { work, job, send, note }: Order<T>): Promise<T> {
  const { runs, store, works } = context
  // Stopped before the runner has heard of it.
  if (!mayOrder(context, work) || (!works.isStale(work) && store.get().cancelling)) throw stoppedWork()
  const onNews = (progress: RunnerProgress | null) => {
    if (!works.isStale(work)) patchStore(store, { progress })
  }
  onNews(null)
  return runs.call({ owner: ownerOf(work), job, send: noted(note, send), onNews })
}

const folderNames = new Set<string>()

/** A folder for one job alone: names say only the second, and two jobs may begin within one. */
export function newWorkFolder({ bridge, timers }: WizardContext, prefix: string): Promise<string> {
  const nameAt = (time: number) => stampedName(prefix, new Date(time))
  let time = timers.now()
  while (folderNames.has(nameAt(time))) time += 1_000
  folderNames.add(nameAt(time))
  return bridge.getDefaultWorkDir(nameAt(time))
}

/** What the video platform refuses is neither a busy AI nor a wrong key. */
export function refusedByPlatform(failure: unknown): never {
  throw wasStopped(failure) ? failure : new Error(taskErrorText(failure, 'video').text)
}

export const wasStopped = (failure: unknown): boolean => isStoppedByUser(failure)
