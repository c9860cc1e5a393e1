/*
 * Carries out changes to the presets in presetsStore and fetches the guideline that results from
 * their edits. A change reads the state afresh, writes the new lists with keepPresets and only
 * then queues the upload. Creating, renaming and removing an edit all go through storePreset,
 * while reordering, deleting and restoring write the lists themselves.
 */
import { type AssistantOperations, assistantCaller } from '../../../../common/assistant/assistant-calls.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import type { GuidelineCheck, PresetEdit } from '../../../../common/assistant/guideline-edits.ts'
import { restorePresetIn } from './preset-merge.ts'
import { keepPresets, presetsStore } from './preset-store.ts'
import { type PresetsContext, queuePresetUpload } from './preset-sync.ts'
import {
  cutPresetName,
  dropExpiredTrash,
  makeProductionPreset,
  movePreset,
  type PresetValues,
  type ProductionPreset,
  pickPreset,
  removePresetById,
  removePresetEdit,
  touchPreset,
  unnamedChannel,
  upsertPreset,
} from './production-preset.ts'

/** What the user, and the agent for them, can do with the presets. */

/** The preset with which the next conversation opens. */
export function railPreset(): ProductionPreset | null {
  const { presets, activePresetId } = presetsStore.get()
  return pickPreset(presets, activePresetId)
}

/** Returns the preset as it is stored. */
export function storePreset(context: PresetsContext, preset: ProductionPreset, makeActive = true): ProductionPreset {
  const stored = touchPreset(preset, context.timers.now())
  const presets = upsertPreset(presetsStore.get().presets, stored)
  // Without makeActive the active id is left out of the write, so renaming a preset or removing an
  // edit doesn't change which one the next conversation opens with.
  keepPresets(makeActive ? { presets, activePresetId: stored.id } : { presets })
  queuePresetUpload(context)
  return stored
}

export function createPreset(context: PresetsContext, values: PresetValues): ProductionPreset {
  // Blank counts as missing, hence || and not ??: a name of spaces with the channel " 여행 " gives
  // "여행", and two blanks give unnamedChannel.
  const name = values.name?.trim() || values.channelName?.trim() || unnamedChannel
  return storePreset(context, makeProductionPreset({ ...values, name }, context.timers.now()))
}

export function selectPreset(id: string): void {
  // Neither the list nor the trash changes, so no upload is queued.
  keepPresets({ activePresetId: id })
}

export function renamePreset(context: PresetsContext, id: string, text: string): void {
  const preset = presetOf(id)
  const name = cutPresetName(text)
  // An unknown id, a blank name or the same name changes nothing, so calling this twice with one
  // text stores it once.
  if (preset && name && name !== preset.name) storePreset(context, { ...preset, name }, false)
}

export function reorderPresets(context: PresetsContext, id: string, targetId: string): void {
  if (id === targetId) return
  // The moved preset lands directly before the target: A onto C turns A B C D into B A C D.
  keepPresets({ presets: movePreset(presetsStore.get().presets, id, targetId) })
  queuePresetUpload(context)
}

/** Returns what there is to say when the preset has to stay. */
export function trashPreset(context: PresetsContext, id: string): string | null {
  const { presets, trash, activePresetId } = presetsStore.get()
  // Comes before the lookup, so with one preset left the message is returned whatever the id.
  if (presets.length <= 1) return '프리셋은 최소 하나는 있어야 해요 — 지우려면 다른 프리셋을 먼저 만들어 주세요.'
  const preset = presetOf(id)
  if (!preset) return null
  const now = context.timers.now()
  const others = removePresetById(presets, id)
  // List, trash and active id change in one write, so the preset is never in both places or in
  // neither. The new active one is picked from those that remain.
  keepPresets({
    presets: others,
    trash: dropExpiredTrash([{ preset, deletedAt: now }, ...trash], now),
    activePresetId: pickPreset(others, activePresetId)?.id ?? null,
  })
  queuePresetUpload(context)
  return null
}

export function restorePreset(context: PresetsContext, id: string): void {
  const state = presetsStore.get()
  const entry = state.trash.find(({ preset }) => preset.id === id)
  if (!entry) return
  // The id comes after the spread and therefore wins: the restored preset becomes the active one.
  keepPresets({ ...restorePresetIn(state, entry, context.timers.now()), activePresetId: id })
  queuePresetUpload(context)
}

export function deletePresetEdit(context: PresetsContext, id: string, editId: string): void {
  const preset = presetOf(id)
  if (preset) storePreset(context, removePresetEdit(preset, editId), false)
}

/** The edition's guideline with these edits; null when nobody could make it. */
export async function checkGuideline(
  bridge: AssistantOperations,
  preset: AssistantEdition,
  edits: readonly PresetEdit[],
): Promise<GuidelineCheck | null> {
  // A rejected call and an answer that is not ok both end as null, so the caller has one failure
  // to handle.
  const answer = await assistantCaller(bridge)('view', 'pobbin/guideline', { preset, edits }).catch(() => null)
  return answer?.ok ? answer.result : null
}

/**
 * Reads the store at each call, so an action works on the current preset and not on the copy a
 * component has rendered.
 */
const presetOf = (id: string) => presetsStore.get().presets.find((preset) => preset.id === id)
