import { decideProjectLanding } from '../../../longform/reopening/longform-landing.ts'
import { landOnDesk, type ProjectOpening } from '../../../office/projects/project-opening.ts'
import { reviewProjectLanding, reviewRestoredState, reviewSnapshots } from '../review/review-reopening.ts'
import { restoredLongformState } from './restored-longform.ts'

/** Puts a stored long video on its member's desk, as far as it had come. */
export function landLongform(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  const { member, openToken } = opened
  return landOnDesk(opening, () => {
    const landing = decideProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    const takeOver = () => {
      context.tokens.hold(member, openToken)
      context.patch(member, restoredLongformState(landing, opened, context.now()))
    }
    return { kind: 'land', takeOver }
  })
}

/** Puts a film review back on its desk; only finished episodes come back. */
export function landReview(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  const { projectId, member, openToken, mode } = opened
  return landOnDesk(opening, () => {
    const landing = reviewProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    const takeOver = () => {
      context.tokens.hold(member, openToken)
      reviewSnapshots.set(projectId, { snap: landing.snap, mode })
      context.patch(member, reviewRestoredState(landing, projectId, context.now()))
    }
    return { kind: 'land', takeOver }
  })
}
