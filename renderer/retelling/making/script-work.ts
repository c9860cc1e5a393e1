import { createStore } from '../../../common/store.ts'
import { openPath } from '../../kit/service/open-path.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { initialMemberState } from '../../office/state/member-state.ts'
import { setScriptOverride } from '../../production/draft/production-stores.ts'
import { beginDeskScript } from '../../script-workspace/desk-script.ts'
import type { ConfirmedScript, WorkspaceHost } from '../../script-workspace/workspace-host.ts'
import { finalScript } from '../rules/reference-script.ts'
import { laneStyle, type ShortKind } from '../short-kind.ts'
import { jobIdOf } from './job-id.ts'
import { leaveShort } from './start-over.ts'

/** Begins the work on the script of the reference that lies on the desk, up to the confirmed one. */
export function beginScript(context: DeskContext, kind: ShortKind): void {
  const { board, member } = kind.desk
  const { extract } = board.get()
  if (!extract) return
  writeFromCard(kind)
  beginDeskScript(context, {
    member,
    extract,
    host: createStore(hostOf(context, kind)),
    isOnDesk: () => board.get().extract === extract,
    subscribe: board.subscribe,
  })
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
    onReset: () => void leaveShort(context, kind.desk),
    onOpenPath: (path) => void openPath(context.bridge, path),
  }
}
