import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { createStore } from '../../../../common/store.ts'
import { preferences } from '../../../kit/preferences.ts'
import type { PresetSyncMark } from './preset-merge.ts'
import { dropExpiredTrash, type PresetDoc, pickPreset, readPresetDoc } from './production-preset.ts'

export interface PresetsState extends PresetDoc {
  /** With which new conversations open; the choice belongs to this computer. */
  readonly activePresetId: string | null
  readonly presetSync: PresetSyncStatus
}

/** local: what stands here has not reached the account yet. */
export type PresetSyncStatus = 'synced' | 'syncing' | 'local'

/** The assistant's production presets, written through to this computer's storage with every change. */
export const presetsStore = createStore<PresetsState>({
  presets: [],
  trash: [],
  activePresetId: null,
  presetSync: 'local',
})

const presetsKey = 'pobbin.prodPresets.v1'
const presetTrashKey = 'pobbin.presetTrash.v1'
const activePresetKey = 'pobbin.activePreset.v1'
const presetSyncKey = 'pobbin.presetSync.v1'
/** Documents of other accounts whose last changes have not reached them, by account. */
const waitingPresetsKey = 'pobbin.waitingPresets.v1'

export function readStoredPresets(now: number): PresetDoc {
  const { presets, trash } = readPresetDoc({
    presets: preferences.readJson(presetsKey),
    trash: preferences.readJson(presetTrashKey),
  })
  return { presets, trash: dropExpiredTrash(trash, now) }
}

/** Writes what is given, then shows it in one change. */
export function keepPresets(changes: Partial<Omit<PresetsState, 'presetSync'>>): void {
  const { presets, trash, activePresetId } = changes
  if (presets) preferences.writeJson(presetsKey, presets)
  if (trash) preferences.writeJson(presetTrashKey, trash)
  if (activePresetId === null) preferences.remove(activePresetKey)
  else if (activePresetId !== undefined) preferences.write(activePresetKey, activePresetId)
  presetsStore.update((state) => ({ ...state, ...changes }))
}

/** Takes a whole document over; the chosen preset stays chosen when it is there. */
export function adoptPresetDoc({ presets, trash }: PresetDoc, now: number): void {
  const chosen = presetsStore.get().activePresetId ?? preferences.read(activePresetKey)
  const activePresetId = pickPreset(presets, chosen)?.id ?? null
  keepPresets({ presets, trash: dropExpiredTrash(trash, now), activePresetId })
}

export function readPresetSync(): PresetSyncMark {
  const { account, base, pending } = recordOf(preferences.readJson(presetSyncKey))
  return { account: textOrNull(account), base: textOrNull(base), pending: pending === true }
}

export function writePresetSync({ account, base, pending }: PresetSyncMark): void {
  preferences.writeJson(presetSyncKey, { account, base, pending })
}

export function readWaitingPresets(account: string): PresetDoc | null {
  const waiting = recordOf(preferences.readJson(waitingPresetsKey))[account]
  return waiting === undefined ? null : readPresetDoc(recordOf(waiting))
}

/** Null once the account has them. */
export function writeWaitingPresets(account: string, doc: PresetDoc | null): void {
  const { [account]: _, ...others } = recordOf(preferences.readJson(waitingPresetsKey))
  preferences.writeJson(waitingPresetsKey, doc ? { ...others, [account]: doc } : others)
}
