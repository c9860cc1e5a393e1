import { parseJson } from '../../../../common/json-fields.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import {
  type PlotEpisode,
  type PlotSource,
  type PlotWork,
  plotMinChars,
  sameWork,
} from '../../../../common/plot/plot-records.ts'
import { Generation, type Timer, type Timers } from '../../../../common/races.ts'
import { createStore, type Store } from '../../../../common/store.ts'
import { AccountPreference } from '../../../kit/account-preference.ts'
import { registerAccountReset } from '../../../kit/account-resets.ts'
import { type Desktop, ignoreFailure } from '../../../kit/desktop-context.ts'
import { onLastMoment } from '../../../kit/last-moments.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { preferences } from '../../../kit/preferences.ts'
import { failureSentence } from '../../../kit/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { narrationRequest, planRequest } from './order-requests.ts'
import { demotePlotWork, letPlotWorkWait } from './outgoing-work.ts'
import {
  emptyPlotState,
  isPlotBusy,
  type NarrationSlot,
  narrationTextOf,
  type PlotPlannerState,
  parsePlotState,
  plotVersionStatus,
  readPlotState,
  serializePlotState,
} from './plot-state.ts'
import { validateWork } from './plot-texts.ts'

export type PlotApi = Pick<
  Desktop,
  'plotpdPlot' | 'plotpdForgoPlot' | 'plotpdScenes' | 'plotpdNarration' | 'plotpdDemote' | 'plotpdLeft'
>

const plotNarrationConcurrency = 3
const plotSaveDelayMs = 400

/** Knows what was written while nobody was signed in. */
const lastWork = new AccountPreference('kestrelby:plotpd:last')

const messageOf = (error: unknown) => failureSentence(error, 'company')

/**
 * The planner works on while the user is at another desk. Each account has a planner of its own, kept in local storage;
 * every answer that comes after the user has moved on is dropped.
 */
export class PlotSession {
  readonly #state = createStore(emptyPlotState)
  readonly #timers: Timers
  readonly #plotFetches = new Generation()
  readonly #plans = new Generation()
  readonly #narrationRuns = new Generation()
  /** Counts each short's attempts; only the latest one's text is taken. */
  readonly #attempts = new Map<number, number>()
  #account: string | null = null
  /** What is stored was written by a newer application: it is neither read nor written over, and this work lies beside. */
  #quarantined = false
  #queue: number[] = []
  #running = 0
  #saveTimer: Timer | null = null
  #savingOnLeaving: (() => void) | null = null
  /** Nobody is to be surprised with the running fetch's plot after a reload. */
  #forgoPlot = () => {}

  constructor(timers: Timers) {
    this.#timers = timers
  }

  get state(): Pick<Store<PlotPlannerState>, 'get' | 'subscribe'> {
    return this.#state
  }

  /** A newer application has left work here that this one can't show. */
  get hidesNewerWork(): boolean {
    return this.#quarantined
  }

  update(patch: Partial<PlotPlannerState>): void {
    this.#state.update((state) => ({ ...state, ...patch }))
    this.#scheduleSave()
  }

