import { recordOf, trimmedText } from '../../../../common/json-fields.ts'
import { newPiece } from '../../../../common/longform/piece-facts.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { mayWriteAnew } from '../../../longform/making/existing-script.ts'
import { makePiece, prepareVideo } from '../../../longform/making/make-piece.ts'
import { cutOffText } from '../../../longform/making/piece-texts.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { runMemberTask } from '../../../office/actions/member-task.ts'
import { giveOrder, type OrderWays } from '../../../office/actions/orders.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { cardDesk } from './card-desk.ts'
import { channelSetupMissingBeforeScript } from './missing-setup.ts'

export interface WriteOrder {
  readonly url: string
  /** A video on this computer, used instead of a download; empty without one. */
  readonly sourceFile: string
  readonly direction: string
}

/** Has a script written from a video, and the video assembled from it. */
export async function writeLongform(
  context: DeskContext,
  member: string,
  { direction, ...order }: WriteOrder,
): Promise<void> {
  const mayBegin = await runMemberTask(context, member, async (task) => {
    const refuse = (lfError: string) => {
      task.patch({ lfPhase: 'idle', lfError })
      return false
    }
    try {
      const signedOut = signInFirst(context)
      if (signedOut) return refuse(signedOut)
      const profile = await context.bridge.getLongformProfile(member)
      if (task.isStale()) return false
      if (!profile) return refuse(channelSetupMissingBeforeScript)
      return await mayWriteAnew(context, task, order.url)
    } catch (error) {
      return refuse(taskErrorText(error).text)
    }
  })
  if (!mayBegin) return
  context.tokens.releaseProjectToken(member)
  const wish = { ...order, note: direction.trim(), skillsOnce: [] }
  await giveOrder(context, vlogPieceOrder, member, { ...newPiece, wish })
}

/** Makes the video from the script that lies in the folder, or goes on where an earlier run ended. */
export async function assembleLongform(context: DeskContext, member: string): Promise<void> {
  const { lfDir: dir, lfRestore, lfProjectId: projectId, lfOpenToken: openToken } = context.member(member)
  if (!dir || lfRestore?.mode === 'view' || lfRestore?.sourceMissing) return
  const order = await runMemberTask(context, member, async (task) => {
    const desk = cardDesk(context, task)
    const request = await prepareVideo(context, desk, dir)
    return request && { ...newPiece, place: { dir, projectId, openToken }, script: desk.script(), request }
  })
  if (order) await giveOrder(context, vlogPieceOrder, member, order)
}

export const vlogPieceOrder: OrderWays<'vlogPiece'> = {
  kind: 'vlogPiece',
  carryOut: (context, task) => {
    const { member, startedAt, facts } = task
    const { place, script, wish } = facts
    if (place && context.member(member).lfDir !== place.dir) {
      const { dir: lfDir, openToken: lfOpenToken } = place
      const { cost: lfWriteCost, writeSec: lfWriteSec } = script
      if (lfOpenToken) context.tokens.hold(member, lfOpenToken)
      task.patch({ ...longformStateDefaults, lfDir, lfOpenToken, lfStartedAt: startedAt, lfWriteCost, lfWriteSec })
    }
    const writeMs = wish && script.writeSec !== null ? script.writeSec * 1_000 : 0
    return makePiece(context, cardDesk(context, task, startedAt + writeMs), task)
  },
  cutOff: ({ member: workOf, patch }, { member }) => {
    // Whoever has opened a project meanwhile knows already, and keeps it. The link stands in its field until it is made.
    const { lfPhase, lfProjectId } = workOf(member)
    if (lfPhase === 'idle' && !lfProjectId) patch(member, { lfError: cutOffText })
  },
}

/** The desk is free at once; the writer ends at its next step. */
export function cancelLongformWrite({ runs, patch }: DeskContext, member: string): void {
  runs.drop(member, 'longform_prepare')
  patch(member, { lfPhase: 'idle', lfError: null })
}

/** The folder of the project that lies on the desk. */
export async function revealLongformProject({ bridge, member: workOf, choose }: DeskContext, member: string) {
  const projectId = workOf(member).lfProjectId
  if (!projectId) return
  const answer = recordOf(await bridge.projectsReveal({ projectId }).catch(() => null))
  if (answer.ok !== false) return
  await choose({
    title: '폴더를 열 수 없어요',
    body: trimmedText(answer.message) || trimmedText(answer.reason),
    choices: [{ key: 'close', label: '닫기' }],
  })
}
