import type { DepartmentTab, DepartmentTabGroup } from '../../../common/staff/office-tabs.ts'

type GroupedTab = Pick<DepartmentTab, 'id' | 'group'>

/** Neighbouring tabs that belong together. The studio's run holds no tab but the studio's own button. */
export interface DepartmentTabRun<Tab extends GroupedTab> {
  readonly key: string
  readonly label: string | null
  readonly tabs: readonly Tab[]
}

export const studioRunKey = 'studio'

/** The tab bar from left to right. The studio stands before the classes, or last where there are none. */
export function departmentTabRuns<Tab extends GroupedTab>(
  tabs: readonly Tab[],
  groups: readonly DepartmentTabGroup[],
): DepartmentTabRun<Tab>[] {
  const runs: { key: string; label: string | null; tabs: Tab[] }[] = []
  for (const tab of tabs) {
    const key = tab.group ?? tab.id
    const last = runs.at(-1)
    if (last?.key === key) last.tabs.push(tab)
    else runs.push({ key, label: groups.find((group) => group.id === tab.group)?.label ?? null, tabs: [tab] })
  }
  const classes = runs.findIndex((run) => run.key === 'education')
  runs.splice(classes < 0 ? runs.length : classes, 0, { key: studioRunKey, label: null, tabs: [] })
  return runs
}
