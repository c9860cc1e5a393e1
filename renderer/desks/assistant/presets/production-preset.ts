import { type PresetEdit, sanitizeGuidelineEdits } from '../../../../common/assistant/guideline-edits.ts'
import { isRecord, listOf } from '../../../../common/json-fields.ts'
import { numberOrNull, text } from '../../../../common/json-shape.ts'
import type { EditorKind } from '../../../../common/projects/longform-state.ts'

/**
 * What the assistant's videos are made with, under a name, and what it remembers: passages of the guideline that the user
 * had changed in conversations.
 */
export interface ProductionPreset {
  readonly id: string
  readonly name: string
  readonly channelName: string
  /** How the narrator calls itself. */
  readonly personaName: string
  readonly contactEmail: string
  readonly editor: EditorKind
  /** Oldest first. */
  readonly edits: readonly PresetEdit[]
  /** Milliseconds since the epoch, as are all times here. */
  readonly createdAt: number
  /** Tells the newer of two copies. */
  readonly updatedAt: number
}

export interface PresetTrashEntry {
  readonly preset: ProductionPreset
  readonly deletedAt: number
}

/** What is stored on this computer, and what the account keeps. */
export interface PresetDoc {
  /** In the user's order. */
  readonly presets: readonly ProductionPreset[]
  /** Newest deletion first. */
  readonly trash: readonly PresetTrashEntry[]
}

/** The name of a preset whose channel has none. */
export const unnamedChannel = '내 채널'
const presetNameMaxLength = 200
const mostEdits = 300
const dayMs = 24 * 60 * 60_000
const presetTrashRetentionMs = 5 * dayMs

const newId = (kind: 'bp' | 'ge', now: number) =>
  `${kind}-${now.toString(36)}${Math.floor(Math.random() * 10_000).toString(36)}`
const newPresetId = (now: number): string => newId('bp', now)
export const newPresetEditId = (now: number): string => newId('ge', now)

export const cutPresetName = (name: string): string => name.trim().slice(0, presetNameMaxLength)

/** What a preset is made of; the rest comes with it. */
export type PresetValues = Partial<Omit<ProductionPreset, 'id' | 'createdAt' | 'updatedAt'>>

export function makeProductionPreset(values: PresetValues, now: number): ProductionPreset {
  const { name = '', channelName = '', personaName = '', contactEmail = '', editor, edits = [] } = values
  return {
    id: newPresetId(now),
    name: cutPresetName(name) || '새 프리셋',
    channelName,
    personaName,
    contactEmail,
    editor: editor === 'premiere' ? 'premiere' : 'capcut',
    edits,
    createdAt: now,
    updatedAt: now,
  }
}

export const touchPreset = (preset: ProductionPreset, now: number): ProductionPreset => ({ ...preset, updatedAt: now })

/** Takes the place of the one with its id, else the last. */
export function upsertPreset(
  presets: readonly ProductionPreset[],
  preset: ProductionPreset,
): readonly ProductionPreset[] {
  const isKnown = presets.some(({ id }) => id === preset.id)
  return isKnown ? presets.map((other) => (other.id === preset.id ? preset : other)) : [...presets, preset]
}

export function removePresetById(presets: readonly ProductionPreset[], id: string): readonly ProductionPreset[] {
  return presets.filter((preset) => preset.id !== id)
}

/** Puts the preset directly before the other one. */
export function movePreset(
  presets: readonly ProductionPreset[],
  id: string,
  targetId: string,
): readonly ProductionPreset[] {
  const moved = presets.find((preset) => preset.id === id)
  const others = removePresetById(presets, id)
  const place = others.findIndex((preset) => preset.id === targetId)
  return moved && place >= 0 ? others.toSpliced(place, 0, moved) : presets
}

export function appendPresetEdit(preset: ProductionPreset, edit: PresetEdit): ProductionPreset {
  return { ...preset, edits: [...preset.edits, edit].slice(-mostEdits) }
}

export function removePresetEdit(preset: ProductionPreset, editId: string): ProductionPreset {
  return { ...preset, edits: preset.edits.filter(({ id }) => id !== editId) }
}

/** The preset with the id, else the first. */
export function pickPreset(presets: readonly ProductionPreset[], id: string | null): ProductionPreset | null {
  return presets.find((preset) => preset.id === id) ?? presets[0] ?? null
}

export function dropExpiredTrash(trash: readonly PresetTrashEntry[], now: number): readonly PresetTrashEntry[] {
  return trash.filter(({ deletedAt }) => now - deletedAt < presetTrashRetentionMs)
}

export function trashDaysLeft(deletedAt: number, now: number): number {
  return Math.max(0, Math.ceil((presetTrashRetentionMs - (now - deletedAt)) / dayMs))
}

// —— Reading what was stored, here or by another computer ———————————————————————————————————————————————————————————

/** Fields of newer versions stay in the record. */
function readPreset(value: unknown): readonly ProductionPreset[] {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.name !== 'string') return []
  const createdAt = numberOrNull(value.createdAt) ?? 0
  return [
    {
      ...value,
      id: value.id,
      name: value.name,
      channelName: text(value.channelName),
      personaName: text(value.personaName),
      contactEmail: text(value.contactEmail),
      editor: value.editor === 'premiere' ? 'premiere' : 'capcut',
      edits: sanitizeGuidelineEdits(value.edits),
      createdAt,
      updatedAt: numberOrNull(value.updatedAt) ?? createdAt,
    },
  ]
}

function readTrashEntry(value: unknown): readonly PresetTrashEntry[] {
  if (!isRecord(value)) return []
  const deletedAt = numberOrNull(value.deletedAt)
  return deletedAt === null ? [] : readPreset(value.preset).map((preset) => ({ preset, deletedAt }))
}

/** Leaves out what is no preset. */
export function readPresetDoc(stored: { readonly presets?: unknown; readonly trash?: unknown }): PresetDoc {
  return { presets: listOf(stored.presets).flatMap(readPreset), trash: listOf(stored.trash).flatMap(readTrashEntry) }
}
