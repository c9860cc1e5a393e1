import { copyCriteria, normalizeCriteria, takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { categoryBaseFolder } from '../../../../common/monitor/hub-folders.ts'
import { type HubState, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import type { FolderCriterion } from '../../../../common/monitor/monitor-records.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import {
  longCriteriaPreset,
  ownCriteria,
  shortsCriteriaPreset,
  takeAllCriteriaPreset,
} from '../folders/criteria-presets.ts'
import { notConnected } from '../folders/folder-document.ts'
import type { Hub } from '../state/hub.ts'
import { canEditHub, type HubRecord } from '../state/hub-record.ts'
import { whenChanged } from '../state/when-changed.ts'

/** Which new videos a folder collects. What isn't collected can't be brought back later. */

type Criteria = readonly FolderCriterion[]

/** A folder's own rules; without any, those that are usual for its form. */
export function folderCriteriaOrDefault({ hub, criteria }: Pick<HubRecord, 'hub' | 'criteria'>, id: string): Criteria {
  const own = ownCriteria(hub, id)
  if (own && own.length > 0) return own
  const form = hub.folders.find((folder) => folder.id === id)?.form
  if (form === 'long') return longCriteriaPreset
  return form === 'shorts' ? shortsCriteriaPreset : normalizeCriteria(criteria, shortsCriteriaPreset)
}

interface CriteriaOptions {
  /** Nobody asked for the change, so nobody hears of its failure. */
  readonly isSilent?: boolean
}

/** Folders that had no rules get the ones that were shown for them, so that no change of another makes them differ. */
export async function setFolderCriteria(
  hub: Hub,
  folderId: string,
  change: (rules: Criteria) => Criteria,
  { isSilent = false }: CriteriaOptions = {},
): Promise<void> {
  const record = hub.store.get()
  const tell = (text: string) => {
    if (!isSilent) showToast({ kind: 'error', text })
  }
  if (!canEditHub(record)) {
    tell(notConnected)
    throw new Error(notConnected)
  }
  const idsOf = ({ folders }: HubState) => [...folders.map(({ id }) => id), unassignedChannels]
  const shown = new Map(idsOf(record.hub).map((id) => [id, folderCriteriaOrDefault(record, id)]))
  try {
    await hub.folders.change((state) => {
      const ids = idsOf(state)
      if (!ids.includes(folderId)) {
        throw new Error('이 폴더가 다른 PC에서 삭제되어 표시 기준을 저장하지 못했습니다.')
      }
      const rules = new Map(Object.entries(state.folderCriteria))
      for (const id of ids) {
        if (!rules.get(id)?.length) rules.set(id, copyCriteria(shown.get(id) ?? takeAllCriteriaPreset))
      }
      rules.set(folderId, change(copyCriteria(rules.get(folderId) ?? [])))
      return { ...state, folderCriteria: Object.fromEntries(rules) }
    })
  } catch (error) {
    tell(`표시 기준을 저장하지 못해 마지막 서버 값으로 되돌렸어요. ${failureSentence(error, 'company')}`)
    throw error
  }
}

/** A category's home folder takes in everything, each time its tab opens anew. */
export function keepHomeTakingAll(hub: Hub): () => void {
  const settled = new Set<string>()
  return whenChanged(
    hub.store,
    (record) => {
      const category = record.place?.category
      const isKnown = canEditHub(record) && record.isConfirmed
      return [isKnown && category ? categoryBaseFolder(record.hub, category)?.id : undefined, record.hub.folderCriteria]
    },
    (homeId, _criteria) => {
      if (homeId === undefined || settled.has(homeId)) return
      settled.add(homeId)
      const { hub: state } = hub.store.get()
      if (sameJson(ownCriteria(state, homeId), takeAllCriteria)) return
      // Tried again with the next change of the folders.
      const tryAgain = () => void settled.delete(homeId)
      setFolderCriteria(hub, homeId, () => copyCriteria(takeAllCriteria), { isSilent: true }).catch(tryAgain)
    },
  )
}
