import type { AccountStatus } from '../../../../common/account/account-session.ts'
import type { CollectorStatus } from '../../../../common/monitor/collector-status.ts'
import type { FolderFilterPatch } from '../../../../common/monitor/folder-filter-patch.ts'
import type { ChannelSortKey } from '../../../../common/monitor/hub-choices.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { allChannels, emptyHubState, type HubDocument, type HubState } from '../../../../common/monitor/hub-state.ts'
import type { LifeFeed } from '../../../../common/monitor/life-records.ts'
import type {
  ChannelSnapshot,
  MonitorCriterion,
  MonitoredChannel,
  MonitorSchedule,
  VideoForm,
  VideoSnapshot,
  VideoStat,
} from '../../../../common/monitor/monitor-records.ts'
import type { ChannelVideo } from '../../../../common/references/reference-records.ts'
import type { HubCategory } from '../folders/folder-changes.ts'

/** Saved by hand, or collected from channels. */
export type HubSource = 'direct' | 'channel'

export type HubSubTab = 'manage' | 'track' | 'analysis' | 'hot' | 'rights'

/** loading: the folders are on their way. awaiting-legacy: the user has to say what becomes of the earlier ones. */
export type HubSync = 'loading' | 'offline' | 'awaiting-legacy' | 'ready'

/** Where the open desk stands. */
export interface HubPlace {
  readonly member: string
  /** Null for a desk that shows both. */
  readonly source: HubSource | null
  /** The production category to whose folders the desk is confined. */
  readonly category: HubCategory | null
  /** The tab shows the rights view on a desk of its own. */
  readonly hasOwnRightsDesk: boolean
}

export interface HubAccount {
  readonly status: AccountStatus
  /** The e-mail address of a confirmed account, which every request to the monitor carries; else empty. */
  readonly owner: string
}

/** The folders, which all computers of the account change. */
export interface HubFolders {
  /** As they are shown: with the change that is on its way. */
  readonly hub: HubState
  readonly sync: HubSync
  /** What went wrong last; null once it is mended. */
  readonly syncProblem: string | null
  /** The newest document that the server gave. */
  readonly accepted: HubDocument | null
  /** The server gave it since this desk was opened; until then it is what was known from before. */
  readonly isConfirmed: boolean
  /** How far the server's clock is ahead of this computer's, in milliseconds. */
  readonly clockOffset: number
  /** What the user changed in folders' view filters and the server hasn't confirmed, by folder. */
  readonly filterEdits: Readonly<Record<string, FolderFilterPatch>>
}

/** Which lists have been read. Of the others nobody knows whether they are empty. */
export interface KnownLists {
  readonly references: boolean
  readonly videos: boolean
  readonly channels: boolean
}

/** What the monitor and the archive know. */
export interface HubVideos {
  /** References first, then the collected videos. A row stays the same object until something in it changes. */
  readonly items: readonly HubItem[]
  readonly newCount: number
  readonly known: KnownLists
  readonly channels: readonly MonitoredChannel[]
  readonly criteria: readonly MonitorCriterion[]
  readonly schedules: readonly MonitorSchedule[]
  readonly collector: CollectorStatus | null
  /** Channels that are being registered at the moment. */
  readonly registrations: number
  /** Nothing has been shown yet. */
  readonly isFirstLoad: boolean
  readonly isRefreshing: boolean
}

/** Figures that are looked up beside the lists. */
export interface HubFigures {
  readonly stats: ReadonlyMap<string, VideoStat>
  /** The newest uploads of channels, for as long as they are fresh. */
  readonly uploads: ReadonlyMap<string, readonly ChannelVideo[]>
  /** Daily figures of the monitored channels. */
  readonly snapshots: ReadonlyMap<string, readonly ChannelSnapshot[]>
  readonly drawer: ChannelDrawer | null
  readonly lifespans: LifeFeed | null
  readonly lifespanProblem: string | null
  /** The rights view's window in days. */
  readonly lifespanDays: number
}

/** The channel whose analysis is open. */
export interface ChannelDrawer {
  readonly channelId: string
  readonly days: readonly ChannelSnapshot[]
  readonly videoDays: Readonly<Record<string, readonly VideoSnapshot[]>>
}

