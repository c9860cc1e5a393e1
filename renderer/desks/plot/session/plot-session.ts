import { parseJson } from '../../../../common/json-fields.ts'
import { stampedName } from '../../../../common/local-time-stamps.ts'
import {
  type PlotEpisode,
  type PlotSource,
  type PlotWork,
  plotMaxChars,
  plotMinChars,
  sameWork,
} from '../../../../common/plot/plot-records.ts'
import { Generation, type Timer } from '../../../../common/races.ts'
import { createStore } from '../../../../common/store.ts'
import { registerAccountReset } from '../../../kit/account-resets.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { stripIpcErrorPrefix } from '../../../kit/error-text.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { preferences } from '../../../kit/preferences.ts'
import { useStore } from '../../../kit/use-store.ts'
import { demotePlotWork } from './outgoing-work.ts'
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

export type PlotApi = Pick<Desktop, 'plotpdPlot' | 'plotpdScenes' | 'plotpdNarration' | 'plotpdDemote'>

const plotNarrationConcurrency = 3
const plotSaveDelayMs = 400

/**
 * The planner works on while the user is at another desk. Each account has a planner of its own, kept in local storage;
 * every answer that comes after the user has moved on is dropped.
 */
const session = createStore(emptyPlotState)
const plotFetches = new Generation()
const plans = new Generation()
const narrationRuns = new Generation()
/** Counts each short's attempts; only the latest one's text is taken. */
const attempts = new Map<number, number>()
let scope: string | null = null
/** What is stored was written by a newer application: it is neither read nor written over. */
let quarantined = false
let queue: number[] = []
let running = 0
let saveTimer: Timer | null = null
let savesOnLeaving = false

const placeOf = (name: 'last' | 'quarantine') => `kestrelby:plotpd:${name}${scope ? `:${scope}` : ''}`

export const plotSession = (): PlotPlannerState => session.get()
export const plotScope = (): string => scope ?? ''

/** The planner of the account. */
export function usePlotPlanner(accountScope: string): PlotPlannerState {
  setPlotScope(accountScope)
  return useStore(session)
}

export function updatePlotSession(patch: Partial<PlotPlannerState>): void {
  session.update((state) => ({ ...state, ...patch }))
  scheduleSave()
}

function scheduleSave(): void {
  saveTimer?.cancel()
  saveTimer = pageTimers.after(plotSaveDelayMs, savePlotSessionNow)
  if (savesOnLeaving) return
  savesOnLeaving = true
  window.addEventListener('pagehide', savePlotSessionNow)
}

export function savePlotSessionNow(): void {
  saveTimer?.cancel()
  saveTimer = null
  if (scope !== null && !quarantined) preferences.write(placeOf('last'), serializePlotState(session.get()))
}

function setPlotScope(next: string): void {
  if (next === scope) return
  if (scope !== null) savePlotSessionNow()
  scope = next
  dropAnswers()
  session.set(loadPlotSession())
}

function loadPlotSession(): PlotPlannerState {
  const stored = preferences.read(placeOf('last'))
  quarantined = stored !== null && plotVersionStatus(parseJson(stored)) === 'future'
  if (!quarantined) return parsePlotState(stored)
  if (stored !== null && preferences.read(placeOf('quarantine')) !== stored)
    preferences.write(placeOf('quarantine'), stored)
  return emptyPlotState
}

function dropAnswers(): void {
  plotFetches.begin()
  plans.begin()
  narrationRuns.begin()
  queue = []
}

const messageOf = (error: unknown) => stripIpcErrorPrefix(error instanceof Error ? error.message : String(error))
const newJobId = () => stampedName('plotpd', new Date(pageTimers.now()))

/** A work keeps its job, also when its plot has not come yet. */
function jobRefFor(work: PlotWork): string {
  const { jobId, plotFor, pendingJob } = session.get()
  if (jobId && sameWork(plotFor, work)) return jobId
  return pendingJob && sameWork(pendingJob.work, work) ? pendingJob.id : newJobId()
}

