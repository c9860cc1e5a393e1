import { stampedName } from '../../../common/local-time-stamps.ts'
import { isWebLink } from '../../../common/search/web-link.ts'
import { patchStore } from '../../../common/store.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { signInFirst } from '../../office/actions/sign-in-first.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { referenceToScript } from '../rules/reference-script.ts'
import type { LaneId, ShortBoard } from '../short-board.ts'
import { laneStyle, type ShortKind } from '../short-kind.ts'
import { jobIdOf } from './job-id.ts'
import { beginScript } from './script-work.ts'
import { type StageCall, workThrough } from './stage-work.ts'
import { startOver } from './start-over.ts'

/** Makes a fact card and a script to work on out of the link. */
export async function prepareReference(
  context: DeskContext,
  kind: ShortKind,
  lane: LaneId,
  allowLong = false,
): Promise<void> {
  const { desk } = kind
  const { board, stages } = desk
  const problem = isWebLink(board.get().url) ? signInFirst(context) : '유튜브 링크를 넣어 주세요.'
  if (problem) {
    patchStore(board, { error: problem })
    return
  }
  startOver(context, desk)
  patchStore(board, { mode: lane, longRef: null })
  const run = stages.begin()
  const isRead = await workThrough(context, desk, run, {
    stage: 'preparing',
    work: (call) => readReference(context, kind, run, call, allowLong),
  })
  if (isRead) beginScript(context, kind)
}

async function readReference(
  context: DeskContext,
  kind: ShortKind,
  run: number,
  call: StageCall,
  allowLong: boolean,
): Promise<Partial<ShortBoard>> {
  const { board, stages, member, sender } = kind.desk
  const { bridge, tokens } = context
  const name = stampedName(sender.family ?? 'issue', new Date(context.now()))
  const { dir, projectId, openToken } = await kind.newFolder(context, name)
  if (stages.isStale(run)) {
    closeProjectToken(bridge, openToken)
    return {}
  }
  if (projectId && openToken) {
    tokens.hold(member, openToken)
    patchStore(board, { project: { id: projectId, reopened: false, viewOnly: false } })
    kind.keepProject?.(context, { projectId, t: openToken })
  }
  const { url, tone, targetSec, mode } = board.get()
  const answer = await call((from) =>
    bridge.issuePrepare({
      ...from,
      url: url.trim(),
      work_dir: dir,
      tone,
      target_sec: targetSec,
      job_id: jobIdOf(dir),
      lane: mode,
      ...(allowLong && { allow_long_reference: true }),
    }),
  )
  if ('long_reference' in answer) {
    if (!stages.isStale(run)) tokens.releaseProjectToken(member)
    return { longRef: answer.long_reference, project: null }
  }
  const { reference, card, warnings } = answer
  const extract = referenceToScript(reference, laneStyle(kind, mode))
  return { workDir: dir, reference, card, extract, warnPrepare: warnings }
}
