import { isRecord, listOf, recordOf, textOrNull, textsOf } from '../json-fields.ts'
import { numberOrNull } from '../json-shape.ts'

/** What the plot planner's screen and the service process tell each other. */

export type PlotKind = 'movie' | 'drama'
export type NarrationType = 'highlight' | 'story'

export interface PlotWork {
  readonly title: string
  /** Four digits, or empty. */
  readonly year: string
  readonly kind: PlotKind
  /** Of a drama; null for all of it. */
  readonly episode: number | null
}

/** Where a plot came from. */
export interface PlotSource {
  readonly kind: 'namu' | 'search'
  readonly label: string
  readonly url: string | null
  readonly namu_chars: number
  /** The wiki alone said too little. */
  readonly searched: boolean
}

export const storyParts = ['gi', 'seung', 'jeon', 'gyeol'] as const
export type StoryPart = (typeof storyParts)[number]
export const storyPartLabels: Readonly<Record<StoryPart, string>> = { gi: '기', seung: '승', jeon: '전', gyeol: '결' }

/** One planned short. */
export interface PlotEpisode extends Readonly<Record<StoryPart, string>> {
  readonly no: number
  readonly theme: string
  readonly scenes: string
  readonly titles: readonly string[]
  readonly caption: string
}

export interface NarrationBeat {
  readonly beat: string
  readonly narration: string
  readonly main_caption: string
  readonly drips: readonly string[]
}

export type PlotNarration =
  | { readonly type: 'story'; readonly text: string }
  | { readonly type: 'highlight'; readonly beats: readonly NarrationBeat[] }

export const plotMinChars = 200
export const plotMaxChars = 60_000

const jobIdPattern = /^[A-Za-z0-9_-]{1,64}$/
export const isValidJobId = (value: unknown): value is string => typeof value === 'string' && jobIdPattern.test(value)

export const sameWork = (one: PlotWork | null, other: PlotWork | null): boolean =>
  one !== null &&
  other !== null &&
  one.title === other.title &&
  one.year === other.year &&
  one.kind === other.kind &&
  one.episode === other.episode

/** A title as it is compared and sent: no blanks around it, one between words, and one form of Hangul. */
export const tidyTitle = (value: unknown): string =>
  (textOrNull(value) ?? '').normalize('NFC').replaceAll(/\s+/g, ' ').trim()
export const longestTitle = 100

export const isEpisodeNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= 500

export function parsePlotWork(value: unknown): PlotWork | null {
  const { title, year, kind, episode } = recordOf(value)
  const name = textOrNull(title)
  if (!name) return null
  return {
    title: name,
    year: textOrNull(year) ?? '',
    kind: kind === 'drama' ? 'drama' : 'movie',
    episode: numberOrNull(episode),
  }
}

export function parsePlotSource(value: unknown): PlotSource | null {
  const { kind, label, url, namu_chars, searched } = recordOf(value)
  if (kind !== 'namu' && kind !== 'search') return null
  return {
    kind,
    label: textOrNull(label) ?? '',
    url: textOrNull(url),
    namu_chars: numberOrNull(namu_chars) ?? 0,
    searched: searched === true,
  }
}

export function parsePlotEpisode(value: unknown): PlotEpisode | null {
  const episode = recordOf(value)
  const no = numberOrNull(episode.no)
  if (no === null) return null
  const text = (name: string) => textOrNull(episode[name]) ?? ''
  return {
    no,
    theme: text('theme'),
    scenes: text('scenes'),
    gi: text('gi'),
    seung: text('seung'),
    jeon: text('jeon'),
    gyeol: text('gyeol'),
    titles: textsOf(episode.titles),
    caption: text('caption'),
  }
}

export function parsePlotNarration(value: unknown): PlotNarration | null {
  const narration = recordOf(value)
  if (narration.type === 'story') {
    const text = textOrNull(narration.text) ?? ''
    return text.trim() === '' ? null : { type: 'story', text }
  }
  if (narration.type !== 'highlight') return null
  const beats = listOf(narration.beats)
    .filter(isRecord)
    .map(({ beat, narration: said, main_caption, drips }) => ({
      beat: textOrNull(beat) ?? '',
      narration: textOrNull(said) ?? '',
      main_caption: textOrNull(main_caption) ?? '',
      drips: textsOf(drips),
    }))
  return beats.length > 0 ? { type: 'highlight', beats } : null
}
