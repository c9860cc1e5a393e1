import type { ReactNode } from 'react'
import { greetingFor } from '../../../../common/staff/staff-entry.ts'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ownerTitle } from '../../../office/desk/owner-title.ts'
import { ProcessingCard } from '../../../office/desk/processing-card.tsx'
import { TeamHero } from '../../../office/desk/team-hero.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { memberImages } from '../../../staff-pictures/persona-images.ts'
import styles from './dormant-desk.module.css'

interface DormantDeskProps {
  readonly desk: DeskViewModel
  /** Where the member waits for something to work on. */
  readonly entry: ReactNode
  readonly result: ReactNode
}

/** One of three sections: what to work on, the work, what came of it. */
export function DormantDesk({ desk, entry, result }: DormantDeskProps) {
  const { context, session } = useOfficeRoom()
  const { persona, work } = desk
  const { portrait, face } = memberImages(desk.member)
  if (desk.busy) {
    return (
      <ProcessingCard
        face={face}
        title={desk.procTitle}
        coachLine={desk.coachLine}
        detail={desk.procDetail}
        percent={work.pct}
        onCancel={() => clearDesk(context, desk.member)}
      />
    )
  }
  if (work.stage === 'archive' || work.stage === 'dashboard') return <div className={styles.desk}>{result}</div>
  return (
    <div className={styles.desk}>
      <TeamHero
        portrait={portrait}
        face={face}
        greet={greetingFor(persona.greet, ownerTitle(session))}
        sub={persona.sub}
        name={persona.name}
      />
      {entry}
    </div>
  )
}
