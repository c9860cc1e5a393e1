import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import { adoptLinkMembers, recentProjectTexts as texts } from '../../../common/staff/recent-projects.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { BracketLink } from './bracket-link.tsx'
import styles from './recent-projects-panel.module.css'

interface EmptyRecentListProps {
  readonly members: readonly DeskMemberId[]
  readonly onAdopt: (member: DeskMemberId) => void
}

/** Desks that can take a folder in say so, for what is not in the list may still be on the disk. */
export function EmptyRecentList({ members, onAdopt }: EmptyRecentListProps) {
  const adopting = adoptLinkMembers(members)
  if (adopting.length === 0) return <p className={styles.empty}>{texts.listEmptyNewOnly}</p>
  return (
    <p className={styles.empty}>
      {`${texts.listEmpty} `}
      {adopting.map((member, index) => (
        <span key={member}>
          {index > 0 && ' · '}
          <BracketLink
            label={members.length > 1 ? `${texts.adopt} · ${staffById(member).name}` : texts.adopt}
            onClick={() => onAdopt(member)}
          />
        </span>
      ))}
    </p>
  )
}
