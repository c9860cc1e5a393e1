import { stampedName } from '../../../common/local-time-stamps.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import type { ProjectKind } from '../../../common/staff/member-kinds.ts'
import { chatProjectLanding } from '../../chat-pd/chat-landing.ts'
import { resetChatPdSession } from '../../chat-pd/chat-pd-session.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import {
  reviewProjectLanding,
  reviewRestoredState,
  reviewSnapshots,
} from '../../longform/movie-review/review-reopening.ts'
import { decideProjectLanding } from '../../longform/reopening/longform-landing.ts'
import { restoredLongformState } from '../../longform/reopening/restored-longform.ts'
import { openWarningsDialog } from '../../production/reopening/reopen-texts.ts'
import { openRemakeProject, restoreRemakeProject } from '../../remake/project/remake-reopening.ts'
import { showMember } from '../state/workspace-state.ts'
import { explainBusyMember, hasWorkUnderWay } from './busy-member.ts'
import type { LongformActions } from './desk-actions.ts'
import type { DeskContext } from './desk-context.ts'
import { closeChoice, tell } from './desk-questions.ts'
import { dropMemberWork } from './hand-off.ts'

export interface ProjectOpening {
  readonly context: DeskContext
  readonly areas: Pick<LongformActions, 'cancelLongformWrite'>
  readonly opened: OpenedProject
  /** The user has asked for nothing else since. */
  readonly isCurrent: () => boolean
}

/** A desk that can take the project over, or why there is nothing to show on it. */
type Landing =
  | { readonly kind: 'refuse'; readonly title: string; readonly message: string; readonly reason?: string }
  | { readonly kind: 'land'; readonly takeOver: () => void }

/** Desks that aren't here have yet to be built. */
const landings: Partial<Record<ProjectKind, (context: DeskContext, opened: OpenedProject) => Landing>> = {
  longform: (context, opened) => {
    const landing = decideProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    const takeOver = () => {
      context.tokens.hold(opened.member, opened.openToken)
      context.patch(opened.member, restoredLongformState(landing, opened, context.now()))
    }
    return { kind: 'land', takeOver }
  },
  chatpd: (context, opened) => {
    const landing = chatProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    return { kind: 'land', takeOver: () => resetChatPdSession(context.bridge, landing.session) }
  },
  teodin: (context, opened) => {
    const landing = reviewProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    const { projectId, member, openToken, mode } = opened
    const takeOver = () => {
      context.tokens.hold(member, openToken)
      reviewSnapshots.set(projectId, { snap: landing.snap, mode })
      context.patch(member, reviewRestoredState(landing.result, projectId, context.now()))
    }
    return { kind: 'land', takeOver }
  },
}

/** Puts an opened project on its member's desk. Tells whether it lies there now; if not, it is to be closed again. */
export function landProject(opening: ProjectOpening): Promise<boolean> {
  return opening.opened.kind === 'remake' ? landRemake(opening) : landOther(opening)
}

async function landOther({ context, areas, opened, isCurrent }: ProjectOpening): Promise<boolean> {
  const { kind, member, status, mode, compat, projectId } = opened
  if (kind === 'plotpd' && mode === 'view') {
    tell(context, '이 작품은 열 수 없어요', '새 버전에서 저장한 작품이에요 — 열려면 앱을 업데이트해 주세요.')
    return false
  }
  const land = landings[kind]
  if (!land) {
    tell(context, '이 프로젝트는 아직 못 열어요', '담당자가 준비하고 있어요. 프로젝트는 그대로 있어요.')
    return false
  }
  if (status === 'needs_confirm' && !(await context.confirm(openWarningsDialog(compat.reasons)))) return false
  if (!isCurrent()) return false
  const landing = land(context, opened)
  if (landing.kind === 'refuse') {
    void showLandingRefusal(context, landing, projectId)
    return false
  }
  if (hasWorkUnderWay(context, member)) {
    void explainBusyMember(context, areas, member)
    return false
  }
  dropMemberWork(context, member)
  landing.takeOver()
  showDesk(context, member)
  return true
}

async function landRemake({ context, areas, opened, isCurrent }: ProjectOpening): Promise<boolean> {
  const { member, openToken } = opened
  const outcome = await openRemakeProject(opened, {
    isCurrent,
    isBusy: () => hasWorkUnderWay(context, member),
    confirm: context.confirm,
    restore: (stored) => {
      dropMemberWork(context, member)
      // Lets go of the project before, whose last save is made from the desk as it still is.
      context.tokens.hold(member, openToken)
      restoreRemakeProject(context, opened, stored, stampedName(member, new Date(context.now())))
      showDesk(context, member)
    },
  })
  if (outcome === 'busy') void explainBusyMember(context, areas, member)
  if (outcome === 'corrupt') {
    tell(context, '이 프로젝트는 열 수 없어요', '프로젝트 정보가 손상돼 대본 화면을 되살릴 수 없어요.')
  }
  return outcome === 'opened'
}

function showDesk(context: DeskContext, member: string): void {
  context.change((state) => ({ ...showMember(member)(state), draft: '' }))
}

async function showLandingRefusal(
  context: DeskContext,
  { title, message, reason }: Extract<Landing, { readonly kind: 'refuse' }>,
  projectId: string,
): Promise<void> {
  const answer = await context.choose({
    title,
    body: message,
    choices: [...(reason === 'files_missing' ? [{ key: 'reveal', label: '폴더 열기' }] : []), closeChoice],
  })
  if (answer === 'reveal') ignoreFailure(context.bridge.projectsReveal({ projectId }))
}
