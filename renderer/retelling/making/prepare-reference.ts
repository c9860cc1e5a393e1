import type { ShortReadingFacts } from '../../../common/issue/issue-orders.ts'
import { stampedName } from '../../../common/local-time-stamps.ts'
import { isWebLink } from '../../../common/search/web-link.ts'
import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { giveOrder, type OrderTask, type OrderWays } from '../../office/actions/orders.ts'
import { signInFirst } from '../../office/actions/sign-in-first.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { whyNoNarration } from '../../production/export/narration-key.ts'
import { putTypedBack, typedForShort } from '../link/typed-for-short.ts'
import { referenceToScript } from '../rules/reference-script.ts'
import type { LaneId, ShortBoard } from '../short-board.ts'
import { laneStyle, type ShortKind } from '../short-kind.ts'
import { jobIdOf } from './job-id.ts'
import { beginScript } from './script-work.ts'
import { beginRun, type StageCall, type StageRun, workThrough } from './stage-work.ts'
import { emptyDesk } from './start-over.ts'

type ReadingTask = OrderTask<'shortReading'>

/** Makes a fact card and a script to work on out of the link that was typed. */
export async function prepareReference(
  context: DeskContext,
  kind: ShortKind,
  mode: LaneId,
  allowsLong = false,
): Promise<void> {
  const { board, member } = kind.desk
  const typed = typedForShort(member)
  const problem = isWebLink(typed.url) ? signInFirst(context) : '유튜브 링크를 넣어 주세요.'
  if (problem) {
    patchStore(board, { error: problem })
    return
  }
  const { tone, targetSec } = board.get()
  await giveOrder(
    context,
    shortReadingOrder(() => kind),
    member,
    { ...typed, mode, tone, targetSec, allowsLong },
  )
}

const cutOffText = '레퍼런스를 읽다가 끊겼어요 — 링크는 그대로 있으니 「제작 시작」을 다시 눌러 주세요.'

/** How each member reads a reference. */
export const shortReadingOrder = (kindOf: (member: string) => ShortKind): OrderWays<'shortReading'> => ({
  kind: 'shortReading',
  carryOut: (context, task) => beginShort(context, kindOf(task.member), task),
  cutOff: (_context, { member, facts }) => {
    putTypedBack(member, facts)
    patchStore(kindOf(member).desk.board, { mode: facts.mode, error: cutOffText })
  },
})

async function beginShort(context: DeskContext, kind: ShortKind, task: ReadingTask): Promise<void> {
  const { desk } = kind
  const { facts, startedAt } = task
  const { url, addText, mode, tone, targetSec } = facts
  emptyDesk(desk)
  patchStore(desk.board, { url, addText, mode, tone, targetSec })
  const run = beginRun(desk, task)
  const isRead = await workThrough(context, desk, run, {
    stage: 'preparing',
    startedAt,
    work: (call) => readReference(context, kind, run, call, task),
  })
  // The script is work of its own.
  task.over()
  if (isRead) beginScript(context, kind)
}

async function readReference(
  context: DeskContext,
  kind: ShortKind,
  { isStale }: StageRun,
  call: StageCall,
  { facts, startedAt }: ReadingTask,
): Promise<Partial<ShortBoard>> {
  const { board, member, sender } = kind.desk
  const { bridge, tokens } = context
  // Asked now: when the short is to be made, minutes of work would be behind it.
  const noVoice = await whyNoNarration(context, member)
  if (noVoice) throw new Error(noVoice)
  const jobId = stampedName(sender.family ?? 'issue', new Date(startedAt))
  const { dir, projectId, openToken } = await call(({ run_token }) => kind.newFolder(context, { jobId, run_token }))
  if (isStale()) {
    closeProjectToken(bridge, openToken)
    return {}
  }
  if (projectId && openToken) {
    // Where the order was given before the office had closed, the desk holds this token already.
    tokens.hold(member, openToken)
    patchStore(board, { project: { id: projectId, reopened: false, viewOnly: false } })
    kind.keepProject?.(context, { projectId, t: openToken })
  }
  const answer = await call((from) => bridge.issuePrepare(requestOf(from, dir, facts)))
  if ('long_reference' in answer) {
    if (!isStale()) tokens.releaseProjectToken(member)
    return { longRef: answer.long_reference, project: null }
  }
  const { reference, card, warnings } = answer
  const extract = referenceToScript(reference, laneStyle(kind, facts.mode))
  return { workDir: dir, reference, card, extract, warnPrepare: warnings }
}

function requestOf<From>(from: From, dir: string, { url, tone, targetSec, mode, allowsLong }: ShortReadingFacts) {
  return {
    ...from,
    url,
    work_dir: dir,
    tone,
    target_sec: targetSec,
    job_id: jobIdOf(dir),
    lane: mode,
    ...(allowsLong && { allow_long_reference: true }),
  }
}
