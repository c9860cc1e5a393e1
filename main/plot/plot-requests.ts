/*
 * Turns untyped requests into typed ones for the three steps of the planner: finding a plot,
 * planning episodes and writing narration. Each check builds a new object from the fields it knows
 * and throws at the first one it can't accept. Texts that are too long are cut, except the title,
 * which is refused.
 */
import { type JsonRecord, recordOf, trimmedText } from '../../common/json-fields.ts'
import {
  isEpisodeNumber,
  isValidJobId,
  longestTitle,
  type NarrationType,
  type PlotEpisode,
  type PlotKind,
  type PlotWork,
  plotMaxChars,
  plotMinChars,
  storyParts,
  tidyTitle,
} from '../../common/plot/plot-records.ts'

/** What comes from the planner's screen, checked before anything is asked for. Each fails with a sentence for the user. */

const narrationPlotCap = 30_000
const episodeFieldCap = 2_000
const captionCap = 300
/**
 * The highest episode number that narration can be asked for: 20 passes, 21 is refused.
 */
const lastEpisodeNumber = 20

function checkTitle(value: unknown): string {
  // The limit is measured on the tidied title, so blanks around it don't count.
  const title = tidyTitle(value)
  if (title === '') throw new Error('작품 이름을 넣어 주세요.')
  if (title.length > longestTitle) throw new Error('작품 이름이 너무 길어요 — 100자까지 넣을 수 있어요.')
  return title
}

function checkNarrationType(value: unknown): NarrationType {
  if (value === 'highlight' || value === 'story') return value
  throw new Error('나레이션 갈래(명장면형·스토리형)를 골라 주세요.')
}

/**
 * An id that doesn't fit becomes null instead of an error, so the work goes on without one.
 */
export const checkedJobId = (value: unknown): string | null => (isValidJobId(value) ? value : null)

export function checkPlotRequest(request: JsonRecord): PlotWork {
  const title = checkTitle(request.title)
  const year = trimmedText(request.year)
  if (year !== '' && !/^\d{4}$/.test(year)) throw new Error('연도는 4자리 숫자로 넣어 주세요(예: 2024).')
  // A missing episode means the whole work. One that is given must be valid even for a movie,
  // which then drops it: 0 throws, 3 becomes null.
  const { kind, episode = null } = request
  if (kind !== 'movie' && kind !== 'drama') throw new Error('영화인지 드라마인지 골라 주세요.')
  if (episode !== null && !isEpisodeNumber(episode)) {
    throw new Error('회차는 1~500 사이 숫자로 넣어 주세요(비우면 작품 전체).')
  }
  return { title, year, kind, episode: kind === 'drama' ? episode : null }
}

export interface ScenesRequest {
  readonly title: string
  readonly plot: string
  readonly narration_type: NarrationType
  readonly kind: PlotKind
  readonly episode: number | null
}

export function checkScenesRequest(request: JsonRecord): ScenesRequest {
  const title = checkTitle(request.title)
  const plot = trimmedText(request.plot)
  // Measured after trimming, so blanks can't fill up a plot that is too short.
  if (plot.length < plotMinChars) {
    throw new Error('줄거리가 너무 짧아요(200자 이상) — 줄거리를 먼저 가져오거나 붙여넣어 주세요.')
  }
  const narration_type = checkNarrationType(request.narration_type)
  // More lenient than checkPlotRequest: any kind other than drama counts as a movie, and an
  // episode that doesn't fit becomes null without an error.
  const kind = request.kind === 'drama' ? 'drama' : 'movie'
  const { episode } = request
  return {
    title,
    plot: plot.slice(0, plotMaxChars),
    narration_type,
    kind,
    episode: kind === 'drama' && isEpisodeNumber(episode) ? episode : null,
  }
}

export interface NarrationRequest {
  readonly title: string
  readonly plot: string
  readonly narration_type: NarrationType
  readonly episode: Omit<PlotEpisode, 'titles'>
}

export function checkNarrationRequest(request: JsonRecord): NarrationRequest {
  const title = checkTitle(request.title)
  const narration_type = checkNarrationType(request.narration_type)
  const episode = recordOf(request.episode)
  const { no } = episode
  // The first test also proves that the value is a number, which the comparison after it relies
  // on.
  if (!isEpisodeNumber(no) || no > lastEpisodeNumber) {
    throw new Error('편 번호가 올바르지 않아요 — 8편을 다시 뽑아 주세요.')
  }
  const field = (name: string) => trimmedText(episode[name]).slice(0, episodeFieldCap)
  // Only these fields go on to the model; titles and unknown keys of the request are left behind.
  const checked = {
    no,
    theme: field('theme'),
    scenes: field('scenes'),
    gi: field('gi'),
    seung: field('seung'),
    jeon: field('jeon'),
    gyeol: field('gyeol'),
    caption: trimmedText(episode.caption).slice(0, captionCap),
  }
  if (storyParts.some((part) => checked[part] === '')) {
    throw new Error('이 편의 기승전결이 비어 있어요 — 8편을 다시 뽑아 주세요.')
  }
  // Unlike in checkScenesRequest, the plot has no minimum here and may be empty, since the episode
  // carries its own story parts.
  const plot = trimmedText(request.plot).slice(0, narrationPlotCap)
  return { title, plot, narration_type, episode: checked }
}
