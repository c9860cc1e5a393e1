/*
 * Builds the short Korean texts that show a production preset and its times to the user. Blank
 * fields get a placeholder, so the summary keeps its four parts.
 */
import { twoDigits } from '../../../../common/local-time-stamps.ts'
import type { ProductionPreset } from './production-preset.ts'

export function editorLabel(editor: unknown): string {
  return editor === 'premiere' ? '프리미어 프로젝트' : '캡컷 초안'
}

export function presetSummary({ channelName, personaName, contactEmail, editor }: ProductionPreset): string {
  const shown = (value: string) => value.trim() || '(비어 있음)'
  return [
    `채널명 ${shown(channelName)}`,
    `화자 이름 ${shown(personaName)}`,
    `연락처 ${shown(contactEmail)}`,
    editorLabel(editor),
  ].join(' · ')
}

/** "2026.03.07 09:05", local time; empty for none. */
export function formatPresetTime(ms: number): string {
  // Zero also stands for a stored creation time that couldn't be read.
  if (!ms) return ''
  const at = new Date(ms)
  // Months count from zero: March is 2, shown as "03".
  const day = [at.getFullYear(), twoDigits(at.getMonth() + 1), twoDigits(at.getDate())].join('.')
  return `${day} ${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`
}
