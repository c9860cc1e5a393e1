import { type PresetTrashEntry, type ProductionPreset, pickPreset } from './production-preset.ts'

/** Which preset a conversation works with. */
export interface PresetBinding {
  readonly preset: ProductionPreset | null
  /** The conversation was opened with a preset, or has been given one since; else it follows the rail. */
  readonly bound: boolean
  readonly missing: 'trash' | 'gone' | null
  /** Of the preset in the trash. */
  readonly name: string | null
}

interface KnownPresets {
  readonly presets: readonly ProductionPreset[]
  readonly trash: readonly PresetTrashEntry[]
  readonly activePresetId: string | null
}

export function threadPresetBinding(
  { presets, trash, activePresetId }: KnownPresets,
  recordedId: string | null | undefined,
): PresetBinding {
  const found = { missing: null, name: null }
  if (!recordedId) return { ...found, preset: pickPreset(presets, activePresetId), bound: false }
  const preset = presets.find(({ id }) => id === recordedId)
  if (preset) return { ...found, preset, bound: true }
  const trashed = trash.find((entry) => entry.preset.id === recordedId)
  return { preset: null, bound: true, missing: trashed ? 'trash' : 'gone', name: trashed?.preset.name ?? null }
}

export function missingPresetMessage({ missing, name }: Pick<PresetBinding, 'missing' | 'name'>): string {
  return missing === 'trash'
    ? `이 대화의 제작 프리셋(「${name ?? ''}」)이 휴지통에 있어요 — 왼쪽 휴지통에서 되살리거나, 새 대화에서 다른 프리셋을 골라 주세요.`
    : '이 대화를 연 제작 프리셋이 지워졌어요 — 새 대화에서 다른 프리셋을 골라 주세요.'
}
