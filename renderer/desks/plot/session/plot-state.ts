import { isRecord, type JsonRecord, listOf, parseJson, recordOf, textOrNull } from '../../../../common/json-fields.ts'
import {
  isValidJobId,
  type NarrationType,
  type PlotEpisode,
  type PlotKind,
  type PlotNarration,
  type PlotSource,
  type PlotWork,
  parsePlotEpisode,
  parsePlotNarration,
  parsePlotSource,
  parsePlotWork,
} from '../../../../common/plot/plot-records.ts'

/** Everything that the planner knows of the work on its desk. */
export interface PlotPlannerState {
  /** The work as it is typed; `plotFor` is the one whose plot lies here. */
  readonly title: string
  readonly year: string
  readonly kind: PlotKind
  readonly episodeNo: string
  readonly plot: string
  /** Null for a plot that the user brought. */
  readonly source: PlotSource | null
  readonly plotFor: PlotWork | null
  /** When the running fetch began; 0 when none runs. */
  readonly plotBusyAt: number
  readonly plotBusyFor: PlotWork | null
  readonly plotError: string | null
  readonly pasteOpen: boolean
  /** The user has put the fetched plot right by hand. */
  readonly isPlotEdited: boolean
  readonly type: NarrationType
  readonly episodes: readonly PlotEpisode[] | null
  readonly episodesType: NarrationType | null
  readonly scenesBusyAt: number
  readonly scenesError: string | null
  readonly narrations: Readonly<Record<number, NarrationSlot>>
  readonly jobId: string | null
  /** The job of a work whose plot has not come yet: trying again goes on under the same one. */
  readonly pendingJob: { readonly work: PlotWork; readonly id: string } | null
  readonly projectId: string | null
}

/** `prev` is shown until the new text has come. */
export type NarrationSlot =
  | { readonly kind: 'queued' | 'writing'; readonly prev?: PlotNarration }
  | { readonly kind: 'done'; readonly narration: PlotNarration; readonly error?: string }
  | { readonly kind: 'error'; readonly message: string }
  | { readonly kind: 'stopped' }

export const emptyPlotState: PlotPlannerState = {
  title: '',
  year: '',
  kind: 'movie',
  episodeNo: '',
  plot: '',
  source: null,
  plotFor: null,
  plotBusyAt: 0,
  plotBusyFor: null,
  plotError: null,
  pasteOpen: false,
  isPlotEdited: false,
  type: 'highlight',
  episodes: null,
  episodesType: null,
  scenesBusyAt: 0,
  scenesError: null,
  narrations: {},
  jobId: null,
  pendingJob: null,
  projectId: null,
}

export function narrationTextOf(slot: NarrationSlot | undefined): PlotNarration | null {
  if (slot?.kind === 'done') return slot.narration
  return slot?.kind === 'queued' || slot?.kind === 'writing' ? (slot.prev ?? null) : null
}

const storedVersion = 1

/** What is kept of the state, here and in projects. What only a running page can go on with stays out. */
export function storedPlotState(state: PlotPlannerState): JsonRecord {
  const { title, year, kind, episodeNo, plot, source, plotFor, type } = state
  const { episodes, episodesType, jobId, pendingJob, projectId } = state
  const texts = Object.entries(state.narrations).flatMap(([no, slot]) => {
    const text = narrationTextOf(slot)
    return text ? [[no, text]] : []
  })
  return {
    v: storedVersion,
    title,
    year,
    kind,
    episodeNo,
    plot,
    source,
    plotFor,
    type,
    episodes,
    episodesType,
    narrations: Object.fromEntries(texts),
    jobId,
    pendingJob,
    projectId,
  }
}

export const serializePlotState = (state: PlotPlannerState): string => JSON.stringify(storedPlotState(state))

/** future: a newer application wrote it. */
export function plotVersionStatus(value: unknown): 'ok' | 'future' | 'corrupt' {
  if (!isRecord(value)) return 'corrupt'
  if (value.v === storedVersion) return 'ok'
  return typeof value.v === 'number' && Number.isInteger(value.v) && value.v > storedVersion ? 'future' : 'corrupt'
}

export function parsePlotState(stored: string | null): PlotPlannerState {
  return readPlotState(stored === null ? null : parseJson(stored))
}

export function readPlotState(value: unknown): PlotPlannerState {
  if (plotVersionStatus(value) !== 'ok') return emptyPlotState
  const stored = recordOf(value)
  const text = (name: string) => textOrNull(stored[name]) ?? ''
  const episodes = listOf(stored.episodes).flatMap((episode) => parsePlotEpisode(episode) ?? [])
  const narrations = recordOf(stored.narrations)
  const slots = episodes.map(({ no }): [number, NarrationSlot] => {
    const narration = parsePlotNarration(narrations[no])
    return [no, narration ? { kind: 'done', narration } : { kind: 'stopped' }]
  })
  const pending = recordOf(stored.pendingJob)
  const pendingWork = parsePlotWork(pending.work)
  return {
    ...emptyPlotState,
    title: text('title'),
    year: text('year'),
    kind: stored.kind === 'drama' ? 'drama' : 'movie',
    episodeNo: text('episodeNo'),
    plot: text('plot'),
    source: parsePlotSource(stored.source),
    plotFor: parsePlotWork(stored.plotFor),
    type: narrationTypeOf(stored.type) ?? 'highlight',
    episodes: episodes.length > 0 ? episodes : null,
    episodesType: narrationTypeOf(stored.episodesType),
    narrations: Object.fromEntries(slots),
    jobId: isValidJobId(stored.jobId) ? stored.jobId : null,
    pendingJob: pendingWork && isValidJobId(pending.id) ? { work: pendingWork, id: pending.id } : null,
    projectId: isValidJobId(stored.projectId) ? stored.projectId : null,
  }
}

const narrationTypeOf = (value: unknown): NarrationType | null =>
  value === 'highlight' || value === 'story' ? value : null

/** The plot is the user's own writing, and can't be fetched again. */
export const isOwnPlot = ({ plot, source, isPlotEdited }: PlotPlannerState): boolean =>
  plot.trim() !== '' && (source === null || isPlotEdited)

/** A fetch, a plan or a narration is on its way. */
export function isPlotBusy({ plotBusyAt, scenesBusyAt, narrations }: PlotPlannerState): boolean {
  const isOpen = ({ kind }: NarrationSlot) => kind === 'queued' || kind === 'writing'
  return plotBusyAt > 0 || scenesBusyAt > 0 || Object.values(narrations).some(isOpen)
}