/** Fetches the plot of the typed work, or of the one that is given. */
export async function fetchPlot(api: PlotApi, given?: PlotWork): Promise<void> {
  const state = session.get()
  if (state.plotBusyAt > 0 || state.scenesBusyAt > 0) return
  const checked = given ? { work: given } : validateWork(state)
  if ('error' in checked) return updatePlotSession({ plotError: checked.error })
  const { work } = checked
  const fetch = plotFetches.begin()
  const job = jobRefFor(work)
  stopQueuedNarrations()
  updatePlotSession({
    plotBusyAt: pageTimers.now(),
    plotBusyFor: work,
    plotError: null,
    ...(job !== state.jobId && job !== state.pendingJob?.id && { pendingJob: { work, id: job } }),
  })
  try {
    const { plot, source } = await api.plotpdPlot({ ...work, job_id: job })
    if (!plotFetches.isStale(fetch)) adoptPlot(api, work, { plot, source, job })
  } catch (error) {
    if (!plotFetches.isStale(fetch)) updatePlotSession({ plotError: messageOf(error) })
  } finally {
    if (!plotFetches.isStale(fetch)) updatePlotSession({ plotBusyAt: 0, plotBusyFor: null })
  }
}

/** Nobody waits for the plot any more; its answer will change nothing. */
export function stopPlotFetch(): void {
  plotFetches.begin()
  updatePlotSession({ plotBusyAt: 0, plotBusyFor: null })
}

/** Takes the user's own plot. False when it can't be taken, which the planner then says. */
export function usePastedPlot(text: string, api: PlotApi): boolean {
  const state = session.get()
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
    updatePlotSession({ plotError: error })
    return false
  }
  plotFetches.begin()
  adoptPlot(api, checked.work, { plot, source: null, job: jobRefFor(checked.work) })
  updatePlotSession({ plotBusyAt: 0, plotBusyFor: null, pasteOpen: false, pasteText: '' })
  return true
}

function adoptPlot(
  api: PlotApi,
  work: PlotWork,
  { plot, source, job }: { readonly plot: string; readonly source: PlotSource | null; readonly job: string },
): void {
  const state = session.get()
  const isSame = sameWork(state.plotFor, work)
  if (!isSame) demotePlotWork(plotScope(), state, pageTimers.now(), api)
  clearPlan()
  updatePlotSession({
    plot,
    source,
    plotFor: work,
    plotError: null,
    jobId: job,
    pendingJob: null,
    projectId: isSame ? state.projectId : null,
  })
}

function clearPlan(): void {
  plans.begin()
  narrationRuns.begin()
  queue = []
  updatePlotSession({ episodes: null, episodesType: null, narrations: {}, scenesBusyAt: 0, scenesError: null })
}

/** Plans the shorts, and then writes a narration for each. */
export async function requestEpisodePlan(api: PlotApi): Promise<void> {
  const state = session.get()
  if (state.plotBusyAt > 0 || state.scenesBusyAt > 0) return
  const plot = state.plot.trim()
  if (plot.length < plotMinChars) {
    return updatePlotSession({ scenesError: '줄거리가 너무 짧아요 — 200자 이상이어야 8편을 짤 수 있어요.' })
  }
  const { type, plotFor } = state
  const job = state.jobId ?? newJobId()
  const plan = plans.begin()
  stopQueuedNarrations()
  updatePlotSession({ scenesBusyAt: pageTimers.now(), scenesError: null, jobId: job })
  try {
    const { episodes } = await api.plotpdScenes({
      title: plotFor?.title ?? state.title.trim(),
      plot: plot.slice(0, plotMaxChars),
      narration_type: type,
      kind: plotFor?.kind ?? 'movie',
      episode: plotFor?.episode ?? null,
      job_id: job,
    })
    if (plans.isStale(plan)) return
    if (episodes.length === 0) throw new Error('기획이 비어서 왔어요 — 다시 뽑아 주세요.')
    narrationRuns.begin()
    queue = []
    updatePlotSession({ episodes, episodesType: type, narrations: {} })
    queueNarrations(
      episodes.map(({ no }) => no),
      api,
    )
  } catch (error) {
    if (!plans.isStale(plan)) updatePlotSession({ scenesError: messageOf(error) })
  } finally {
    if (!plans.isStale(plan)) updatePlotSession({ scenesBusyAt: 0 })
  }
}

