import { isRecord, listOf } from '../json-fields.ts'
import { createStore, type Store } from '../store.ts'
import {
  builtinTabGroups,
  builtinTeamTabs,
  type DepartmentTab,
  type DepartmentTabGroup,
  defaultTabId,
  type TabAccess,
  type TabVisibility,
} from './office-tabs.ts'
import type { ProductionCategory } from './production-categories.ts'
import { staffRoster } from './staff-roster.ts'

/** How the office is laid out at the moment: the built-in tabs, as a tab-visibility document may have adjusted them. */
export interface OfficeConfig {
  readonly groups: readonly DepartmentTabGroup[]
  readonly tabs: readonly DepartmentTab[]
}

export const builtinOfficeConfig: OfficeConfig = { groups: builtinTabGroups, tabs: builtinTeamTabs }

/** Lives as long as the window; an account change does not touch it. */
export const officeConfigStore: Store<OfficeConfig> = createStore(builtinOfficeConfig)

/** True once the first attempt to get a tab-visibility document has ended, whatever came of it. Never false again. */
const officeConfigSettled: Store<boolean> = createStore(false)

/** Whether the signed-in account may preview; screens show their administrator extras while it is on. */
export const adminView: Store<boolean> = createStore(false)

export const officeConfig = (): OfficeConfig => officeConfigStore.get()
export const officeTabs = (): readonly DepartmentTab[] => officeConfig().tabs
export const isOfficeConfigSettled = (): boolean => officeConfigSettled.get()
export const markOfficeConfigSettled = (): void => officeConfigSettled.set(true)
export const setAdminView = (on: boolean): void => adminView.set(on)

export function productionCategories(): readonly ProductionCategory[] {
  return officeTabs().flatMap((tab) => (tab.category ? [tab.category] : []))
}

export function findOfficeTab(id: string): DepartmentTab | undefined {
  return officeTabs().find((tab) => tab.id === id)
}

export function defaultOfficeTab(): DepartmentTab | undefined {
  return findOfficeTab(defaultTabId) ?? officeTabs()[0]
}

/** The category that takes what carries none. */
export function defaultSinkCategory(): ProductionCategory | undefined {
  const categories = productionCategories()
  return categories.find((category) => category.defaultSink) ?? categories[0]
}

/** The tab where keys are registered: the developer's. */
export function apiKeysTabId(): string {
  const tab = officeTabs().find(
    (candidate) => !candidate.category && candidate.sidebar?.some((group) => group.members.includes('hadric')),
  )
  return tab?.id ?? defaultTabId
}

/** Category ids that single desks are confined to. They count as known although no tab shows such a category. */
export const hubScopeCategoryIds: ReadonlySet<string> = new Set(
  staffRoster.flatMap((entry) => (entry.hubScope ? [entry.hubScope.categoryId] : [])),
)

/** Takes over a tab-visibility document; false when it says nothing, and then everything stays as it was. */
export function applyOfficeConfig(document: unknown): boolean {
  const entries = isRecord(document) ? listOf(document.tabs) : []
  if (entries.length === 0) return false
  const visibility = new Map<string, TabVisibility>()
  const access = new Map<string, TabAccess>()
  for (const entry of entries) {
    if (!isRecord(entry) || typeof entry.id !== 'string') continue
    const shown = tabVisibilities.find((known) => known === entry.visibility)
    const allowed = tabAccesses.find((known) => known === entry.access)
    if (shown) visibility.set(entry.id, shown)
    if (allowed) access.set(entry.id, allowed)
  }
  const tabs = builtinTeamTabs.map((tab): DepartmentTab => {
    const shown = visibility.get(tab.id)
    const allowed = access.get(tab.id)
    return { ...tab, ...(shown && { visibility: shown }), ...(allowed && { access: allowed }) }
  })
  officeConfigStore.set({ groups: builtinTabGroups, tabs })
  return true
}

const tabVisibilities: readonly TabVisibility[] = ['hidden', 'public']
const tabAccesses: readonly TabAccess[] = ['hidden', 'view', 'use']
