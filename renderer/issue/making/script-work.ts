import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { createStore } from '../../../common/store.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { initialMemberState } from '../../office/state/member-state.ts'
import { setScriptOverride } from '../../production/draft/production-stores.ts'
import { carryOn } from '../../script-workspace/autopilot/carry-on.ts'
import { createScriptSession, type ScriptSession } from '../../script-workspace/script-session.ts'
import type { ConfirmedScript, WorkspaceHost } from '../../script-workspace/workspace-host.ts'
import { finalScript } from '../rules/reference-script.ts'
import { jobIdOf } from './job-id.ts'
import { startOver } from './prepare-reference.ts'
import { laneStyle, type ShortKind } from './short-kind.ts'

/** The script of the reference on a desk, from its first proposal to the confirmed one. */

interface OpenScript {
  readonly context: DeskContext
  readonly session: ScriptSession
}

const scripts = new WeakMap<ReferenceExtract, OpenScript>()

/** The work on the script; it goes on without its screen until something else lies on the desk. */
export function scriptSession(context: DeskContext, kind: ShortKind, extract: ReferenceExtract): ScriptSession {
  const open = scripts.get(extract)
  if (open?.context === context) return open.session
  const { board, member } = kind.desk
  writeFromCard(kind)
  let hasEnded = false
  const session = createScriptSession({
    member,
    extract,
    host: createStore(hostOf(context, kind)),
    beginWork: () => () => hasEnded,
    bridge: context.bridge,
    runs: context.runs,
    timers: context.timers,
  })
  scripts.set(extract, { context, session })
  const endWork = carryOn(session)
  const end = () => {
    if (hasEnded) return
    hasEnded = true
    for (const leave of leaves) leave()
    endWork()
    scripts.delete(extract)
  }
  const leaves = [
    context.onClose(end),
    board.subscribe(() => {
      if (board.get().extract !== extract) end()
    }),
  ]
  return session
}

/** Has scripts for the reference written from its facts, in the manner that the user chose. */
function writeFromCard(kind: ShortKind): void {
  const { member, board } = kind.desk
  const { card, workDir, mode, tone, targetSec } = board.get()
  if (!card || !workDir) return
  setScriptOverride(member, {
    style_id: laneStyle(kind, mode),
    extra: { issue_card: card, tone, target_sec: targetSec, work_dir: workDir },
  })
}

function hostOf(context: DeskContext, kind: ShortKind): WorkspaceHost {
  const { board, member } = kind.desk
  const { url, workDir, project } = board.get()
  let confirmed: ConfirmedScript | null = null
  return {
    ...initialMemberState(member),
    srcUrl: url,
    jobId: jobIdOf(workDir),
    rmRestoredFrom: project?.reopened ? project.id : null,
    stage: 'compose',
    onConfirmDraft: (script) => {
      confirmed = script
    },
    onTo: (stage) => {
      const { card, extract, tone } = board.get()
      if (stage !== 'export' || !confirmed || !card || !extract) return
      const script = finalScript(confirmed, { card, extract, tone })
      if (script) kind.onScript(context, script)
    },
    onReset: () => startOver(context, kind.desk),
    onOpenPath: (path) => ignoreFailure(context.bridge.shellOpenPath(path)),
  }
}
