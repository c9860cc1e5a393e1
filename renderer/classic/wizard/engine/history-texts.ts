import type { CutAnalysis } from '../../../../common/production/cut-analysis.ts'
import { thumbnailAddress } from '../../../../common/projects/video-id.ts'
import type { CutEdits } from './wizard-record.ts'

/** What the history says of the wizard's work. */

const wizardVideoIdPattern = /(?:v=|\/shorts\/|youtu\.be\/|\/embed\/)([\w-]{11})/

export function thumbnailUrlFromLink(link: string): string | undefined {
  const id = wizardVideoIdPattern.exec(link)?.[1]
  return id ? thumbnailAddress(id, 'hqdefault') : undefined
}

export function historyTitle(analysis: CutAnalysis, link: string): string {
  const titles = analysis.mode === 'B' ? analysis.shorts.map(({ title }) => title).filter(Boolean) : []
  const [first, ...others] = titles
  if (first) return others.length > 0 ? `${first} 외 ${others.length}편` : first
  const id = wizardVideoIdPattern.exec(link)?.[1]
  return id ? `YouTube ${id}` : link || '제목 없음'
}

/** The proposed cuts as they came, to be edited. */
export function initialEdits({ mode, subtitles, shorts }: CutAnalysis): CutEdits {
  const proposed = mode === 'A' ? [{ short_index: 0, subtitles }] : shorts
  return {
    shorts: proposed.map((short) => ({
      shortIndex: short.short_index,
      subtitles: short.subtitles,
      freeNarrations: [],
    })),
  }
}

export const countCuts = ({ shorts }: CutEdits): number =>
  shorts.reduce((count, { subtitles }) => count + subtitles.length, 0)
