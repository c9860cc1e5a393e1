import { lazy } from 'react'
import { longformPd, reviewPd } from '../../../common/staff/desk-roles.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isMemberBusy } from '../../office/state/member-busy.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { cutOffWork } from './run/cut-off-work.ts'
import { withWriterLine, writerLogLine } from './writer-log.ts'

/**
 * The desks that make long videos from a source to a finished draft: out of vlogs, and reviews of films.
 *
 *     vlog/        the vlog desk's screen: the order, the work, what came of it
 *     review/      the film review's desk
 *     source/      the link or file that a video is made of, and whether it can be had
 *     style/       channel name, logo, subtitles and voice, as the channel's profile keeps them
 *     run/         what an order sets off: the script is written, then voice and draft are made
 *     delivery/    the draft on its way into CapCut or Premiere
 *     completion/  the finished video's texts, thumbnail, recordings and bill
 *     reopening/   a stored project back on the desk
 */
export const longformDesk: DeskKind = {
  Screen: lazy(() => import('./longform-room.tsx')),
  Panel: lazy(() => import('./longform-panel.tsx')),
  layout: { anewFor: ['member'] },
  atWork: { title: '롱폼 만드는 중', detail: productionDetail },
  isBusy: (context, member) => isMemberBusy(context.member(member)),
  howToStop: (context, member) => (context.member(member).stage === 'making' ? () => context.runs.drop(member) : null),
  projectOn: (context, member) => context.member(member).lfProjectId,
  land: async (opening) => {
    const { landLongform, landReview } = await import('./reopening/land-longform.ts')
    return opening.opened.member === reviewPd ? landReview(opening) : landLongform(opening)
  },
  follow: (context) => {
    for (const member of [longformPd, reviewPd]) void joinEarlierWork(context, member)
    return context.bridge.onLongformAgent((event) =>
      context.change((state) => withWriterLine(state, writerLogLine(event))),
    )
  },
}

/** What was ordered before the page was loaded anew is still being made: the desk shows it, and what comes of it. */
async function joinEarlierWork(context: DeskContext, member: string): Promise<void> {
  const left = await context.bridge.longformTakeUp({ member }).catch(() => null)
  if (!left) return
  // Whoever has opened a project meanwhile knows already, and keeps it.
  const { lfPhase, lfProjectId } = context.member(member)
  if (left.isCutOff && lfPhase === 'idle' && !lfProjectId) context.patch(member, cutOffWork(member))
  if (left.works.length === 0) return
  const { joinWork } = await import('./run/join-work.ts')
  for (const work of left.works) void joinWork(context, work)
}
