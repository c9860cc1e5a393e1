import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { openPath } from '../../../kit/service/open-path.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { MemberProductionState } from '../../../office/state/member-state.ts'
import { beginDeskScript } from '../../../script-workspace/desk-script.ts'
import type { HostActions, HostStore, WorkspaceHost } from '../../../script-workspace/workspace-host.ts'
import { remakeDeskOf } from '../remake-desks.ts'
import { askArchive, canAskArchive } from './ask-archive.ts'
import { exportRemake, isStoppingExports, stopExports } from './export-remake.ts'
import { rematchOriginal, resumeRemakeMatch } from './find-again.ts'
import { askToStartOver } from './start-over.ts'

/** Begins the work on the reference that has just been put on the member's desk. It follows the member's record. */
export function beginProduction(context: DeskContext, member: string): void {
  const { extract } = context.member(member)
  if (!extract) return
  beginDeskScript(context, {
    member,
    extract,
    host: hostOf(context, member, extract),
    isOnDesk: () => context.member(member).extract === extract,
    subscribe: context.subscribe,
  })
}

/** What the member's record says to the script workspace. It stays as it was once another reference lies on the desk. */
function hostOf(context: DeskContext, member: string, extract: ReferenceExtract): HostStore {
  const actions = hostActions(context, member)
  const hostedBy = (work: MemberProductionState): WorkspaceHost => ({
    ...work,
    ...actions,
    stage: work.stage === 'export' ? 'export' : 'compose',
  })
  let work = context.member(member)
  let host = hostedBy(work)
  return {
    get: () => {
      const now = context.member(member)
      if (now !== work && now.extract === extract) {
        work = now
        host = hostedBy(now)
      }
      return host
    },
    subscribe: context.subscribe,
  }
}

function hostActions(context: DeskContext, member: string): HostActions {
  return {
    onTo: (stage) => {
      // A newly confirmed script has nothing to do with what became of the one before it.
      const running = Object.entries(context.member(member).exp).filter(([, { phase }]) => phase === 'exporting')
      context.patch(member, { stage, exp: stage === 'compose' ? {} : Object.fromEntries(running) })
    },
    onReset: () => void askToStartOver(context, member),
    onExport: (target, payload) => void exportRemake(context, member, target, payload),
    onStopExport: () => stopExports(context, member),
    isStoppingExport: () => isStoppingExports(context, member),
    onOpenPath: (path) => void openPath(context.bridge, path),
    onAutoPilotOff: () => context.patch(member, { autoPilot: false }),
    ...(remakeDeskOf(member).scenes === 'original' && {
      onResumeMatch: () => void resumeRemakeMatch(context, member),
      onRematch: (pick) => void rematchOriginal(context, member, pick),
      ...(canAskArchive(context) && { onFindOriginal: () => askArchive(context, member) }),
    }),
  }
}
