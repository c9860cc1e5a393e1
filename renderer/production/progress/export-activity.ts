import { remainingTimeText } from './export-eta.ts'
import type { WorkKind } from './work-glyph.tsx'

/** What a staff member seems to be doing while an export runs, so that the wait has some life in it. */
export interface ExportActivity {
  readonly text: string
  readonly glyph: WorkKind | null
}

const teamMotions = ['seek', 'cut', 'swap'] as const
const restChance = 1 / 5

/** The activity of a beat, of which the first is 0. */
export function chooseActivity(who: string, makesVoices: boolean, beat: number, random: () => number): ExportActivity {
  if (makesVoices) return { text: `${who}가 TTS를 생성하고 있어요`, glyph: beat % 2 === 0 ? 'eq' : 'dl' }
  if (beat > 0 && random() < restChance) return { text: `${who}가 잠시 쉬고 있어요`, glyph: null }
  return {
    text: `${who}가 영상을 편집하고 있어요`,
    glyph: teamMotions[Math.floor(random() * teamMotions.length)] ?? 'seek',
  }
}

export function exportLeftText(percent: number, etaSec: number | null): string {
  if (percent >= 99) return '곧 완료돼요'
  if (etaSec === null) return '남은 시간 계산 중…'
  return etaSec <= 0 ? '마무리 중…' : remainingTimeText(etaSec)
}
