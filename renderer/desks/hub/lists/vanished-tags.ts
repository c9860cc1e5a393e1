import { endAll } from '../../../../common/end-all.ts'
import { patchStore } from '../../../../common/store.ts'
import { changeFilter, shownFilter } from '../folders/folder-filter.ts'
import { channelTags, collectedItems, directTags } from '../items/source-items.ts'
import type { Hub } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { whenChanged } from '../state/when-changed.ts'

/**
 * Takes tags out of the filters that nothing carries any more. What merely hasn't been read yet is no reason: a filter is
 * stored for all computers.
 */
export function dropVanishedTags(hub: Hub): () => void {
  const { store } = hub
  const ends = [
    whenChanged(
      store,
      (record) => {
        const isKnown =
          !record.isFirstLoad && record.isConfirmed && canEditHub(record) && collectedItems(record).length > 0
        return [isKnown && record.channels.length > 0, channelTags(record), shownFilter(record).tags]
      },
      (isKnown, offered, chosen) => {
        const left = chosen.filter((tag) => offered.includes(tag))
        if (isKnown && left.length < chosen.length) changeFilter(hub, { tags: left })
      },
    ),
    whenChanged(
      store,
      (record) => [directTags(record), record.direct],
      (offered, direct) => {
        if (direct.tag !== null && !offered.includes(direct.tag))
          patchStore(store, { direct: { ...direct, tag: null } })
      },
    ),
  ]
  return () => endAll(ends)
}
