/*
 * Works out a desk's place from its member and tab. The tab's category wins over the member's own
 * scope; with neither, category is null and the desk isn't confined.
 */
import { activeStaff } from '../../../../common/staff/staff-roster.ts'
import type { Department } from '../../../office/state/department.ts'
import type { HubPlace } from './hub-record.ts'

/** What a member's desk shows on a tab of the office. */
export function hubPlaceOf(member: string, { category, screens }: Department): HubPlace {
  const { hubSrc, hubScope } = activeStaff(member)
  const scope = hubScope && { id: hubScope.categoryId, hubFolder: hubScope.folder }
  return {
    member,
    source: hubSrc ?? null,
    category: category ?? scope ?? null,
    hasOwnRightsDesk: Object.values(screens).includes('rights'),
  }
}