const episodeOf = (no: number): PlotEpisode | undefined => session.get().episodes?.find((episode) => episode.no === no)

function setSlot(no: number, slot: NarrationSlot): void {
  updatePlotSession({ narrations: { ...session.get().narrations, [no]: slot } })
}

/** Keeps the text that is there on show. */
function openSlot(no: number, kind: 'queued' | 'writing'): void {
  const prev = narrationTextOf(session.get().narrations[no])
  setSlot(no, { kind, ...(prev && { prev }) })
}

/** Writes the narrations of these shorts, or writes them anew. */
export function queueNarrations(numbers: readonly number[], api: PlotApi): void {
  for (const no of numbers) {
    const isWriting = session.get().narrations[no]?.kind === 'writing'
    if (queue.includes(no) || isWriting || !episodeOf(no)) continue
    queue.push(no)
    openSlot(no, 'queued')
  }
  pumpNarrations(api)
}

function pumpNarrations(api: PlotApi): void {
  while (running < plotNarrationConcurrency) {
    const no = queue.shift()
    if (no === undefined) return
    running += 1
    void writeNarration(no, api).finally(() => {
      running -= 1
      pumpNarrations(api)
    })
  }
}

function stopQueuedNarrations(): void {
  const waiting = queue
  queue = []
  for (const no of waiting) {
    const slot = session.get().narrations[no]
    if (slot?.kind !== 'queued') continue
    setSlot(no, slot.prev ? { kind: 'done', narration: slot.prev } : { kind: 'stopped' })
  }
}

async function writeNarration(no: number, api: PlotApi): Promise<void> {
  const episode = episodeOf(no)
  if (!episode) return
  const run = narrationRuns.current
  const attempt = (attempts.get(no) ?? 0) + 1
  attempts.set(no, attempt)
  const isWanted = () => !narrationRuns.isStale(run) && attempts.get(no) === attempt
  const { jobId, plotFor, title, plot, episodesType, type } = session.get()
  const job = jobId ?? newJobId()
  if (jobId === null) updatePlotSession({ jobId: job })
  openSlot(no, 'writing')
  try {
    const { narration } = await api.plotpdNarration({
      title: plotFor?.title ?? title.trim(),
      plot,
      narration_type: episodesType ?? type,
      episode,
      job_id: job,
    })
    if (isWanted()) setSlot(no, { kind: 'done', narration })
  } catch (error) {
    if (!isWanted()) return
    const message = messageOf(error)
    const prev = narrationTextOf(session.get().narrations[no])
    setSlot(no, prev ? { kind: 'done', narration: prev, error: message } : { kind: 'error', message })
  }
}

/** Leaves the work, which stays among the recent projects, and begins with an empty desk. */
export function startNewPlotWork(api: PlotApi): void {
  demotePlotWork(plotScope(), session.get(), pageTimers.now(), api)
  dropAnswers()
  session.set(emptyPlotState)
  saveTimer?.cancel()
  saveTimer = null
  if (!quarantined) preferences.remove(placeOf('last'))
}

/** Puts a stored work on the desk. The one that lay there is kept. */
export function openPlotProject(request: {
  readonly accountKey: string
  readonly projectId: string
  readonly state: unknown
  readonly api: PlotApi
}): { readonly ok: true; readonly swapped: boolean } | { readonly ok: false; readonly message: string } {
  setPlotScope(request.accountKey)
  const current = session.get()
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
  demotePlotWork(plotScope(), current, pageTimers.now(), request.api)
  dropAnswers()
  session.set({ ...readPlotState(request.state), projectId: request.projectId })
  savePlotSessionNow()
  return { ok: true, swapped: true }
}

/** Puts the account's work away; the next one to look finds it in storage again. */
export function leavePlotScope(): void {
  savePlotSessionNow()
  scope = null
  quarantined = false
  dropAnswers()
  session.set(emptyPlotState)
}
registerAccountReset('plot-planner', leavePlotScope)
