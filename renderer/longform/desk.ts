import { lazy } from 'react'
import { ignoreFailure } from '../kit/desktop-context.ts'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { isMemberBusy } from '../office/state/member-busy.ts'
import { withWriterLine, writerLogLine } from './writer-log.ts'

/** The desks that make long videos from a source to a finished draft. */
export const longformDesk: DeskKind = {
  Panel: lazy(() => import('./longform-panel.tsx')),
  layout: { anewFor: ['member'] },
  isBusy: (context, member) => isMemberBusy(context.member(member)),
  howToStop: ({ bridge, member: workOf }, member) => {
    const { stage, lfDir: dir } = workOf(member)
    return stage === 'making' && dir ? () => ignoreFailure(bridge.longformExecuteCancel({ dir })) : null
  },
  projectOn: (context, member) => context.member(member).lfProjectId,
  follow: ({ bridge, change }) =>
    bridge.onLongformAgent((event) => change((state) => withWriterLine(state, writerLogLine(event)))),
}
