import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../../office/actions/orders.ts'
import type { LibraryPick } from '../../../office/state/member-state.ts'
import { draftCache } from '../../../production/draft/production-stores.ts'
import { scheduleProjectSave } from '../../../production/saving/project-saving.ts'
import { scriptsOrder } from '../../../script-workspace/writing/write-scripts.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { searchOriginal, settleOriginal } from './original-search.ts'

/** Looks for the original again: everywhere, or in the film that the user picked now. */
export async function rematchOriginal(context: DeskContext, member: string, pick: 'auto' | LibraryPick): Promise<void> {
  const { srcUrl, origMatching, origRematch } = context.member(member)
  if (!srcUrl?.trim() || origMatching || origRematch) return
  if (pick !== 'auto') context.patch(member, { origPick: pick })
  await giveOrder(context, matchOrder, member, {
    films: pick === 'auto' ? [] : [pick],
    isAgain: true,
    isWriting: false,
  })
}

/** Takes up the match that was running when the project was saved last. */
export async function resumeRemakeMatch(context: DeskContext, member: string): Promise<void> {
  const { srcUrl, extract, remakeWork, ...work } = context.member(member)
  const isStalled = work.rmMatchStalled && !work.origMatching && !work.origRematch
  if (!srcUrl?.trim() || !extract || !isStalled || remakeDeskOf(member).scenes !== 'original') return
  await giveOrder(context, matchOrder, member, { films: remakeWork?.files ?? [], isAgain: false, isWriting: false })
}

/** The search for the scenes of a script that lies on the desk. */
export const matchOrder: OrderWays<'match'> = {
  kind: 'match',
  isInProject: true,
  carryOut: search,
  // The reopened project says so itself, and offers to go on.
  cutOff: () => undefined,
}

async function search(context: DeskContext, task: OrderTask<'match'>): Promise<void> {
  const { member, startedAt, facts } = task
  const { srcUrl, extract, remakeSrt: srtPath } = context.member(member)
  const url = srcUrl?.trim()
  if (!url) return
  const writing = facts.isWriting && extract && !draftCache.get(extract)?.scripts
  const scripts = writing ? scriptsOrder.carryOut(context, { ...task, facts: {} }) : null
  task.patch({
    prodError: null,
    origError: null,
    ...(facts.isAgain
      ? { origRematch: true }
      : { origMatching: true, rmMatchStalled: false, matchPct: 0, matchDetail: null, matchStartedAt: startedAt }),
  })
  scheduleProjectSave(member)
  const wanted = { url, extract, films: facts.films, srtPath }
  await settleOriginal(context, task, wanted, searchOriginal(context, task, wanted))
  await scripts
}
