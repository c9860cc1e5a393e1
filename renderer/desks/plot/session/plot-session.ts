import type { OrderToken } from '../../../../common/app/run-token.ts'
import { parseJson } from '../../../../common/json-fields.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import { type PlotSource, type PlotWork, plotMinChars, sameWork } from '../../../../common/plot/plot-records.ts'
import { createStore, type Store } from '../../../../common/store.ts'
import { AccountPreference } from '../../../kit/account/account-preference.ts'
import { accountScope, registerAccountReset } from '../../../kit/account/account-resets.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import {
  earlierOrders,
  type GivenOrder,
  giveOrderBeside,
  type OrderRoom,
  type WaysBeside,
} from '../../../kit/service/order-beside.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { Narrations, type PlannerDesk, plotPlanner } from './narrations.ts'
import { planRequest } from './order-requests.ts'
import { queuePlotWork, sendPendingDemotes } from './outgoing-work.ts'
import {
  emptyPlotState,
  isPlotBusy,
  type PlotPlannerState,
  parsePlotState,
  plotVersionStatus,
  readPlotState,
  serializePlotState,
} from './plot-state.ts'
import { validateWork } from './plot-texts.ts'

/** Knows what was written while nobody was signed in. */
const lastWork = new AccountPreference('kestrelby:plotpd:last')

const messageOf = (error: unknown) => failureSentence(error, 'company')

/** A plot that is being looked up, or that has come for nobody. */
interface Lookup {
  readonly work: PlotWork
  readonly jobId: string
  readonly answer: ReturnType<Desktop['plotpdPlot']>
  /** Tells later pages whether somebody waits. */
  readonly note: (isForgone: boolean) => void
  readonly end: () => void
}

/**
 * The planner works on while the user is at another desk. Each account has a planner of its own, which the page remembers.
 * Plots, plans and narrations are orders; one that the user has moved on from changes nothing any more.
 */
class PlotSession implements PlannerDesk {
  readonly #state = createStore(emptyPlotState)
  readonly narrations = new Narrations(this)
  /** By order. */
  readonly #lookups = new Map<string, Lookup>()
  /** The one that the desk waits for. */
  #awaited: Lookup | null = null
  /** The order of the plan that the desk waits for. */
  #plan: string | null = null
  #account: string | null = null
  /** What is stored was written by a newer application: it is neither read nor written over, and this work lies beside. */
  #quarantined = false

  get state(): Pick<Store<PlotPlannerState>, 'get' | 'subscribe'> {
    return this.#state
  }

  /** A newer application has left work here that this one can't show. */
  get hidesNewerWork(): boolean {
    return this.#quarantined
  }

  update(patch: Partial<PlotPlannerState>): void {
    this.#put({ ...this.#state.get(), ...patch })
  }

  #put(state: PlotPlannerState): void {
    this.#state.set(state)
    if (this.#account !== null) preferences.write(this.#ownPlace, serializePlotState(state))
  }

