import { keyKeeper } from '../../../common/staff/desk-roles.ts'
import { apiKeysTabId, defaultOfficeTab, officeTabs } from '../../../common/staff/office-config.ts'
import { type DepartmentTab, overridesOf, visibleEntries } from '../../../common/staff/office-tabs.ts'
import type { ProductionCategory } from '../../../common/staff/production-categories.ts'
import { rosterFromAccount, type SidebarGroup, sidebarGroupsFor } from '../../../common/staff/sidebar-groups.ts'
import type { CopyOverrides, ScreenOverrides } from '../../../common/staff/staff-entry.ts'

/** A tab of the office with everything that differs from the others while it is open. */
export interface Department {
  readonly tab: DepartmentTab
  readonly category: ProductionCategory | null
  readonly groups: readonly SidebarGroup[]
  readonly copy: CopyOverrides
  readonly screens: ScreenOverrides
}

const departments = new WeakMap<DepartmentTab, Department>()

function departmentOf(tab: DepartmentTab): Department {
  const known = departments.get(tab)
  if (known) return known
  const { category } = tab
  const groups = sidebarGroupsFor(rosterFromAccount(), category, tab.sidebar)
  const department = { tab, category, groups, ...overridesOf(tab) }
  departments.set(tab, department)
  return department
}

/** Every signed-in user sees all tabs; those under development carry a badge. */
export function shownTabs(): readonly DepartmentTab[] {
  return visibleEntries(officeTabs(), true)
}

/** The department of that tab, and the default one for a tab that nobody sees. */
export function openDepartment(tabId: string): Department {
  const tab = shownTabs().find((shown) => shown.id === tabId) ?? defaultOfficeTab()
  if (!tab) throw new Error('the office has no tabs')
  return departmentOf(tab)
}

export function worksIn(department: Department, member: string): boolean {
  if (department.groups.some((group) => group.members.some((id) => id === member))) return true
  // The developer takes keys whether or not the sidebar lists them.
  return member === keyKeeper && department.tab.id === apiKeysTabId()
}

/** A department where the user can meet the member: the open one if possible. */
export function departmentWith(member: string, openTabId: string): Department | null {
  const open = openDepartment(openTabId)
  if (worksIn(open, member)) return open
  return (
    shownTabs()
      .map(departmentOf)
      .find((department) => worksIn(department, member)) ?? null
  )
}

/** Where the members explain their work instead of doing it. */
export function classDepartment(): Department {
  const classes = shownTabs()
    .map(departmentOf)
    .find((department) => !department.category && department.screens.hadric === 'manual')
  return classes ?? openDepartment('')
}
