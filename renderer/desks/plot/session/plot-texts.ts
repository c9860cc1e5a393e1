import {
  isEpisodeNumber,
  longestTitle,
  type NarrationType,
  type PlotNarration,
  type PlotWork,
  storyPartLabels,
  storyParts,
  tidyTitle,
} from '../../../../common/plot/plot-records.ts'
import { narrationTextOf, type PlotPlannerState } from './plot-state.ts'

export const narrationTypeLabels: Readonly<Record<NarrationType, string>> = {
  highlight: '명장면형',
  story: '스토리형',
}

type TypedWork = Pick<PlotPlannerState, 'title' | 'year' | 'kind' | 'episodeNo'>

/** The work that is typed, or what is wrong with it. */
export function validateWork(typed: TypedWork): { readonly work: PlotWork } | { readonly error: string } {
  const title = tidyTitle(typed.title)
  if (title === '') return { error: '작품 이름을 넣어 주세요.' }
  if (title.length > longestTitle) return { error: '작품 이름이 너무 길어요 — 100자까지예요.' }
  const year = typed.year.trim()
  if (year !== '' && !/^\d{4}$/.test(year)) {
    return { error: '연도는 숫자 4자리로 넣어 주세요(예: 2013). 모르면 비워 두셔도 돼요.' }
  }
  const asked = typed.kind === 'drama' ? typed.episodeNo.trim() : ''
  const episode = /^\d+$/.test(asked) ? Number(asked) : null
  if (asked !== '' && !isEpisodeNumber(episode)) {
    return { error: '회차는 1~500 사이 숫자로 넣어 주세요. 작품 전체면 비워 두세요.' }
  }
  return { work: { title, year, kind: typed.kind, episode } }
}

/** "괴물 (2006) · 영화" */
export function workLabel({ title, year, kind, episode }: PlotWork): string {
  const part = kind === 'movie' ? '영화' : `드라마${episode === null ? '' : ` ${episode}화`}`
  return `${title}${year ? ` (${year})` : ''} · ${part}`
}

export function narrationPlainText(narration: PlotNarration): string {
  if (narration.type === 'story') return narration.text.trim()
  return narration.beats
    .map(({ beat, narration: said, main_caption, drips }) => {
      const jokes = drips.length > 0 ? `  ·  드립: ${drips.join(' ')}` : ''
      return `${`[${beat}] ${said}`.trim()}\n메인 자막: ${main_caption}${jokes}`
    })
    .join('\n\n')
}

const readPerSecond = 9

/** How long a text is, and how long it takes to be read aloud. */
export function storyLength(text: string): { readonly characters: number; readonly seconds: number } {
  const characters = text.replaceAll(/[\r\n]/g, '').trim().length
  return { characters, seconds: Math.round(characters / readPerSecond) }
}

/** The whole plan as plain text. */
export function plotExportText(state: PlotPlannerState): string {
  const { plotFor, title, episodesType, type, source, episodes, narrations } = state
  const head = [
    `[작품] ${plotFor ? workLabel(plotFor) : title.trim()}`,
    `[나레이션] ${narrationTypeLabels[episodesType ?? type]}`,
    `[줄거리 출처] ${source ? source.label : pastedLabel}`,
  ]
  const blocks = (episodes ?? []).map((episode) => {
    const narration = narrationTextOf(narrations[episode.no])
    return [
      `━━ ${episode.no}편 · ${episode.theme} ━━`,
      `엮을 장면: ${episode.scenes}`,
      ...storyParts.map((part) => `${storyPartLabels[part]}: ${episode[part]}`),
      '',
      '제목 후보:',
      ...episode.titles.map((name, index) => `${index + 1}. ${name}`),
      ...(episode.caption ? ['', `하단 캡션: ${episode.caption}`] : []),
      '',
      '나레이션:',
      narration ? narrationPlainText(narration) : '(아직 없음)',
    ].join('\n')
  })
  return [head.join('\n'), ...blocks].join('\n\n')
}

export const pastedLabel = '직접 붙여넣은 줄거리'
