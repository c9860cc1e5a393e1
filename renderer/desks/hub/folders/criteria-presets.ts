import { copyCriteria, takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import type { FolderForm, HubState } from '../../../../common/monitor/hub-state.ts'
import type { FolderCriterion } from '../../../../common/monitor/monitor-records.ts'

/** What a folder collects until the user says otherwise. A video is taken when any of the rules holds. */

export const shortsCriteriaPreset: readonly FolderCriterion[] = [
  { withinDays: 7, minViews: 100_000 },
  { withinDays: 1, minViews: 10_000 },
]

export const longCriteriaPreset: readonly FolderCriterion[] = [
  { withinDays: 7, minViews: 5_000 },
  { withinDays: 1, minViews: 1_000 },
]

export const takeAllCriteriaPreset: readonly FolderCriterion[] = copyCriteria(takeAllCriteria)

export const presetOfForm: Readonly<Record<FolderForm, readonly FolderCriterion[]>> = {
  shorts: shortsCriteriaPreset,
  long: longCriteriaPreset,
  mixed: takeAllCriteriaPreset,
}

/** The folder's own rules; undefined when it has none. */
export const ownCriteria = ({ folderCriteria }: HubState, folderId: string): readonly FolderCriterion[] | undefined =>
  Object.hasOwn(folderCriteria, folderId) ? folderCriteria[folderId] : undefined
