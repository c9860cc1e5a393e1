import { derived } from '../../../../common/derived.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { createStore, type Store } from '../../../../common/store.ts'
import { useStore } from '../../../kit/use-store.ts'
import { categoryPendingFolder, categoryView, isInFolder, selectedFolder } from '../folders/folder-choice.ts'
import { useHub } from '../state/hub.ts'
import type { HubRecord } from '../state/hub-record.ts'

/** How the user looks at their channels. It stays while they look at another part of the hub. */
export interface ManagerState {
  readonly isSortOpen: boolean
  readonly areSettingsOpen: boolean
  readonly formView: '전체' | '쇼츠' | '롱폼'
  readonly labels: readonly string[]
  /** For a move of several at once. */
  readonly ticked: ReadonlySet<string>
  readonly dragged: { readonly kind: 'channel' | 'folder'; readonly id: string } | null
  /** The one editor that is open under a row. */
  readonly editor: { readonly kind: 'labels' | 'memo'; readonly channelId: string } | null
  /** Rows beyond the first ones that the user asked for, in the list that was shown then. */
  readonly more: { readonly listKey: string; readonly rows: number }
}

export const newManager = (): Store<ManagerState> =>
  createStore<ManagerState>({
    isSortOpen: false,
    areSettingsOpen: false,
    formView: '전체',
    labels: [],
    ticked: new Set(),
    dragged: null,
    editor: null,
    more: { listKey: '', rows: 0 },
  })

export const useManager = (): ManagerState => useStore(useHub().manager)

/** Rows that the list begins with, and that each "more" adds. */
export const channelListStep = 100

/** The channels of the selected folder. */
export const channelsInFolder: (record: HubRecord) => readonly MonitoredChannel[] = derived(
  (record: HubRecord) => [record.hub, record.channels, selectedFolder(record)],
  (hub, channels, folderId) =>
    folderId === categoryPendingFolder ? [] : channels.filter(({ id }) => isInFolder(hub, folderId, id)),
)

/** How many monitored channels lie in each folder; those in none are counted under no name. */
export const channelCounts: (record: HubRecord) => ReadonlyMap<string | undefined, number> = derived(
  ({ hub, channels }: HubRecord) => [hub, channels],
  (hub, channels) => {
    const counts = new Map<string | undefined, number>()
    for (const { id } of channels) {
      const folderId = Object.hasOwn(hub.channelFolder, id) ? hub.channelFolder[id] : undefined
      counts.set(folderId, (counts.get(folderId) ?? 0) + 1)
    }
    return counts
  },
)

/** How many channels carry each label. */
export const labelCounts: (record: HubRecord) => ReadonlyMap<string, number> = derived(
  ({ channels }: HubRecord) => [channels],
  (channels) => {
    const counts = new Map<string, number>()
    for (const tag of channels.flatMap(({ tags }) => tags ?? [])) counts.set(tag, (counts.get(tag) ?? 0) + 1)
    return new Map([...counts].sort(([one], [other]) => koreanOrder.compare(one, other)))
  },
)

const koreanOrder = new Intl.Collator('ko')

export const needsNoCategory = ({ place }: HubRecord): boolean => !place?.category

/** For lists in which the desk's own folders can be chosen. */
export const folderNames: (record: HubRecord) => readonly { readonly id: string; readonly name: string }[] = derived(
  (record: HubRecord) => [categoryView(record)],
  ({ folders, nameOf }) => folders.map((folder) => ({ id: folder.id, name: nameOf(folder) })),
)
