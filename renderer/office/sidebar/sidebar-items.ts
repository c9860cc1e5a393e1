import { isPreviewGated } from '../../../common/staff/preview-gate.ts'
import type { SidebarGroup } from '../../../common/staff/sidebar-groups.ts'
import type { CopyOverrides } from '../../../common/staff/staff-entry.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'

/** A member in the sidebar. */
export interface SidebarMemberItem {
  readonly id: string
  readonly name: string
  /** What the member does, in the words of the open tab. */
  readonly tab: string
  readonly accent: string
  readonly accentText: string
  readonly freelance: boolean
  readonly adminOnly: boolean
  /** A colleague who shares the desk. */
  readonly dualFaceId: string | null
}

export interface SidebarItemGroup {
  readonly label: string
  readonly members: readonly SidebarMemberItem[]
}

export function sidebarItems(groups: readonly SidebarGroup[], copy: CopyOverrides): readonly SidebarItemGroup[] {
  return groups.map(({ label, members }) => ({
    label,
    members: members.map((id) => {
      const entry = staffById(id)
      return {
        id,
        name: entry.name,
        tab: copy[id]?.feat ?? entry.feat,
        accent: entry.accent,
        accentText: entry.accentText,
        freelance: entry.freelance === true,
        adminOnly: isPreviewGated(id),
        dualFaceId: entry.dualFaceId ?? null,
      }
    }),
  }))
}