  enterAccount(): void {
    const next = accountScope()
    if (next === this.#account) return
    this.#account = next
    this.#state.set(this.#load())
  }

  #load(): PlotPlannerState {
    const stored = preferences.read(this.#placeOf('last')) ?? lastWork.read()
    this.#quarantined = stored !== null && plotVersionStatus(parseJson(stored)) === 'future'
    const interimWork = parsePlotState(preferences.read(this.#placeOf('beside-newer')))
    if (!this.#quarantined) {
      // The application is new enough again: what was made in between is filed among the recent projects.
      queuePlotWork(interimWork)
      preferences.remove(this.#placeOf('beside-newer'))
      return parsePlotState(stored)
    }
    if (stored !== null && preferences.read(this.#placeOf('quarantine')) !== stored)
      preferences.write(this.#placeOf('quarantine'), stored)
    return interimWork
  }

  get #ownPlace(): string {
    return this.#placeOf(this.#quarantined ? 'beside-newer' : 'last')
  }

  #placeOf(name: 'last' | 'quarantine' | 'beside-newer'): string {
    return `kestrelby:plotpd:${name}:${this.#account}`
  }

  readonly #newJobId = () => stampedName(plotPlanner, new Date(pageTimers.now()))

  jobId(): string {
    const jobId = this.#state.get().jobId ?? this.#newJobId()
    this.update({ jobId })
    return jobId
  }

  /** A work keeps its job, also when its plot has not come yet. */
  #jobRefFor(work: PlotWork): string {
    const { jobId, plotFor, pendingJob } = this.#state.get()
    if (jobId && sameWork(plotFor, work)) return jobId
    return pendingJob && sameWork(pendingJob.work, work) ? pendingJob.id : this.#newJobId()
  }

  /** Fetches the plot of the typed work, or of the one that is given. */
  async fetchPlot(bridge: Desktop, given?: PlotWork): Promise<void> {
    const earlier = earlierOrders(bridge)
    if (earlier) await earlier
    const state = this.#state.get()
    if (state.plotBusyAt > 0 || state.scenesBusyAt > 0) return
    const checked = given ? { work: given } : validateWork(state)
    if ('error' in checked) return this.update({ plotError: checked.error })
    const { work } = checked
    // It has been paid for, though the user had given it up.
    const known = [...this.#lookups.values()].find((lookup) => sameWork(lookup.work, work))
    if (known) {
      known.note(false)
      return this.#awaitPlot(bridge, known, pageTimers.now())
    }
    await giveOrderBeside(bridge, this.plotWays, plotPlanner, { work, jobId: this.#jobRefFor(work), isForgone: false })
  }

  readonly plotWays: WaysBeside<'plot'> = {
    kind: 'plot',
    isBeside: true,
    carryOut: (room, order) => this.#lookUp(room, order),
    cutOff: (_room, { facts: { work, isForgone } }) => {
      if (isForgone) return
      this.enterAccount()
      const { title, year, kind, episode } = work
      const isUntyped = this.#state.get().title.trim() === ''
      this.update({
        plotError: `앱이 꺼지면서 「${title}」 줄거리 가져오기가 멈췄어요 — 다시 눌러 주세요.`,
        ...(isUntyped && { title, year, kind, episodeNo: episode === null ? '' : String(episode) }),
      })
    },
  }

  /** Ends once somebody has the plot, or once there is none. */
  async #lookUp({ bridge, runs }: OrderRoom, { id, member, startedAt, facts }: GivenOrder<'plot'>): Promise<void> {
    this.enterAccount()
    const { work, jobId } = facts
    const request = { ...work, job_id: jobId }
    const send = (run_token: OrderToken) => bridge.plotpdPlot({ ...request, run_token })
    const answer = runs.call({ owner: member, order: id, job: 'plot', send })
    const { promise: ended, resolve: end } = Promise.withResolvers<void>()
    const note = (isForgone: boolean) => runs.note(id, { facts: { ...facts, isForgone } })
    const lookup: Lookup = { work, jobId, answer, note, end }
    this.#lookups.set(id, lookup)
    answer.catch(() => {
      if (this.#awaited !== lookup) end()
    })
    if (!facts.isForgone) void this.#awaitPlot(bridge, lookup, startedAt)
    await ended
    this.#lookups.delete(id)
  }

  async #awaitPlot(bridge: Desktop, lookup: Lookup, startedAt: number): Promise<void> {
    const { work, jobId, answer, end } = lookup
    this.#awaited = lookup
    this.narrations.stopWaiting()
    const isKnownJob = jobId === this.#state.get().jobId
    this.update({
      plotBusyAt: startedAt,
      plotBusyFor: work,
      plotError: null,
      ...(!isKnownJob && { pendingJob: { work, id: jobId } }),
    })
    const outcome = await answer.catch((error: unknown) => ({ error }))
    if (this.#awaited !== lookup) return
    this.#awaited = null
    if ('error' in outcome) this.update({ plotError: messageOf(outcome.error) })
    else this.#adoptPlot(bridge, work, { ...outcome, job: jobId })
    this.update({ plotBusyAt: 0, plotBusyFor: null })
    end()
  }

  /** Nobody waits for the plot any more. It can't be stopped, so it is there for whoever looks for the same work again. */
  stopPlotFetch(): void {
    this.#awaited?.note(true)
    this.#awaited = null
    this.update({ plotBusyAt: 0, plotBusyFor: null })
  }

  /** Takes the user's own plot. False when it can't be taken, which the planner then says. */
  takePastedPlot(text: string, bridge: Desktop): boolean {
    const state = this.#state.get()
    if (state.scenesBusyAt > 0) return false
    const checked = validateWork(state)
    const plot = text.trim()
    const error =
      'error' in checked
        ? checked.error
        : plot.length < plotMinChars
          ? '줄거리가 너무 짧아요 — 200자 이상, 결말까지 넣어 주세요.'
          : null
    if ('error' in checked || error) {
      this.update({ plotError: error })
      return false
    }
    this.stopPlotFetch()
    this.#adoptPlot(bridge, checked.work, { plot, source: null, job: this.#jobRefFor(checked.work) })
    this.update({ pasteOpen: false })
    return true
  }

  #adoptPlot(
    bridge: Desktop,
    work: PlotWork,
    { plot, source, job }: { readonly plot: string; readonly source: PlotSource | null; readonly job: string },
  ): void {
    const state = this.#state.get()
    const isSame = sameWork(state.plotFor, work)
    if (!isSame) this.#file(bridge)
    this.#dropPlan()
    this.update({
      plot,
      source,
      isPlotEdited: false,
      plotFor: work,
      plotError: null,
      jobId: job,
      pendingJob: null,
      projectId: isSame ? state.projectId : null,
      episodes: null,
      episodesType: null,
      narrations: {},
      scenesBusyAt: 0,
      scenesError: null,
    })
  }

  /** The work goes among the recent projects. */
  #file(bridge: Desktop): void {
    queuePlotWork(this.#state.get())
    sendPendingDemotes(bridge)
  }

  #dropPlan(): void {
    this.#plan = null
    this.narrations.drop()
  }

  /** Plans the shorts, and then writes a narration for each. */
  async requestEpisodePlan(bridge: Desktop): Promise<void> {
    const earlier = earlierOrders(bridge)
    if (earlier) await earlier
    const { plotBusyAt, scenesBusyAt, plot, type } = this.#state.get()
    if (plotBusyAt > 0 || scenesBusyAt > 0) return
    if (plot.trim().length < plotMinChars) {
      return this.update({ scenesError: '줄거리가 너무 짧아요 — 200자 이상이어야 8편을 짤 수 있어요.' })
    }
    await giveOrderBeside(bridge, this.planWays, plotPlanner, { type })
  }

  readonly planWays: WaysBeside<'plotPlan'> = {
    kind: 'plotPlan',
    isBeside: true,
    carryOut: (room, order) => this.#makePlan(room, order),
    cutOff: () => {
      this.enterAccount()
      this.update({ scenesError: '앱이 꺼지면서 8편 기획이 멈췄어요 — 다시 뽑아 주세요.' })
    },
  }

  async #makePlan(
    { bridge, runs }: OrderRoom,
    { id, member, startedAt, facts }: GivenOrder<'plotPlan'>,
  ): Promise<void> {
    this.enterAccount()
    const { type } = facts
    this.#plan = id
    this.narrations.stopWaiting()
    this.update({ scenesBusyAt: startedAt, scenesError: null })
    const request = { ...planRequest({ ...this.#state.get(), type }), job_id: this.jobId() }
    const send = (run_token: OrderToken) => bridge.plotpdScenes({ ...request, run_token })
    const outcome = await runs
      .call({ owner: member, order: id, job: 'plan', send })
      .catch((error: unknown) => ({ error, episodes: [] }))
    if (this.#plan !== id) return
    this.#plan = null
    const { episodes } = outcome
    if (episodes.length === 0) {
      const message = 'error' in outcome ? messageOf(outcome.error) : '기획이 비어서 왔어요 — 다시 뽑아 주세요.'
      return this.update({ scenesBusyAt: 0, scenesError: message })
    }
    this.narrations.drop()
    this.update({ episodes, episodesType: type, narrations: {}, scenesBusyAt: 0 })
    await this.narrations.order(
      bridge,
      episodes.map(({ no }) => no),
    )
  }

  /** Leaves the work, which stays among the recent projects, and begins with an empty desk. */
  startNewWork(bridge: Desktop): void {
    this.#leaveWork(bridge)
    this.#state.set(emptyPlotState)
    preferences.remove(this.#ownPlace)
  }

  #leaveWork(bridge: Desktop): void {
    this.#file(bridge)
    this.stopPlotFetch()
    this.#dropPlan()
  }

  /** Puts a stored work on the desk. The one that lay there is kept. */
  openProject(request: {
    readonly projectId: string
    readonly state: unknown
    readonly bridge: Desktop
  }): { readonly ok: true; readonly swapped: boolean } | { readonly ok: false; readonly message: string } {
    this.enterAccount()
    const current = this.#state.get()
    if (current.projectId === request.projectId) return { ok: true, swapped: false }
    const refused = (message: string) => ({ ok: false, message }) as const
    if (isPlotBusy(current)) {
      return refused('지금 작품의 줄거리·기획·나레이션을 받는 중이에요 — 다 받은 뒤 열어 주세요.')
    }
    const version = plotVersionStatus(request.state)
    if (version === 'future') return refused('새 버전에서 저장한 작품이에요 — 열려면 앱을 업데이트해 주세요.')
    if (version === 'corrupt') {
      return refused('작품 정보를 읽지 못했어요 — 폴더의 .tlw/project.json 이 깨져 있을 수 있어요.')
    }
    this.#leaveWork(request.bridge)
    this.#put({ ...readPlotState(request.state), projectId: request.projectId })
    return { ok: true, swapped: true }
  }

  /** The next one to look finds the account's work in storage again, and its orders in the book. */
  leaveAccount(): void {
    this.#account = null
    this.#quarantined = false
    this.#lookups.clear()
    this.#awaited = null
    this.#plan = null
    this.narrations.leave()
    this.#state.set(emptyPlotState)
  }
}

export const plotSession = new PlotSession()
registerAccountReset('plot-planner', () => plotSession.leaveAccount())

/** The planner of the account. */
export function usePlotPlanner(): PlotPlannerState {
  plotSession.enterAccount()
  return useStore(plotSession.state)
}
