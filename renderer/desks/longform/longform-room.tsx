import { reviewPd } from '../../../common/staff/desk-roles.ts'
import { clearDesk } from '../../office/actions/clear-desk.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { ProjectScreenBoundary } from '../../production/project-screen-boundary.tsx'
import { ReviewDesk } from './review/review-desk.tsx'
import { cancelLongformWrite } from './run/write-longform.ts'
import { LongformScreen } from './vlog/longform-screen.tsx'

/** A reopened project gets a screen of its own, which may fail without taking the office along. */
export default function LongformRoom({ desk }: { readonly desk: DeskViewModel }) {
  const { context } = useOfficeRoom()
  const { member, work } = desk
  const startOver = () => {
    // Nobody would be left to wait for the script, which goes on costing.
    if (work.lfPhase === 'writing') cancelLongformWrite(context, member)
    clearDesk(context, member)
  }
  return (
    <ProjectScreenBoundary key={work.lfRestoredAt} onReset={startOver}>
      {member === reviewPd ? <ReviewDesk desk={desk} /> : <LongformScreen desk={desk} />}
    </ProjectScreenBoundary>
  )
}
