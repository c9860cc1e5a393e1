import { recordOf, trimmedText } from '../../../../common/json-fields.ts'
import type { AssemblyUnderWay, ScriptUnderWay } from '../../../../common/longform/work-under-way.ts'
import { ignoreFailure } from '../../../kit/desktop-context.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import { mayWriteAnew } from '../../../longform/making/existing-script.ts'
import { finishPiece, goOnWithPiece, makePiece } from '../../../longform/making/make-piece.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { runMemberTask } from '../../../office/actions/member-task.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { earlierScript } from '../reopening/restored-longform.ts'
import { writerLogLine } from '../writer-log.ts'
import { cardDesk } from './card-desk.ts'
import { channelSetupMissingBeforeScript } from './missing-setup.ts'

export interface WriteOrder {
  readonly url: string
  /** A video on this computer, used instead of a download; empty without one. */
  readonly sourceFile: string
  readonly direction: string
}

/** Has a script written from a video, and the video assembled from it. */
export function writeLongform(
  context: DeskContext,
  member: string,
  { direction, ...order }: WriteOrder,
): Promise<void> {
  return runMemberTask(context, member, async (task) => {
    const refuse = (lfError: string) => task.patch({ lfPhase: 'idle', lfError })
    try {
      const signedOut = signInFirst(context)
      if (signedOut) return refuse(signedOut)
      const profile = await context.bridge.getLongformProfile(member)
      if (task.isStale()) return
      if (!profile) return refuse(channelSetupMissingBeforeScript)
      if (!(await mayWriteAnew(context, task, order.url))) return
      context.tokens.releaseProjectToken(member)
      const wish = { ...order, note: direction.trim(), skillsOnce: [] }
      await makePiece(context, cardDesk(context, task), { wish })
    } catch (error) {
      refuse(taskErrorText(error).text)
    }
  })
}

/** Makes the video from the script that lies in the folder, or goes on where an earlier run ended. */
export async function assembleLongform(context: DeskContext, member: string): Promise<void> {
  const { lfDir, lfRestore } = context.member(member)
  if (!lfDir || lfRestore?.mode === 'view' || lfRestore?.sourceMissing) return
  await runMemberTask(context, member, (task) => finishPiece(context, cardDesk(context, task), lfDir))
}

/** Goes on with what was ordered before the page was loaded anew. */
export function joinLongform(context: DeskContext, work: ScriptUnderWay | AssemblyUnderWay): Promise<void> {
  const { member, dir, startedAt, project } = work
  return runMemberTask(context, member, async (task) => {
    context.tokens.hold(member, project.openToken)
    const place = { lfDir: dir, lfOpenToken: project.openToken, lfStartedAt: startedAt }
    if (work.kind === 'assembly') task.patch({ ...longformStateDefaults, ...place, ...earlierScript(work.script) })
    const going = goOnWithPiece(context, cardDesk(context, task, startedAt), work)
    if (work.kind === 'script' && work.lastNews) task.patch({ lfAgentLog: [writerLogLine(work.lastNews)] })
    await going
  })
}

/** The desk is free at once; the writer ends at its next step. */
export function cancelLongformWrite({ bridge, patch }: DeskContext, member: string): void {
  ignoreFailure(bridge.longformWriteCancel())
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
