import { formatDurationKo } from '../../kit/texts/time-texts.ts'

/** "대본 3분 0초 · 조립 5분 2초" */
export function partsText(madeSec: number, writeSec: number): string {
  return `대본 ${formatDurationKo(writeSec)} · 조립 ${formatDurationKo(Math.max(0, madeSec - writeSec))}`
}
