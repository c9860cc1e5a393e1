import { defaultSidebarGroups, keepMembers } from '../../../common/staff/sidebar-groups.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'

/** The company as the secretary introduces it: everybody but herself. */
export const orgChartGroups = keepMembers(defaultSidebarGroups, (member) => staffById(member).kind !== 'concierge')
