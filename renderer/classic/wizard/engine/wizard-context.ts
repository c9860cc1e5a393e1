import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import type { ToastRecord } from '../../../../common/app/toast.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { Order } from '../../../../common/orders/orders.ts'
import type { WizardOrderKind } from '../../../../common/production/wizard-orders.ts'
import { Generation, type Timers } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account/account-resets.ts'
import type { Confirm } from '../../../kit/dialogs/confirm.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { giveScreenOrder } from '../../../kit/service/order-beside.ts'
import { type RunnerRuns, runsOfPage } from '../../../kit/service/runner-runs.ts'
import { isStoppedByUser, stoppedWork } from '../../../kit/texts/error-text.ts'
import { failureSentence, taskErrorText } from '../../../kit/texts/task-errors.ts'
import type { Composition } from '../composer/composition.ts'
import type { FrameEditor } from '../frame-editor/frame-editor.ts'
import type { CutsRecord } from './cuts-record.ts'
import type { HistoryRecord } from './history-record.ts'
import type { RemakeRecord } from './remake-record.ts'
import type { VariantExports } from './variants-run.ts'
import { type Call, filedFor, type WizardOrder } from './wizard-order.ts'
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
  /** Names this wizard among those of all pages. */
  readonly name: string
  /** What the runner does for the page. */
  readonly runs: RunnerRuns
  /** Which work owns the screen. */
  readonly works: Generation
  /** Works that the user has begun and not given up. What was ordered for them is made, whatever shows by then. */
  readonly wanted: Set<number>
  /** What runs may finish when the wizard is gone, or while another page lies over it. */
  readonly screen: { isGone: boolean; isHidden: boolean }
  /** What belongs to the work on screen, whichever of its steps shows. */
  readonly kept: KeptWork
}

interface KeptWork {
  /** Its entry in the history: of cuts, or of a remake. */
  cuts: CutsRecord | null
  remake: RemakeRecord | null
  composition: Composition | null
  frame: FrameEditor | null
  exports: VariantExports | null
}

const nothingKept: Readonly<KeptWork> = { cuts: null, remake: null, composition: null, frame: null, exports: null }

export type WizardParts = Pick<WizardContext, 'bridge' | 'confirm' | 'timers' | 'owner'>

export function newWizardContext(parts: WizardParts): WizardContext {
  return {
    ...parts,
    account: accountScope(),
    name: `shorts-wizard ${crypto.randomUUID()}`,
    store: createStore<WizardRecord>(newWizard),
    runs: runsOfPage(parts.bridge, parts.timers),
    works: new Generation(),
    wanted: new Set([0]),
    screen: { isGone: false, isHidden: false },
    kept: { ...nothingKept },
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

/**
 * Puts back a link of which nothing came, and which no screen shows any more: the next wizard begins with it. Where
 * another link waits there already, the notice has to name this one; returns what it adds.
 */
export function giveBackLink(link: string): string {
  if (!unfinishedText(linkPlace)) keepText(linkPlace, link)
  return unfinishedText(linkPlace) === link ? '' : ` (${link})`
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
  const which = screen.isGone && sentence && link ? giveBackLink(link) : ''
  if (sentence && !isOnScreen(context, work)) showToast({ kind: 'error', text: `쇼츠 작업 실패: ${sentence}${which}` })
  if (screen.isGone || works.isStale(work)) return
  if (isStoppedByUser(failure)) showWork(context, produce, { step })
  else {
    const { text: message } = taskErrorText(failure)
    showWork(context, { kind: 'error', message, ...(produce.kind !== 'idle' && { from: produce }) })
  }
}

/** Whose orders and runs those of a piece of work are. */
const ownerOf = ({ name }: WizardContext, work: number) => `${name} ${work}`

/**
 * Makes room for other work. What was typed last is written; what was ordered for the older work ends by itself, in the
 * history.
 */
export function abandonWork(context: WizardContext): number {
  const { store, works, wanted } = context
  const work = works.begin()
  wanted.add(work)
  patchStore(store, { exports: idleExports })
  letGo(context)
  return work
}

/** No screen shows the work any more. */
export function letGo({ kept }: WizardContext): void {
  kept.cuts?.letGo()
  kept.remake?.letGo()
  Object.assign(kept, nothingKept)
}

/** The user has stopped the work on screen: nothing more is made of it. */
export function giveUpWork(context: WizardContext): number {
  const { works, wanted } = context
  stopRuns(context)
  wanted.delete(works.current)
  return abandonWork(context)
}

/** The user has agreed that everything stops, also what is out of sight. */
export function giveUpEverything(context: WizardContext): void {
  const { runs, wanted, name } = context
  for (const owner of [name, ...[...wanted].map((work) => ownerOf(context, work))]) runs.drop(owner)
  wanted.clear()
}

/** Stops all that the runner does for the work on screen. */
export function stopRuns(context: WizardContext): void {
  context.runs.drop(ownerOf(context, context.works.current))
}

interface Ordered<Answer, Filed> {
  readonly answer: Answer
  /** Where it is in the history. */
  readonly record: Filed
}

/**
 * Carries an order out for a piece of work; null for what belongs to none. Its news shows for as long as the work is on screen.
 * Should the page go before the history has what was made, the next one goes on.
 */
export function orderWork<Kind extends WizardOrderKind, Answer, Filed extends HistoryRecord<unknown> | null>(
  context: WizardContext,
  work: number | null,
  { kind, make, file }: WizardOrder<Kind, Answer, Filed>,
  facts: Order<Kind>['facts'],
): Promise<Ordered<Answer, Filed>> {
  const { runs, store, works, bridge, timers, wanted, name } = context
  const isShown = () => work !== null && !works.isStale(work)
  // What its account has left undone is not for the next one to pay.
  const isWanted = () => isForAccount(context) && (work === null || wanted.has(work))
  const onNews = (progress: RunnerProgress | null) => {
    if (isShown()) patchStore(store, { progress })
  }
  const owner = work === null ? name : ownerOf(context, work)
  const ordered = Promise.withResolvers<Ordered<Answer, Filed>>()
  const order = { kind, member: owner, startedAt: timers.now(), facts }
  const carryOut = async (id: string) => {
    const call: Call = async (job, send) => {
      // Stopped before the runner has heard of it.
      if (!isWanted() || (isShown() && store.get().cancelling)) throw stoppedWork()
      return runs.call({ owner, job, order: id, send, onNews })
    }
    onNews(null)
    const answer = await make(bridge, facts, call)
    if (!isWanted()) throw stoppedWork()
    const record = await file({ ...context, order: id }, facts, answer)
    ordered.resolve({ answer, record })
    await filedFor(id, answer, record)
  }
  giveScreenOrder(runs, order, carryOut).catch(ordered.reject)
  return ordered.promise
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
