import type { WorkspaceStore } from '../state/workspace-store.ts'
import { OwnerCard } from './owner-card.tsx'
import type { OwnerLabel } from './owner-label.ts'
import { RecentProjectsSection } from './recent-projects-panel.tsx'
import type { SidebarItemGroup } from './sidebar-items.ts'
import { StaffList } from './staff-list.tsx'
import styles from './staff-sidebar.module.css'

interface StaffSidebarProps {
  readonly owner: OwnerLabel
  readonly ownerEditorOpen: boolean
  readonly onEditOwner: (() => void) | undefined
  readonly staffLabel: string | undefined
  /** None while the studio is open. */
  readonly groups: readonly SidebarItemGroup[]
  readonly openMember: string
  readonly office: WorkspaceStore['shown']
  readonly onSelect: (member: string) => void
  readonly recent: Parameters<typeof RecentProjectsSection>[0]
}

/** The owner, the staff of the open tab, and what they made last. */
export function StaffSidebar(props: StaffSidebarProps) {
  return (
    <div className={styles.sidebar}>
      <OwnerCard owner={props.owner} selected={props.ownerEditorOpen} onOpen={props.onEditOwner} />
      <StaffList
        label={props.staffLabel}
        groups={props.groups}
        openMember={props.openMember}
        noSelection={props.ownerEditorOpen}
        office={props.office}
        onSelect={props.onSelect}
      />
      <RecentProjectsSection {...props.recent} />
    </div>
  )
}
