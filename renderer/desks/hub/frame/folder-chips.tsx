import { allChannels, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import { categoryView, folderOf, selectedFolder } from '../folders/folder-choice.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import { selectFolder } from '../state/stored-choices.ts'
import { Chip } from './chip.tsx'
import styles from './folder-chips.module.css'
import controls from './hub-controls.module.css'

/** The folders to choose from, with how many channels each has. */
export function FolderChips({ withAll = false }: { readonly withAll?: boolean }) {
  const hub = useHub()
  const { category, folders, nameOf } = useHubRecord(categoryView)
  const state = useHubRecord((record) => record.hub)
  const channels = useHubRecord((record) => record.channels)
  const selected = useHubRecord(selectedFolder)
  const isCounted = useHubRecord((record) => record.known.channels)
  const counts = Map.groupBy(channels, ({ id }) => folderOf(state, id) ?? unassignedChannels)
  const chip = (id: string, name: string, count: number, hasDot = true) => (
    <Chip key={id} isOn={id === selected} onClick={() => selectFolder(hub, id)}>
      {hasDot && <span className={styles.dot} aria-hidden="true" />}
      {name}
      {isCounted && <span className={controls.count}>{count}</span>}
    </Chip>
  )
  const countOf = (id: string) => counts.get(id)?.length ?? 0
  const offersAll = withAll && !category
  if (folders.length === 0 && !offersAll) return null
  return (
    <div className={controls.row}>
      {offersAll && chip(allChannels, '전체', channels.length, false)}
      {offersAll && chip(unassignedChannels, '미분류', countOf(unassignedChannels), false)}
      {offersAll && folders.length > 0 && <span className={styles.separator} />}
      {folders.map((folder) => chip(folder.id, nameOf(folder), countOf(folder.id)))}
    </div>
  )
}
