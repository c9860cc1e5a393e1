import { builtinTeamTabs, devOnlyMembers } from './office-tabs.ts'
import { staffById } from './staff-roster.ts'

const shownMembers: ReadonlySet<string> = new Set(
  builtinTeamTabs
    .flatMap(({ sidebar, category }) => [...(sidebar ?? []), ...(category?.steps ?? [])])
    .flatMap(({ members }) => members),
)

/** How texts name those of the members whom every user meets: without the "PD" behind the name. */
export const staffDisplayNames = (members: readonly string[]): readonly string[] =>
  members
    .filter((id) => shownMembers.has(id) && !devOnlyMembers.some((hidden) => hidden === id))
    .map((id) => (staffById(id)?.name ?? id).replace(/\s*PD$/, ''))
