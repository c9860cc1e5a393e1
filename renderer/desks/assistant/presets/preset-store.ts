import { recordOf, textOrNull } from '../../../../common/json-fields.ts'
import { createStore } from '../../../../common/store.ts'
import { AccountPreference } from '../../../kit/account/account-preference.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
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

const keptPresets = new AccountPreference('pobbin.prodPresets.v1')
const keptTrash = new AccountPreference('pobbin.presetTrash.v1')
const keptChoice = new AccountPreference('pobbin.activePreset.v1')
const keptSync = new AccountPreference('pobbin.presetSync.v1')
/**
 * Documents whose last changes have not reached their account, by account. They were found by another one, for earlier
 * versions kept the presets of all accounts in one place.
 */
const waitingPresetsKey = 'pobbin.waitingPresets.v1'

export function readStoredPresets(now: number): PresetDoc {
  const { presets, trash } = readPresetDoc({
    presets: keptPresets.readJson(),
    trash: keptTrash.readJson(),
  })
  return { presets, trash: dropExpiredTrash(trash, now) }
}

/** Writes what is given, and shows it in one change. */
export function keepPresets(changes: Partial<Omit<PresetsState, 'presetSync'>>): void {
  const { presets, trash, activePresetId } = changes
  if (presets) keptPresets.writeJson(presets)
  if (trash) keptTrash.writeJson(trash)
  if (activePresetId === null) keptChoice.remove()
  else if (activePresetId !== undefined) keptChoice.write(activePresetId)
  presetsStore.update((state) => ({ ...state, ...changes }))
}

/** Takes a whole document over; the chosen preset stays chosen when it is there. */
export function adoptPresetDoc({ presets, trash }: PresetDoc, now: number): void {
  const chosen = presetsStore.get().activePresetId ?? keptChoice.read()
  const activePresetId = pickPreset(presets, chosen)?.id ?? null
  keepPresets({ presets, trash: dropExpiredTrash(trash, now), activePresetId })
}

export function readPresetSync(): PresetSyncMark {
  const { account, base, pending } = recordOf(keptSync.readJson())
  return { account: textOrNull(account), base: textOrNull(base), pending: pending === true }
}

export function writePresetSync({ account, base, pending }: PresetSyncMark): void {
  keptSync.writeJson({ account, base, pending })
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
