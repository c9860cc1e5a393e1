import { isDeskMember, memberKinds } from '../../../common/staff/member-kinds.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { getChatPdSession, updateChatPdSession } from '../../chat-pd/chat-pd-session.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import { isDraftGenerating } from '../../production/draft/production-stores.ts'
import type { ExportProgress } from '../../production/export/export-progress.ts'
import { isBusyStage, isExporting, isMemberBusy, isMemberBusyOrMatching } from '../state/member-busy.ts'
import { initialMemberState } from '../state/member-state.ts'
import { showMember } from '../state/workspace-state.ts'
import type { LongformActions } from './desk-actions.ts'
import type { DeskContext } from './desk-context.ts'
import { runningWorkChoices } from './desk-questions.ts'
import { dropMemberWork } from './hand-off.ts'

const kindOf = (member: string) => (isDeskMember(member) ? memberKinds[member] : null)

/** Work that no other project may take the place of. */
export function hasWorkUnderWay(context: Pick<DeskContext, 'member'>, member: string): boolean {
  const work = context.member(member)
  const kind = kindOf(member)
  if (kind === 'remake') return isMemberBusyOrMatching(work, isDraftGenerating)
  return isMemberBusy(work, kind === 'chatpd' ? getChatPdSession().phase : null, isDraftGenerating)
}

/** Tells the user that the member is busy, and lets them watch or stop it. */
export async function explainBusyMember(
  context: DeskContext,
  areas: Pick<LongformActions, 'cancelLongformWrite'>,
  member: string,
): Promise<void> {
  const stop = howToStop(context, areas, member)
  const answer = await context.choose({
    title: `${staffById(member)?.name ?? '담당자'}가 만드는 중이에요 — 「${context.member(member).lfRestore?.title || '지금 영상'}」`,
    body: '끝나거나 멈춘 뒤 열 수 있어요.',
    choices: runningWorkChoices(stop !== null),
  })
  if (answer === 'watch') context.change(showMember(member))
  // It may have ended, or become something else, while the question was open.
  if (answer === 'stop') howToStop(context, areas, member)?.()
}

/** Null when nothing of the work can be stopped, as a script that a model is writing. */
function howToStop(
  context: DeskContext,
  areas: Pick<LongformActions, 'cancelLongformWrite'>,
  member: string,
): (() => void) | null {
  const { bridge } = context
  const work = context.member(member)
  const stopAssembly = (dir: string) => () => ignoreFailure(bridge.longformExecuteCancel({ dir }))
  switch (kindOf(member)) {
    case 'remake':
      return isMemberBusyOrMatching(work) ? () => stopRemake(context, member) : null
    case 'chatpd': {
      const { phase, dir } = getChatPdSession()
      if (phase === 'writing') {
        return () => {
          updateChatPdSession({ cancelRequested: true })
          ignoreFailure(bridge.longformWriteCancel())
        }
      }
      return phase === 'assembling' && dir ? stopAssembly(dir) : null
    }
    default:
      if (work.lfPhase === 'writing') return () => areas.cancelLongformWrite(member)
      return work.stage === 'making' && work.lfDir ? stopAssembly(work.lfDir) : null
  }
}

/** Back to where the work can be taken up again: the link, or the script without its original yet. */
function stopRemake(context: DeskContext, member: string): void {
  const { stage, exp, origMatching, rmMatchStalled } = context.member(member)
  dropMemberWork(context, member)
  ignoreFailure(context.bridge.modeCRemakeCancel({ agentId: member }))
  context.patch(member, {
    ...(isBusyStage(stage) && { stage: initialMemberState(member).stage, pct: 0 }),
    ...(isExporting({ exp }) && { exp: withoutRunningExports(exp) }),
    origMatching: false,
    origRematch: false,
    rmMatchStalled: origMatching || rmMatchStalled,
  })
}

function withoutRunningExports(exp: ExportProgress): ExportProgress {
  return Object.fromEntries(Object.entries(exp).filter(([, progress]) => progress.phase !== 'exporting'))
}
