import { lazy } from 'react'
import { reviewPd } from '../../../common/staff/desk-roles.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isMemberBusy } from '../../office/state/member-busy.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { withWriterLine, writerLogLine } from './writer-log.ts'

/**
 * The desks that make long videos from a source to a finished draft: out of vlogs, and reviews of films. How that is done
 * they share with the chat PD, in `renderer/longform/`.
 *
 *     vlog/        the vlog desk's screen: the order, the work, what came of it
 *     review/      the film review's desk
 *     run/         what an order sets off, and how the cards show it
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
  follow: (context) =>
    context.bridge.onLongformAgent((event) => context.change((state) => withWriterLine(state, writerLogLine(event)))),
}