  #scheduleSave(): void {
    this.#saveTimer?.cancel()
    this.#saveTimer = this.#timers.after(plotSaveDelayMs, () => this.saveNow())
    this.#savingOnLeaving ??= onLastMoment(() => this.saveNow())
  }

  saveNow(): void {
    this.#saveTimer?.cancel()
    this.#saveTimer = null
    if (this.#account === null) return
    preferences.write(this.#ownPlace, serializePlotState(this.#state.get()))
  }

  enterAccount(next: string): void {
    if (next === this.#account) return
    if (this.#account !== null) this.saveNow()
    this.#account = next
    this.#dropAnswers()
    this.#state.set(this.#load())
  }

  #load(): PlotPlannerState {
    const stored = preferences.read(this.#placeOf('last')) ?? lastWork.read()
    this.#quarantined = stored !== null && plotVersionStatus(parseJson(stored)) === 'future'
    const beside = parsePlotState(preferences.read(this.#placeOf('beside-newer')))
    if (!this.#quarantined) {
      // The application is new enough again: what was made in between is filed among the recent projects.
      letPlotWorkWait(this.#account ?? '', beside, this.#timers.now())
      preferences.remove(this.#placeOf('beside-newer'))
      return parsePlotState(stored)
    }
    if (stored !== null && preferences.read(this.#placeOf('quarantine')) !== stored)
      preferences.write(this.#placeOf('quarantine'), stored)
    return beside
  }

  get #ownPlace(): string {
    return this.#placeOf(this.#quarantined ? 'beside-newer' : 'last')
  }

  #placeOf(name: 'last' | 'quarantine' | 'beside-newer'): string {
    return `kestrelby:plotpd:${name}${this.#account ? `:${this.#account}` : ''}`
  }

  #dropAnswers(): void {
    this.#plotFetches.begin()
    this.#plans.begin()
    this.#narrationRuns.begin()
    this.#queue = []
  }

  #newJobId(): string {
    return stampedName('plotpd', new Date(this.#timers.now()))
  }

  /** A work keeps its job, also when its plot has not come yet. */
  #jobRefFor(work: PlotWork): string {
    const { jobId, plotFor, pendingJob } = this.#state.get()
    if (jobId && sameWork(plotFor, work)) return jobId
    return pendingJob && sameWork(pendingJob.work, work) ? pendingJob.id : this.#newJobId()
  }

  /**
   * What was ordered before the page was loaded anew has been paid for: it comes without another press, and a plan's
   * narrations follow it as ever.
   */
  async takeUpLeft(account: string, api: PlotApi): Promise<void> {
    this.enterAccount(account)
    const state = this.#state.get()
    const works = [state.pendingJob?.work, state.plotFor].filter((work) => work != null)
    const episodes = state.episodes ?? []
    const left = await api
      .plotpdLeft({
        plots: works.map((work) => ({ ...work })),
        plans: [planRequest(state)],
        narrations: episodes.map((episode) => narrationRequest(state, episode)),
      })
      .catch(() => null)
    // The user may have been faster.
    if (!left || this.#state.get() !== state) return
    const plotOf = works.find((_, index) => left.plots[index])
    if (plotOf) return this.fetchPlot(api, plotOf)
    if (left.plans.includes(true)) return this.requestEpisodePlan(api)
    const written = episodes.filter((_, index) => left.narrations[index])
    this.queueNarrations(
      written.map(({ no }) => no),
      api,
    )
  }

  /** Fetches the plot of the typed work, or of the one that is given. */
  async fetchPlot(api: PlotApi, given?: PlotWork): Promise<void> {
    const state = this.#state.get()
    if (state.plotBusyAt > 0 || state.scenesBusyAt > 0) return
    const checked = given ? { work: given } : validateWork(state)
    if ('error' in checked) return this.update({ plotError: checked.error })
    const { work } = checked
    const fetch = this.#plotFetches.begin()
    const job = this.#jobRefFor(work)
    this.#stopQueuedNarrations()
    this.#forgoPlot = () => ignoreFailure(api.plotpdForgoPlot({ ...work }))
    this.update({
      plotBusyAt: this.#timers.now(),
      plotBusyFor: work,
      plotError: null,
      ...(job !== state.jobId && job !== state.pendingJob?.id && { pendingJob: { work, id: job } }),
    })
    try {
      const { plot, source } = await api.plotpdPlot({ ...work, job_id: job })
      if (!this.#plotFetches.isStale(fetch)) this.#adoptPlot(api, work, { plot, source, job })
    } catch (error) {
      if (!this.#plotFetches.isStale(fetch)) this.update({ plotError: messageOf(error) })
    } finally {
      if (!this.#plotFetches.isStale(fetch)) this.update({ plotBusyAt: 0, plotBusyFor: null })
    }
  }

  /** Nobody waits for the plot any more; its answer will change nothing. */
  stopPlotFetch(): void {
    this.#plotFetches.begin()
    if (this.#state.get().plotBusyAt > 0) this.#forgoPlot()
    this.update({ plotBusyAt: 0, plotBusyFor: null })
  }

  /** Takes the user's own plot. False when it can't be taken, which the planner then says. */
  takePastedPlot(text: string, api: PlotApi): boolean {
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
    this.#adoptPlot(api, checked.work, { plot, source: null, job: this.#jobRefFor(checked.work) })
    this.update({ pasteOpen: false })
    return true
  }

  #adoptPlot(
    api: PlotApi,
    work: PlotWork,
    { plot, source, job }: { readonly plot: string; readonly source: PlotSource | null; readonly job: string },
  ): void {
    const state = this.#state.get()
    const isSame = sameWork(state.plotFor, work)
    if (!isSame) demotePlotWork(this.#account ?? '', state, this.#timers.now(), api)
    this.#clearPlan()
    this.update({
      plot,
      source,
      isPlotEdited: false,
      plotFor: work,
      plotError: null,
      jobId: job,
      pendingJob: null,
      projectId: isSame ? state.projectId : null,
    })
  }

  #clearPlan(): void {
    this.#plans.begin()
    this.#narrationRuns.begin()
    this.#queue = []
    this.update({ episodes: null, episodesType: null, narrations: {}, scenesBusyAt: 0, scenesError: null })
  }

  /** Plans the shorts, and then writes a narration for each. */
  async requestEpisodePlan(api: PlotApi): Promise<void> {
    const state = this.#state.get()
    if (state.plotBusyAt > 0 || state.scenesBusyAt > 0) return
    const plot = state.plot.trim()
    if (plot.length < plotMinChars) {
      return this.update({ scenesError: '줄거리가 너무 짧아요 — 200자 이상이어야 8편을 짤 수 있어요.' })
    }
    const { type } = state
    const job = state.jobId ?? this.#newJobId()
    const plan = this.#plans.begin()
    this.#stopQueuedNarrations()
    this.update({ scenesBusyAt: this.#timers.now(), scenesError: null, jobId: job })
    try {
      const { episodes } = await api.plotpdScenes({ ...planRequest(state), job_id: job })
      if (this.#plans.isStale(plan)) return
      if (episodes.length === 0) throw new Error('기획이 비어서 왔어요 — 다시 뽑아 주세요.')
      this.#narrationRuns.begin()
      this.#queue = []
      this.update({ episodes, episodesType: type, narrations: {} })
      this.queueNarrations(
        episodes.map(({ no }) => no),
        api,
      )
    } catch (error) {
      if (!this.#plans.isStale(plan)) this.update({ scenesError: messageOf(error) })
    } finally {
      if (!this.#plans.isStale(plan)) this.update({ scenesBusyAt: 0 })
    }
  }

  #episodeOf(no: number): PlotEpisode | undefined {
    return this.#state.get().episodes?.find((episode) => episode.no === no)
  }

  #setSlot(no: number, slot: NarrationSlot): void {
    this.update({ narrations: { ...this.#state.get().narrations, [no]: slot } })
  }

  /** Keeps the text that is there on show. */
  #openSlot(no: number, kind: 'queued' | 'writing'): void {
    const prev = narrationTextOf(this.#state.get().narrations[no])
    this.#setSlot(no, { kind, ...(prev && { prev }) })
  }

  /** Writes the narrations of these shorts, or writes them anew. */
  queueNarrations(numbers: readonly number[], api: PlotApi): void {
    for (const no of numbers) {
      const isWriting = this.#state.get().narrations[no]?.kind === 'writing'
      if (this.#queue.includes(no) || isWriting || !this.#episodeOf(no)) continue
      this.#queue.push(no)
      this.#openSlot(no, 'queued')
    }
    this.#pumpNarrations(api)
  }

  #pumpNarrations(api: PlotApi): void {
    while (this.#running < plotNarrationConcurrency) {
      const no = this.#queue.shift()
      if (no === undefined) return
      this.#running += 1
      void this.#writeNarration(no, api).finally(() => {
        this.#running -= 1
        this.#pumpNarrations(api)
      })
    }
  }

  #stopQueuedNarrations(): void {
    const waiting = this.#queue
    this.#queue = []
    for (const no of waiting) {
      const slot = this.#state.get().narrations[no]
      if (slot?.kind !== 'queued') continue
      this.#setSlot(no, slot.prev ? { kind: 'done', narration: slot.prev } : { kind: 'stopped' })
    }
  }

  async #writeNarration(no: number, api: PlotApi): Promise<void> {
    const episode = this.#episodeOf(no)
    if (!episode) return
    const run = this.#narrationRuns.current
    const attempt = (this.#attempts.get(no) ?? 0) + 1
    this.#attempts.set(no, attempt)
    const isWanted = () => !this.#narrationRuns.isStale(run) && this.#attempts.get(no) === attempt
    const state = this.#state.get()
    const { jobId } = state
    const job = jobId ?? this.#newJobId()
    if (jobId === null) this.update({ jobId: job })
    this.#openSlot(no, 'writing')
    try {
      const { narration } = await api.plotpdNarration({ ...narrationRequest(state, episode), job_id: job })
      if (isWanted()) this.#setSlot(no, { kind: 'done', narration })
    } catch (error) {
      if (!isWanted()) return
      const message = messageOf(error)
      const prev = narrationTextOf(this.#state.get().narrations[no])
      this.#setSlot(no, prev ? { kind: 'done', narration: prev, error: message } : { kind: 'error', message })
    }
  }

  /** Leaves the work, which stays among the recent projects, and begins with an empty desk. */
  startNewWork(api: PlotApi): void {
    demotePlotWork(this.#account ?? '', this.#state.get(), this.#timers.now(), api)
    this.#dropAnswers()
    this.#state.set(emptyPlotState)
    this.#saveTimer?.cancel()
    this.#saveTimer = null
    preferences.remove(this.#ownPlace)
  }

  /** Puts a stored work on the desk. The one that lay there is kept. */
  openProject(request: {
    readonly accountKey: string
    readonly projectId: string
    readonly state: unknown
    readonly api: PlotApi
  }): { readonly ok: true; readonly swapped: boolean } | { readonly ok: false; readonly message: string } {
    this.enterAccount(request.accountKey)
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
    demotePlotWork(this.#account ?? '', current, this.#timers.now(), request.api)
    this.#dropAnswers()
    this.#state.set({ ...readPlotState(request.state), projectId: request.projectId })
    this.saveNow()
    return { ok: true, swapped: true }
  }

  /** Puts the account's work away; the next one to look finds it in storage again. */
  leaveAccount(): void {
    this.saveNow()
    this.#account = null
    this.#quarantined = false
    this.#dropAnswers()
    this.#state.set(emptyPlotState)
  }
}

export const plotSession = new PlotSession(pageTimers)
registerAccountReset('plot-planner', () => plotSession.leaveAccount())

/** The planner of the account. */
export function usePlotPlanner(account: string): PlotPlannerState {
  plotSession.enterAccount(account)
  return useStore(plotSession.state)
}
