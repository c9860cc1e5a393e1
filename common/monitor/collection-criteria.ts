import { formsOf, type HubState } from './hub-state.ts'
import type { FolderCriterion, MonitorCriterion } from './monitor-records.ts'

/** Takes in every video of a channel. */
export const takeAllCriteria: readonly FolderCriterion[] = [{ withinDays: 3_650, minViews: 0 }]

/** What a channel collects: its folder's criteria, else the account's. */
export function effectiveCriteria(
  channelId: string,
  criteria: readonly MonitorCriterion[],
  hub: HubState | null,
): readonly MonitorCriterion[] {
  if (!hub) return criteria
  const folderId = Object.hasOwn(hub.channelFolder, channelId) ? hub.channelFolder[channelId] : undefined
  const folder = hub.folders.find(({ id }) => id === folderId)
  if (!folder) return criteria
  const forms = formsOf(folder.form)
  const own = Object.hasOwn(hub.folderCriteria, folder.id) ? hub.folderCriteria[folder.id] : undefined
  if (!own?.length) return criteria.filter(({ form }) => forms.includes(form))
  return own.flatMap(({ withinDays, minViews }) => forms.map((form) => ({ form, withinDays, minViews })))
}

/** Whether the new criteria can take a video that the old ones could not. */
export function criteriaWidened(before: readonly MonitorCriterion[], after: readonly MonitorCriterion[]): boolean {
  return after.some(
    (rule) =>
      !before.some(
        (old) => old.form === rule.form && old.withinDays >= rule.withinDays && old.minViews <= rule.minViews,
      ),
  )
}

/** One rule for each span of days, the mildest, with the longest span first; the fallback when there is none. */
export function normalizeCriteria(
  rules: readonly FolderCriterion[],
  fallback: readonly FolderCriterion[],
): readonly FolderCriterion[] {
  const mildest = new Map<number, number>()
  for (const { withinDays, minViews } of rules) {
    mildest.set(withinDays, Math.min(minViews, mildest.get(withinDays) ?? Number.POSITIVE_INFINITY))
  }
  const kept = [...mildest].map(([withinDays, minViews]) => ({ withinDays, minViews }))
  return kept.length > 0 ? kept.sort((one, other) => other.withinDays - one.withinDays) : copyCriteria(fallback)
}

export const copyCriteria = (rules: readonly FolderCriterion[]): readonly FolderCriterion[] =>
  rules.map(({ withinDays, minViews }) => ({ withinDays, minViews }))
