import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { joinMemberTask } from '../../../office/actions/member-task.ts'
import type { LibraryPick } from '../../../office/state/member-state.ts'
import { scheduleProjectSave } from '../../../production/saving/project-saving.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { searchOriginal, settleOriginal, type WantedOriginal } from './original-search.ts'

/** Looks for the original again: everywhere, or in the film that the user picked now. */
export async function rematchOriginal(context: DeskContext, member: string, pick: 'auto' | LibraryPick): Promise<void> {
  const { srcUrl, extract, remakeSrt, origMatching, origRematch } = context.member(member)
  const url = srcUrl?.trim()
  if (!url || origMatching || origRematch) return
  const films = pick === 'auto' ? [] : [pick]
  context.patch(member, {
    origRematch: true,
    prodError: null,
    origError: null,
    ...(pick !== 'auto' && { origPick: pick }),
  })
  await search(context, member, { url, extract, films, srtPath: remakeSrt })
}

/** Takes up the match that was running when the project was saved last. */
export async function resumeRemakeMatch(context: DeskContext, member: string): Promise<void> {
  const { srcUrl, extract, remakeSrt, remakeWork, ...work } = context.member(member)
  const url = srcUrl?.trim()
  const isStalled = work.rmMatchStalled && !work.origMatching && !work.origRematch
  if (!url || !extract || !isStalled || remakeDeskOf(member).scenes !== 'original') return
  context.patch(member, {
    origMatching: true,
    rmMatchStalled: false,
    origError: null,
    prodError: null,
    matchPct: 0,
    matchDetail: null,
    matchStartedAt: context.now(),
  })
  await search(context, member, { url, extract, films: remakeWork?.files ?? [], srtPath: remakeSrt })
}

function search(context: DeskContext, member: string, wanted: WantedOriginal): Promise<void> {
  scheduleProjectSave(member)
  return joinMemberTask(context, member, (task) =>
    settleOriginal(context, task, wanted, searchOriginal(context, task, wanted)),
  )
}
