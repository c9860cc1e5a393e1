import { copyCriteria, normalizeCriteria, takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { categoryBaseFolder, newFolderId } from '../../../../common/monitor/hub-folders.ts'
import {
  allChannels,
  type FolderForm,
  type HubFolder,
  type HubState,
  unassignedChannels,
} from '../../../../common/monitor/hub-state.ts'
import { productionCategories } from '../../../../common/staff/office-config.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import type { Hub } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { selectFolder } from '../state/stored-choices.ts'
import { ownCriteria, presetOfForm, shortsCriteriaPreset, takeAllCriteriaPreset } from './criteria-presets.ts'
import {
  appendFolder,
  deleteHubFolder,
  ensureCategoryFolder,
  moveChannels,
  placeChannels,
  reorderFolders,
  withFolder,
  without,
} from './folder-changes.ts'
import { categoryPendingFolder, selectedFolder } from './folder-choice.ts'
import { notConnected } from './folder-document.ts'

/** What the user does with folders. Those that fail with a sentence leave it to the screen to show it. */

const refuseOffline = ({ store }: Hub): void => {
  if (!canEditHub(store.get())) throw new Error(notConnected)
}

const categoryOf = ({ store }: Hub) => store.get().place?.category ?? null

export async function changeFolder(hub: Hub, folderId: string, fields: Partial<Omit<HubFolder, 'id'>>): Promise<void> {
  refuseOffline(hub)
  const stored = await hub.folders.change((state) => withFolder(state, folderId, fields))
  const folder = stored.folders.find(({ id }) => id === folderId)
  if (!folder || !sameJson({ ...folder, ...fields }, folder)) {
    throw new Error('폴더가 다른 PC에서 변경되어 이름을 저장하지 못했습니다.')
  }
}

/** What the folder collects; with the preset, by the rules that are usual for it. */
export async function setFolderForm(hub: Hub, folderId: string, form: FolderForm, usesPreset: boolean): Promise<void> {
  refuseOffline(hub)
  await hub.folders.change((state) => {
    if (!state.folders.some(({ id }) => id === folderId)) {
      throw new Error('이 폴더가 다른 PC에서 삭제되어 형식을 저장하지 못했습니다.')
    }
    const own = ownCriteria(state, folderId)
    const rules = usesPreset ? (form === 'mixed' ? (own ?? takeAllCriteriaPreset) : presetOfForm[form]) : own
    const changed = withFolder(state, folderId, { form })
    return rules
      ? { ...changed, folderCriteria: { ...changed.folderCriteria, [folderId]: copyCriteria(rules) } }
      : changed
  })
}

export async function deleteFolder(hub: Hub, folderId: string): Promise<void> {
  if (!canEditHub(hub.store.get())) return
  const { folderChoice: choice } = hub.store.get()
  const wasSelected = selectedFolder(hub.store.get()) === folderId
  try {
    const stored = await hub.folders.change((state) => deleteHubFolder(state, folderId, productionCategories()))
    // The user may have gone on to another one meanwhile.
    if (wasSelected && hub.store.get().folderChoice === choice) selectFolder(hub, homeOf(hub, stored))
  } catch (error) {
    showToast({ kind: 'error', text: failureSentence(error, 'company') })
  }
}

function homeOf(hub: Hub, state: HubState): string {
  const category = categoryOf(hub)
  return category ? (categoryBaseFolder(state, category)?.id ?? categoryPendingFolder) : allChannels
}

export async function leaveFolder(hub: Hub, channelId: string): Promise<void> {
  refuseOffline(hub)
  await hub.folders.change((state) => placeChannels(state, [channelId], null))
}

/** Null takes them out of all folders. Tells whether they have moved; the user has heard why when they haven't. */
export async function moveManyChannels(
  hub: Hub,
  channelIds: readonly string[],
  folderId: string | null,
): Promise<boolean> {
  return tellingFailure(hub, (state) => moveChannels(state, channelIds, folderId, categoryOf(hub)))
}

export async function dropFolderOn(hub: Hub, draggedId: string, targetId: string): Promise<void> {
  await tellingFailure(hub, (state) => reorderFolders(state, draggedId, targetId))
}

/** The staff member who makes the folder's videos, or nobody in particular. */
export async function setFolderAssignee(hub: Hub, folderId: string, member: string | null): Promise<void> {
  await tellingFailure(hub, (state) => ({
    ...state,
    folderAssignee:
      member === null ? without(state.folderAssignee, folderId) : { ...state.folderAssignee, [folderId]: member },
  }))
}

/** The folders show again as they are stored when it fails. True when the change is stored. */
async function tellingFailure(hub: Hub, change: (state: HubState) => HubState): Promise<boolean> {
  if (!canEditHub(hub.store.get())) return false
  try {
    await hub.folders.change(change)
    return true
  } catch (error) {
    showToast({ kind: 'error', text: failureSentence(error, 'company') })
    return false
  }
}

interface NewFolderOptions {
  /** On a category's tab: its home folder, made only where there is none. */
  readonly ensureCategoryHome?: boolean
}

/** Returns the new folder's id and selects it; null when there is none. */
export async function createHubFolder(
  hub: Hub,
  name: string,
  { ensureCategoryHome = false }: NewFolderOptions = {},
): Promise<string | null> {
  const { store, folders, office } = hub
  if (!canEditHub(store.get())) return null
  const category = categoryOf(hub)
  const { folderChoice: choice } = store.get()
  const newId = () => newFolderId(office.now())
  const id = newId()
  const usual = normalizeCriteria(store.get().criteria, shortsCriteriaPreset)
  try {
    const stored = await folders.change((state) => {
      if (category && ensureCategoryHome) return ensureCategoryFolder(state, category, newId, takeAllCriteria).state
      const folder: HubFolder = {
        id,
        name,
        form: category?.folderForm ?? 'shorts',
        ...(category && { category: category.id }),
      }
      const hasUnassigned = ownCriteria(state, unassignedChannels)
      const folderCriteria = hasUnassigned
        ? state.folderCriteria
        : { ...state.folderCriteria, [unassignedChannels]: copyCriteria(usual) }
      return appendFolder({ ...state, folderCriteria }, folder, usual)
    })
    const made = category && ensureCategoryHome ? categoryBaseFolder(stored, category)?.id : id
    if (made && store.get().folderChoice === choice) selectFolder(hub, made)
    return made ?? null
  } catch {
    // The line about the folders' state says why.
    return null
  }
}