/** What the user has chosen on the screen. */
export interface HubChoices {
  readonly shownSource: HubSource
  readonly subTab: HubSubTab
  /** A folder's id, every channel, or those in no folder. Whether the folder exists shows once the folders are there. */
  readonly folderChoice: string
  readonly search: string
  readonly isFilterOpen: boolean
  /** Of the grid or the channel rows, from 0. */
  readonly page: number
  /** Of single channel rows. */
  readonly rowPages: Readonly<Record<string, number>>
  readonly direct: DirectFilter
  /** Stars that the user set and the archive hasn't confirmed yet. */
  readonly favorites: Readonly<Record<string, boolean>>
  readonly openItemId: string | null
  /** The video that plays in its card while the pointer rests on it. */
  readonly previewItemId: string | null
  readonly previewHasSound: boolean
  readonly referenceMenu: ReferenceMenu | null
  readonly notifies: boolean
  readonly channelSort: readonly ChannelSortKey[]
  /** Where newly registered channels go; empty for nowhere in particular. */
  readonly registrationFolder: string
  readonly registrationsToday: number
  readonly rightsFoldersOff: readonly string[]
  readonly hiddenKeywords: readonly string[]
}

/** Opened on a saved video's card. */
export interface ReferenceMenu {
  readonly itemId: string
  readonly x: number
  readonly y: number
}

/** How the references are narrowed; kept only while the screen is open. */
export interface DirectFilter {
  readonly origin: 'all' | 'base' | 'mine'
  readonly form: VideoForm
  /** Null for every tag. */
  readonly tag: string | null
  readonly favoritesOnly: boolean
  readonly fCountry: readonly string[]
  readonly fGenre: readonly string[]
  readonly fScore: readonly string[]
}

/** Everything that the hub's screens draw. Replaced by each change, never changed in place. */
export interface HubRecord extends HubFolders, HubVideos, HubFigures, HubChoices {
  /** Null while no desk of the hub is open. */
  readonly place: HubPlace | null
  readonly account: HubAccount
  /** The time to the minute: ages and speeds follow it. */
  readonly now: number
}

const noDirectFilter: DirectFilter = {
  origin: 'all',
  form: 'shorts',
  tag: null,
  favoritesOnly: false,
  fCountry: [],
  fGenre: [],
  fScore: [],
}

/** How each desk begins; what was chosen for good is read from storage. */
export const freshChoices: Omit<
  HubChoices,
  | 'folderChoice'
  | 'notifies'
  | 'channelSort'
  | 'registrationFolder'
  | 'registrationsToday'
  | 'rightsFoldersOff'
  | 'hiddenKeywords'
  | 'previewHasSound'
> = {
  shownSource: 'direct',
  subTab: 'manage',
  search: '',
  isFilterOpen: false,
  page: 0,
  rowPages: {},
  direct: noDirectFilter,
  favorites: {},
  openItemId: null,
  previewItemId: null,
  referenceMenu: null,
}

export const emptyHubRecord: HubRecord = {
  place: null,
  account: { status: 'none', owner: '' },
  now: 0,
  hub: emptyHubState,
  sync: 'loading',
  syncProblem: null,
  accepted: null,
  isConfirmed: false,
  clockOffset: 0,
  filterEdits: {},
  items: [],
  newCount: 0,
  known: { references: false, videos: false, channels: false },
  channels: [],
  criteria: [],
  schedules: [],
  collector: null,
  registrations: 0,
  isFirstLoad: false,
  isRefreshing: false,
  stats: new Map(),
  uploads: new Map(),
  snapshots: new Map(),
  drawer: null,
  lifespans: null,
  lifespanProblem: null,
  lifespanDays: 30,
  ...freshChoices,
  previewHasSound: false,
  folderChoice: allChannels,
  notifies: true,
  channelSort: [],
  registrationFolder: '',
  registrationsToday: 0,
  rightsFoldersOff: [],
  hiddenKeywords: [],
}

/** Only the references' desk never changes folders: it shows them as they are. */
export const isServerBacked = ({ place }: Pick<HubRecord, 'place'>): boolean => place?.source !== 'direct'

/** Folders can be changed now. */
export const canEditHub = (record: Pick<HubRecord, 'place' | 'account' | 'sync'>): boolean =>
  isServerBacked(record) && record.account.status === 'valid' && record.sync === 'ready'
