import { derived } from '../../../../common/derived.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { patchStore } from '../../../../common/store.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import { categoryView } from '../folders/folder-choice.ts'
import type { Hub } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'

/** The video whose details are shown, for as long as it is within reach of the desk. */
export const openItem: (record: HubRecord) => HubItem | null = derived(
  (record: HubRecord) => [record.openItemId, record.items, categoryView(record)],
  (id, items, { category, channels }) => {
    const item = id === null ? undefined : items.find((one) => one.id === id)
    if (!item) return null
    const isFar = item.src === 'channel' && category !== null && !channels.some((one) => one.id === item.channelId)
    return isFar ? null : item
  },
)

/** Videos that the hub doesn't keep, as a channel's newest ones, open on the platform. */
export function showVideo({ store, office }: Hub, item: Pick<HubItem, 'id' | 'url'>): void {
  if (store.get().items.some(({ id }) => id === item.id)) patchStore(store, { openItemId: item.id })
  else if (item.url) openLink(office.bridge, item.url)
}
