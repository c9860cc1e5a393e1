import type { gradeColours } from '../staff/channel-grade.ts'
import type { DeskStyleChips, FigureLines, FigurePose } from '../staff/figure-copy.ts'
import { viewTiers } from '../staff/video-tiers.ts'
import type { VideoForm } from './monitor-records.ts'

/** The fixed choices, groups and words of the hub's screens. */

const tierColour = (name: string): string => viewTiers.find((tier) => tier.name === name)?.c ?? '#8A8B93'

export const viewTierFilterChips = ['레전드', '초대박', '대박', '히트', '성공'].map((name) => ({
  name,
  c: tierColour(name),
}))

/** Columns that count a channel's newest videos by their view tiers. */
export interface TierGroup {
  readonly key: string
  readonly label: string
  readonly c: string
  /** No name stands for the videos below every tier. */
  readonly names: readonly string[]
}

const tierGroup = (label: string, names: readonly string[] = [label], c = tierColour(label)): TierGroup => ({
  key: label,
  label,
  c,
  names,
})

export const recentTierGroups: readonly TierGroup[] = [
  tierGroup('성공'),
  tierGroup('히트'),
  tierGroup('대박', ['대박', '초대박']),
  tierGroup('레전드'),
]

export const allTierGroups: readonly TierGroup[] = [
  tierGroup('부진', [], '#4a4b52'),
  tierGroup('관심'),
  ...recentTierGroups,
]

/** The newest videos, for the groups above, are those of so many days. */
export const tierWindowDays = 14

export const gradeFilterOrder = ['S', 'A', 'B', 'C', 'D'] as const satisfies readonly (keyof typeof gradeColours)[]

/** Channel figures are read for so many channels at once, once more soon after, and then again and again. */
export const snapshotBatchSize = 500
export const snapshotRetryMs = 35_000
export const snapshotRefreshMs = 5 * 60_000

export const channelSortOptions = [
  {
    id: 'group',
    title: '묶기',
    hint: '같은 것끼리 모아서 제목을 달아줘요',
    items: [{ key: 'lang', label: '언어별', ready: true }],
  },
  {
    id: 'form',
    title: '형식',
    hint: '고른 형식이 위로 · 나머지도 이어서 보여요',
    items: [
      { key: 'shortsFirst', label: '쇼츠', ready: true },
      { key: 'longFirst', label: '롱폼', ready: true },
    ],
  },
  {
    id: 'order',
    title: '순서',
    hint: '무엇을 기준으로 줄 세울지',
    items: [
      { key: 'newest', label: '최신 등록순', ready: true },
      { key: 'grade', label: '등급순 (S부터)', ready: true },
      { key: 'weekRev', label: '주간수익 높은순', ready: true },
      { key: 'revenue', label: '누적수익 높은순', ready: true },
      { key: 'surge', label: '조회수 떡상순', ready: false },
    ],
  },
] as const

export type ChannelSortKey = (typeof channelSortOptions)[number]['items'][number]['key']

const groupOfKey = (key: string) => channelSortOptions.find(({ items }) => items.some((item) => item.key === key))

export const sortOptionLabel = (key: string): string =>
  channelSortOptions.flatMap(({ items }) => [...items]).find((item) => item.key === key)?.label ?? ''

export const sortOptionGroup = (key: string): string => groupOfKey(key)?.id ?? ''

export const formOrders: Readonly<Record<'shortsFirst' | 'longFirst', readonly VideoForm[]>> = {
  shortsFirst: ['shorts', 'long'],
  longFirst: ['long', 'shorts'],
}

const fastLaneCategories: readonly string[] = ['longform', 'viral', 'movie']

/** Tabs that show the last known folders at once and read the new ones ahead of other calls. */
export const isFastLaneCategory = (categoryId: string): boolean => fastLaneCategories.includes(categoryId)

export const referenceFilterGroups = [
  {
    title: '나라',
    key: 'fCountry',
    chips: [
      { value: '한국', label: '🇰🇷 한국' },
      { value: '일본', label: '🇯🇵 일본' },
      { value: '미국', label: '🇺🇸 미국' },
    ],
  },
  {
    title: '장르',
    key: 'fGenre',
    chips: ['드라마', '예능', '심리/감동', '공포', '스포츠'].map((value) => ({ value, label: value })),
  },
  {
    title: '내 평가',
    key: 'fScore',
    chips: [
      { value: '강추', label: '⭐ 강추' },
      { value: '좋음', label: '👍 좋음' },
      { value: '참고', label: '🔖 참고' },
    ],
  },
] as const

export const scoreColor = (score: string | null): string =>
  ({ 강추: '#C6F82A', 좋음: '#9BD34A' })[score ?? ''] ?? '#4A4B52'

export type ReferenceItemAction = 'delete-mine' | 'hide-base' | 'delete-base'

/** What may be done to get rid of a saved reference. */
export function referenceItemActions(
  origin: 'mine' | 'base' | undefined,
  mayDeleteRecommended: boolean,
): readonly ReferenceItemAction[] {
  if (origin === 'mine') return ['delete-mine']
  return mayDeleteRecommended ? ['hide-base', 'delete-base'] : ['hide-base']
}

/** Everything that still waited in a queue was called off. */
export const cancelledAll = (cancelled: number, total: number): boolean => total > 0 && cancelled === total

/** The monitoring member stands whole and unframed in every pose. */
export const channelMonitorFigureImages: Readonly<Record<FigurePose, string>> = {
  point: 'kivra_full_point',
  think: 'kivra_full_point',
  radio: 'kivra_full_point',
  walk: 'kivra_full_point',
  cheer: 'kivra_full_point',
}

export const channelMonitorFigureLines: FigureLines = {
  idle: '담아두신 채널, 제가 계속 보고 있어요. 새 영상 뜨면 바로 담아둘게요!',
  script: '채널 목록 불러오는 중이에요, 잠깐만요!',
  match: '채널 돌면서 새 영상 있나 보고 있어요 📡',
  export: '정리해서 목록에 올리는 중이에요.',
  done: '새 영상 담아뒀어요! 마음에 드는 게 있나 보세요 👀',
  error: '수집을 잠깐 멈췄어요 — 화면 위 안내를 봐 주세요.',
}

export const channelMonitorDutyChips: DeskStyleChips = {
  label: '하는 일',
  chips: ['📡 채널 자동 수집', '🔥 떡상 감지'],
  desc: '담아두신 채널을 계속 돌면서 새 영상을 모으고, 잘 터진 영상에는 뱃지를 달아 드려요.',
}
