import { recordOf, trimmedText } from '../../../../common/json-fields.ts'
import type { WriterEvent, WriterResult } from '../../../../common/longform/job-records.ts'
import type { ScriptUnderWay } from '../../../../common/longform/work-under-way.ts'
import { longformHeroId } from '../../../../common/staff/member-kinds.ts'
import { ignoreFailure } from '../../../kit/desktop-context.ts'
import { brokeOff } from '../../../kit/error-text.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import { keepText, textTaken, unfinishedText } from '../../../kit/unfinished-texts.ts'
import { wholePercent } from '../../../kit/whole-percent.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { type MemberTask, runMemberTask } from '../../../office/actions/member-task.ts'
import { signInFirst } from '../../../office/actions/sign-in-first.ts'
import { longformStateDefaults } from '../../../office/state/member-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { orderFields } from '../source/order-fields.ts'
import { writerLogLine } from '../writer-log.ts'
import { scriptAfterAll } from './after-disconnect.ts'
import { assembleLongform } from './assemble-longform.ts'
import { mayWriteAnew } from './existing-script.ts'
import { channelSetupMissingBeforeScript } from './missing-setup.ts'
import { pieceNotes } from './piece-notes.ts'
import { whyNotWritten } from './why-not-written.ts'

export interface WriteOrder {
  readonly url: string
  /** A video on this computer, used instead of a download; empty without one. */
  readonly sourceFile: string
  readonly direction: string
}

/** Has a script written from a video, and the video assembled from it. */
export function writeLongform(context: DeskContext, member: string, order: WriteOrder): Promise<void> {
  return runWriting(context, member, (task) => writePiece(context, task, order))
}

/** Goes on with a script that was ordered before the page was loaded anew. */
export function joinWriting(context: DeskContext, script: ScriptUnderWay): Promise<void> {
  const { member, dir, run_token, startedAt, order, lastNews } = script
  const { openToken } = script.project
  return runWriting(context, member, (task) => {
    context.tokens.hold(member, openToken)
    return writeInProject(context, task, { dir, openToken, startedAt, lastNews }, order, () =>
      context.bridge.longformScriptOutcome({ run_token }),
    )
  })
}

function runWriting(context: DeskContext, member: string, write: (task: MemberTask) => Promise<void>): Promise<void> {
  return runMemberTask(context, member, async (task) => {
    const notes = pieceNotes.of(member)
    notes.stopAsked = false
    try {
      await write(task)
    } catch (error) {
      if (task.isStale()) return
      const { text } = taskErrorText(error)
      const interrupted = '대본 쓰기가 중간에 끊겼어요 — 다시 맡기면 받아 둔 재료부터 이어 가요.'
      // A download still runs to its end after a stop, and nobody waits for it any more.
      const lfError = notes.stopAsked ? null : brokeOff(error) ? interrupted : text
      task.patch({ lfPhase: 'idle', lfError })
    }
  })
}

async function writePiece(context: DeskContext, task: MemberTask, order: WriteOrder): Promise<void> {
  const { bridge, tokens, now } = context
  const { member } = task
  const signedOut = signInFirst(context)
  if (signedOut) return task.patch({ lfPhase: 'idle', lfError: signedOut })
  const { url, sourceFile, direction } = order
  const profile = await bridge.getLongformProfile(longformHeroId(member))
  if (task.isStale()) return
  if (!profile) return task.patch({ lfPhase: 'idle', lfError: channelSetupMissingBeforeScript })
  if (!(await mayWriteAnew(context, task, url))) return

  tokens.releaseProjectToken(member)
  const project = await bridge.longformNewProject({ member: 'marlo' })
  if (task.isStale()) {
    // Nobody will ever see the project, so it doesn't stay open.
    if (project.openToken) ignoreFailure(bridge.projectsClose({ t: project.openToken }))
    return
  }
  if (project.openToken) tokens.hold(member, project.openToken)
  const { dir, openToken = null } = project
  ledgerBook.resetPieceCost(member)
  const note = direction.trim()
  await writeInProject(context, task, { dir, openToken, startedAt: now() }, { sourceFile, note }, () =>
    bridge.longformWrite({ dir, url, ...(sourceFile && { sourceFile }), ...(note && { note }) }),
  )
}

interface WritingPlace {
  readonly dir: string
  readonly openToken: string | null
  readonly startedAt: number
  /** Of a script that an earlier page has ordered. */
  readonly lastNews?: WriterEvent | null | undefined
}

/** Shows the writing on the desk, and has the video assembled when the script is there. */
async function writeInProject(
  context: DeskContext,
  task: MemberTask,
  { dir, openToken, startedAt, lastNews }: WritingPlace,
  { sourceFile, note }: Pick<ScriptUnderWay['order'], 'sourceFile' | 'note'>,
  write: () => Promise<WriterResult>,
): Promise<void> {
  const { bridge, now } = context
  const { member } = task
  task.patch({
    ...longformStateDefaults,
    lfDir: dir,
    lfPhase: 'writing',
    lfOpenToken: openToken,
    lfStartedAt: startedAt,
    lfAgentLog: lastNews ? [writerLogLine(lastNews)] : [],
  })
  const notes = pieceNotes.of(member)
  const ledger = ledgerBook.ofThisAccount()
  const written = await task.call(
    'longform_prepare',
    () => scriptAfterAll(bridge, member, write()),
    ({ percent, detail }) => ({
      lfPrepPct: wholePercent(percent),
      ...(typeof detail === 'string' && { lfPrepDetail: detail }),
    }),
  )
  const { costUsd: usd = 0, turns, tokensIn, tokensOut, model } = written
  // What was spent is spent, whatever became of the script.
  ledger.addPieceUsd(member, usd)
  // The script of a project that was opened meanwhile has a cost of its own.
  if (!task.isStale()) Object.assign(notes, { writeUsd: usd, isWriteUnbooked: false })
  if (written.ok) {
    const direction = { desk: member, field: orderFields.direction }
    textTaken({ desk: member, field: orderFields.sourceFile }, sourceFile)
    if (unfinishedText(direction).trim() === note) keepText(direction, '')
  }
  if (task.isStale()) return
  if (!written.ok) {
    return task.patch({ lfPhase: 'idle', lfError: `대본을 완성하지 못했어요 — ${whyNotWritten(written.summary)}` })
  }
  notes.writeMs = now() - startedAt
  task.patch({
    lfWriteCost: {
      usd,
      ...(turns !== undefined && { turns }),
      ...(tokensIn !== undefined && { tokensIn }),
      ...(tokensOut !== undefined && { tokensOut }),
      ...(model !== undefined && { model }),
    },
  })
  const probe = await bridge.longformProbe({ dir }).catch((error: unknown) => {
    task.patch({ lfPhase: 'idle', lfProbe: null, lfError: taskErrorText(error).text })
    return null
  })
  if (!probe || task.isStale()) return
  // A stop in the script's last moment holds: no paid assembly follows it.
  if (notes.stopAsked) return task.patch({ lfPhase: 'idle', lfProbe: probe })
  if (!probe.ok) {
    const lfError = `대본은 나왔는데 빠진 파일이 있어요: ${probe.missing.join(', ')}`
    return task.patch({ lfPhase: 'idle', lfProbe: probe, lfError })
  }
  task.patch({ lfPhase: 'idle', lfProbe: probe })
  await assembleLongform(context, member, { dir, probe, fromWrite: true })
}

/** The desk is free at once; the writer ends at its next step. */
export function cancelLongformWrite({ bridge, patch }: DeskContext, member: string): void {
  pieceNotes.of(member).stopAsked = true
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
