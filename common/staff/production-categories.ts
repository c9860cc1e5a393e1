import { issueCopy, longformCopy, movieCopy, shoppingCopy, varietyCopy } from './category-copy.ts'
import type { DeskMemberId, Genre } from './member-kinds.ts'
import type { SidebarGroup } from './sidebar-groups.ts'
import type { CopyOverrides, ScreenOverrides } from './staff-entry.ts'

/** One production line of the company, shown on the tab of the same id. */
export interface ProductionCategory {
  readonly id: Genre
  readonly label: string
  /** Heading of the staff list while the tab is open. */
  readonly staffLabel: string
  /** Whose desk opens when the user comes to the tab for the first time. */
  readonly producer: DeskMemberId
  /** The category's home folder in the channel collection. */
  readonly hubFolder: string
  /** Folders whose title begins so feed the category's hot clips. */
  readonly hotclipPrefix: string
  /** Hot clips come from the surge feed in place of the pool. */
  readonly hotclipSurge?: boolean
  /** Takes the folders and channels that carry no category. */
  readonly defaultSink?: boolean
  /** The archive desk also offers channel subscriptions here. */
  readonly archiveChannels?: boolean
  /** What the home folder collects; shorts when absent. */
  readonly folderForm?: 'mixed'
  /** The sidebar's sections: the order in which the staff work. */
  readonly steps: readonly SidebarGroup[]
  readonly copyOverrides?: CopyOverrides
  readonly screenOverrides?: ScreenOverrides
}

export const builtinCategories: readonly ProductionCategory[] = [
  {
    id: 'viral',
    label: '바이럴 쇼츠',
    staffLabel: '바이럴 쇼츠 제작 인원',
    producer: 'merrit',
    hubFolder: '바이럴',
    hotclipPrefix: '바이럴',
    hotclipSurge: true,
    defaultSink: true,
    steps: [
      { label: '1 · 뜨는 영상 찾기', members: ['hotclip', 'kivra'] },
      { label: '2 · 영상제작 하기', members: ['merrit'] },
    ],
  },
  {
    id: 'movie',
    label: '영화·드라마',
    staffLabel: '영드 제작 인원',
    producer: 'zorrow',
    hubFolder: '영화',
    hotclipPrefix: '영화',
    steps: [
      { label: '1 · 뜨는 영상 찾기', members: ['hotclip', 'kivra'] },
      { label: '2 · 원본 맡기기', members: ['nolwen'] },
      { label: '3 · 영상제작 하기', members: ['zorrow', 'quenna', 'plotpd'] },
      { label: '4 · 외주 프리랜서 제작팀', members: ['teodin'] },
    ],
    copyOverrides: movieCopy,
    screenOverrides: { hotclip: 'rights' },
  },
  {
    id: 'variety',
    label: '예능',
    staffLabel: '예능 제작 인원',
    producer: 'vadivuv',
    hubFolder: '예능',
    hotclipPrefix: '예능',
    archiveChannels: true,
    steps: [
      { label: '1 · 뜨는 영상 찾기', members: ['kivra'] },
      { label: '2 · 원본 맡기기', members: ['nolwen'] },
      { label: '3 · 영상제작 하기', members: ['vadivuv'] },
    ],
    copyOverrides: varietyCopy,
  },
  {
    id: 'issue',
    label: '인물이슈',
    staffLabel: '인물이슈 제작 인원',
    producer: 'issuepd',
    hubFolder: '인물이슈',
    hotclipPrefix: '인물이슈',
    steps: [
      { label: '1 · 레퍼런스 채널 기록', members: ['kivra'] },
      { label: '2 · 영상제작 하기', members: ['issuepd'] },
    ],
    copyOverrides: issueCopy,
  },
  {
    id: 'shopping',
    label: '쇼핑',
    staffLabel: '쇼핑 제작 인원',
    producer: 'shoppd',
    hubFolder: '쇼핑',
    hotclipPrefix: '쇼핑',
    steps: [
      { label: '1 · 레퍼런스 채널 기록', members: ['kivra'] },
      { label: '2 · 영상제작 하기', members: ['shoppd', 'shoppd2'] },
    ],
    copyOverrides: shoppingCopy,
  },
  {
    id: 'longform',
    label: '롱폼 해외반응',
    staffLabel: '해외반응 제작 인원',
    producer: 'marlo',
    hubFolder: '해외반응',
    hotclipPrefix: '해외반응',
    folderForm: 'mixed',
    steps: [
      { label: '1 · 뜨는 영상 찾기', members: ['hotclip', 'kivra'] },
      { label: '2 · 영상제작 하기', members: ['marlo', 'kembo'] },
    ],
    copyOverrides: longformCopy,
    screenOverrides: { hotclip: 'scout' },
  },
]
