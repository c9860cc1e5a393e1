import { classCopy } from './category-copy.ts'
import type { MemberId } from './member-ids.ts'
import { builtinCategories, type ProductionCategory } from './production-categories.ts'
import { type SidebarGroup, supportSidebar } from './sidebar-groups.ts'
import type { CopyOverrides, ScreenOverrides } from './staff-entry.ts'

/** The office is a row of department tabs, each with its own sidebar. */
export interface DepartmentTab {
  readonly id: string
  readonly label: string
  /** The labelled run of tabs it belongs to, or null when it stands alone. */
  readonly group: TabGroupId | null
  readonly icon?: string
  readonly category: ProductionCategory | null
  readonly sidebar?: readonly SidebarGroup[]
  readonly copyOverrides?: CopyOverrides
  readonly screenOverrides?: ScreenOverrides
  /** Both only after a tab-visibility document gave them: whether the tab carries the badge, and who may see it. */
  readonly visibility?: TabVisibility
  readonly access?: TabAccess
}

export type TabGroupId = 'production' | 'freelance' | 'education'
export type TabVisibility = 'hidden' | 'public'
export type TabAccess = 'hidden' | 'view' | 'use'

export interface DepartmentTabGroup {
  readonly id: TabGroupId
  readonly label: string
}

export const builtinTabGroups: readonly DepartmentTabGroup[] = [
  { id: 'production', label: '영상제작' },
  { id: 'freelance', label: '외주제작' },
  { id: 'education', label: '교육' },
]

export const defaultTabId = 'support'

/** Tabs that only accounts with preview see, unless a tab-visibility document opens them. */
export const hiddenTabIds: readonly string[] = ['pobbin']

/** Desks that are still being developed. Only accounts with preview see them, with the badge "개발중". */
export const devOnlyMembers: readonly MemberId[] = ['teodin', 'kembo', 'plotpd', 'shoppd2']

const categoryTabs: readonly DepartmentTab[] = builtinCategories.map((category) => ({
  id: category.id,
  label: category.label,
  group: category.id === 'longform' ? 'freelance' : 'production',
  category,
}))

export const builtinTeamTabs: readonly DepartmentTab[] = [
  { id: defaultTabId, label: '경영지원', group: null, icon: '🏢', category: null, sidebar: supportSidebar },
  ...categoryTabs,
  {
    id: 'edu',
    label: 'TLW클래스',
    group: 'education',
    category: null,
    sidebar: [{ label: '프로그램 교육', members: ['hadric'] }],
    copyOverrides: classCopy,
    screenOverrides: { ferrin: 'manual', hadric: 'manual', nolwen: 'manual' },
  },
  {
    id: 'pobbin',
    label: 'Pobbin',
    group: null,
    icon: '💬',
    category: null,
    sidebar: [
      { label: '바로가기', members: ['kivra2'] },
      { label: '한국', members: ['scoutkr', 'pobbin'] },
      { label: '베트남', members: ['scoutvn', 'pobbinvn'] },
      { label: '대만', members: ['scouttw', 'pobbintw'] },
      { label: '일본', members: ['scoutjp', 'pobbinjp'] },
    ],
  },
]

/** The words and desks that differ while the tab is open: its category's where it has one, else its own. */
export function overridesOf(tab: DepartmentTab): { readonly copy: CopyOverrides; readonly screens: ScreenOverrides } {
  return {
    copy: tab.category?.copyOverrides ?? tab.copyOverrides ?? {},
    screens: tab.category?.screenOverrides ?? tab.screenOverrides ?? {},
  }
}

/** The tabs that an account may see. Hiding all of them hides none, so that nobody stands before an empty office. */
export function visibleEntries<Entry extends Pick<DepartmentTab, 'id' | 'access'>>(
  entries: readonly Entry[],
  showAll: boolean,
): readonly Entry[] {
  if (showAll) return entries
  const visible = entries.filter((entry) =>
    entry.access ? entry.access !== 'hidden' : !hiddenTabIds.includes(entry.id),
  )
  return visible.length > 0 ? visible : entries
}

/** Whether the tab carries the badge "개발중". Who may see it is another question. */
export function isHiddenEntry(entry: Pick<DepartmentTab, 'id' | 'visibility'>): boolean {
  return entry.visibility ? entry.visibility === 'hidden' : hiddenTabIds.includes(entry.id)
}
