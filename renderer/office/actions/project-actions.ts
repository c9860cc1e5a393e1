import type { ProjectRefusal } from '../../../common/projects/open-result.ts'
import { withinLimit } from '../../../common/races.ts'
import { hasRecentProjects, isDeskMember, memberKinds } from '../../../common/staff/member-kinds.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { getChatPdSession } from '../../chat-pd/chat-pd-session.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import { taskErrorText } from '../../production/failures/task-errors.ts'
import { closeProjectToken } from '../state/project-tokens.ts'
import { showMember, type TeamWorkspaceState } from '../state/workspace-state.ts'
import { adoptFolder } from './adopt-folder.ts'
import { explainBusyMember, hasWorkUnderWay } from './busy-member.ts'
import type { LongformActions, ProjectActions } from './desk-actions.ts'
import type { DeskContext } from './desk-context.ts'
import { runningWorkChoices, tell } from './desk-questions.ts'
import { landProject } from './project-landings.ts'

/** Longest wait for the last save of a project that was just closed. */
const lastSaveLimitMs = 5_000
const questionsAtMost = 3
/** Openings make each other stale as a member's requests do, and leaving the office ends them all. */
const openings = 'recent-projects'
const cannotOpen = '이 프로젝트는 열 수 없어요'

export function projectActions(
  context: DeskContext,
  areas: Pick<LongformActions, 'cancelLongformWrite'>,
): ProjectActions {
  const { bridge, tokens, timers } = context

  const openRecentProject = async (projectId: string, member?: string): Promise<void> => {
    if (member !== undefined && !keepsProjects(member)) return
    const opening = context.beginMemberRequest(openings)
    context.dismissChoice()
    if (member !== undefined && hasWorkUnderWay(context, member)) return explainBusyMember(context, areas, member)
    const desk = deskWithProject(context.state(), projectId, member)
    if (desk) return context.change(showMember(desk))

    const desksOwn = member === undefined ? null : { member, request: context.beginMemberRequest(member) }
    const isCurrent = () =>
      !context.isStaleRequest(openings, opening) &&
      !(desksOwn && context.isStaleRequest(desksOwn.member, desksOwn.request))
    // The project may be one that was closed a moment ago.
    await withinLimit(tokens.released(), lastSaveLimitMs, undefined, timers)
    const opened = await bridge.projectsOpen({ projectId }).catch((failure: unknown) => {
      if (isCurrent()) tell(context, cannotOpen, taskErrorText(failure).text)
      return null
    })
    if (!opened) return
    if (opened.status === 'refused') {
      if (isCurrent()) await explainRefusedOpen(context, opened, projectId)
      return
    }
    let landed = false
    try {
      const isWanted = isCurrent() && hasRecentProjects(opened.kind) && (member ?? opened.member) === opened.member
      landed = isWanted && (await landProject({ context, areas, opened, isCurrent }))
    } finally {
      if (!landed) closeProjectToken(bridge, opened.openToken)
    }
  }

  return {
    openRecentProject,
    adoptRecentFolder: async (member) => {
      if (!keepsProjects(member)) return
      context.dismissChoice()
      const agrees = (title: string) =>
        context.confirm({ title, confirmLabel: '예', cancelLabel: '아니요', danger: false })
      const answer = await adoptFolder(bridge, member, agrees, questionsAtMost).catch((failure: unknown) => ({
        status: 'refused' as const,
        message: taskErrorText(failure).text,
      }))
      if (answer.status === 'refused') tell(context, '이 폴더는 열 수 없어요', answer.message)
      if (answer.status === 'adopted') await openRecentProject(answer.projectId, answer.member)
    },
  }
}

const keepsProjects = (member: string) => isDeskMember(member) && hasRecentProjects(memberKinds[member])

/** The member on whose desk the project lies already. */
function deskWithProject({ st }: TeamWorkspaceState, projectId: string, member?: string): string | undefined {
  const chatPd = 'kembo'
  if ((member ?? chatPd) === chatPd && getChatPdSession().projectId === projectId) return chatPd
  const desks = Object.entries(st).filter(([desk]) => (member ?? desk) === desk)
  return desks.find(([, work]) => work.lfProjectId === projectId || work.rmProjectId === projectId)?.[0]
}

/** What another run holds can be watched or stopped; everything else is only told. */
async function explainRefusedOpen(
  context: DeskContext,
  { reason, message, running }: ProjectRefusal,
  projectId: string,
): Promise<void> {
  if (!running || (reason !== 'busy_member' && reason !== 'busy_project')) return tell(context, cannotOpen, message)
  const answer = await context.choose({
    title: '만드는 중인 프로젝트예요',
    body: message,
    choices: runningWorkChoices(true),
  })
  const project = { projectId: running.projectId ?? projectId }
  if (answer === 'stop') ignoreFailure(context.bridge.projectsStop(project))
  if (answer !== 'watch') return
  await context.bridge.projectsAttach(project).catch(() => null)
  if (staffById(running.member)) context.change(showMember(running.member))
}
