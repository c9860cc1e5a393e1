import type { ProjectRefusal } from '../../../common/projects/open-result.ts'
import { isStoppedByProject } from '../../../common/projects/running-info.ts'
import { withinLimit } from '../../../common/races.ts'
import { type DeskMemberId, hasRecentProjects, isDeskMember, memberKinds } from '../../../common/staff/member-kinds.ts'
import { staffById, staffRoster } from '../../../common/staff/staff-roster.ts'
import { ignoreFailure } from '../../kit/service/desktop-context.ts'
import { taskErrorText } from '../../kit/texts/task-errors.ts'
import { explainBusyMember } from '../actions/busy-member.ts'
import type { DeskContext } from '../actions/desk-context.ts'
import { runningWorkChoices, tell } from '../actions/desk-questions.ts'
import { takeUpOrders } from '../actions/orders.ts'
import { deskOf, isAtWork } from '../desk/desk-kind.ts'
import { closeProjectToken } from '../state/project-tokens.ts'
import { showMember } from '../state/workspace-state.ts'
import { adoptFolder } from './adopt-folder.ts'
import type { ProjectOpening } from './project-opening.ts'

/** Longest wait for the last save of a project that was closed before. */
const lastSaveLimitMs = 5_000
const questionsAtMost = 3
/** Openings make each other stale as a member's requests do, and leaving the office ends them all. */
const openings = 'recent-projects'
/**
 * Projects that open by themselves are counted apart: they end nothing that the user opens, nor the other way round.
 */
const automaticOpenings = 'projects-again'
const cannotOpen = '이 프로젝트는 열 수 없어요'
const lastWorkWaits = '여기서 하던 작업을 아직 저장하지 못했어요 — 저장 알림이 사라진 뒤에 열면 그대로 이어져요.'

export async function openRecentProject(context: DeskContext, projectId: string, member?: string): Promise<void> {
  const { bridge, timers } = context
  if (member !== undefined && !keepsProjects(member)) return
  const opening = context.beginMemberRequest(openings)
  context.dismissChoice()
  if (member !== undefined && isAtWork(context, member)) return explainBusyMember(context, member)
  const desk = deskWithProject(context, projectId, member)
  if (desk) return context.change(showMember(desk))

  // Whatever the member begins meanwhile comes before the project.
  const desksOwn = member === undefined ? null : { member, request: context.latestRequest(member) }
  const isCurrent = () =>
    !context.isStaleRequest(openings, opening) &&
    !(desksOwn && context.isStaleRequest(desksOwn.member, desksOwn.request))
  // Opened before its last save it would come back without it, and nothing could store that any more.
  if (!(await withinLimit(context.saving.settle(projectId), lastSaveLimitMs, false, timers))) {
    if (isCurrent()) tell(context, cannotOpen, lastWorkWaits)
    return
  }
  const open = () =>
    bridge.projectsOpen({ projectId }).catch((failure: unknown) => {
      if (isCurrent()) tell(context, cannotOpen, taskErrorText(failure).text)
      return null
    })
  let opened = await open()
  if (opened && opened.status !== 'refused' && (await context.saving.catchUp(bridge, opened))) opened = await open()
  if (!opened) return
  if (opened.status === 'refused') {
    if (isCurrent()) await explainRefusedOpen(context, opened, projectId)
    return
  }
  let landed = false
  try {
    const isWanted = isCurrent() && hasRecentProjects(opened.kind) && (member ?? opened.member) === opened.member
    landed = isWanted && (await land({ context, opened, isCurrent }))
  } finally {
    if (!landed) closeProjectToken(bridge, opened.openToken)
  }
  if (landed) context.runs.ask(takeUpOrders(context))
}

/** For work that goes on after the page was loaded anew: no questions, and the user stays where they are. */
export async function openProjectAgain(context: DeskContext, projectId: string, member: string): Promise<void> {
  let isOpening = true
  const ownLine = (owner: string) => (owner === openings ? automaticOpenings : owner)
  // What begins with the project keeps this context, and asks again.
  const quiet: DeskContext = {
    ...context,
    beginMemberRequest: (member) => context.beginMemberRequest(ownLine(member)),
    isStaleRequest: (member, request) => context.isStaleRequest(ownLine(member), request),
    dismissChoice: () => (isOpening ? undefined : context.dismissChoice()),
    confirm: async (question) => isOpening || context.confirm(question),
    choose: async (question) => (isOpening ? null : context.choose(question)),
    change: (change) =>
      context.change((state) => {
        const { member, tabId, view, remembered } = state
        return isOpening ? { ...change(state), member, tabId, view, remembered } : change(state)
      }),
  }
  try {
    await openRecentProject(quiet, projectId, member)
  } finally {
    isOpening = false
  }
}

export async function adoptRecentFolder(context: DeskContext, member: DeskMemberId): Promise<void> {
  if (!keepsProjects(member)) return
  context.dismissChoice()
  const agrees = (title: string) => context.confirm({ title, confirmLabel: '예', cancelLabel: '아니요', danger: false })
  const answer = await adoptFolder(context.bridge, member, agrees, questionsAtMost).catch((failure: unknown) => ({
    status: 'refused' as const,
    message: taskErrorText(failure).text,
  }))
  if (answer.status === 'refused') tell(context, '이 폴더는 열 수 없어요', answer.message)
  if (answer.status === 'adopted') await openRecentProject(context, answer.projectId, answer.member)
}

async function land(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  const desk = deskOf(context, opened.member)
  if (desk.land) return desk.land(opening)
  tell(context, '이 프로젝트는 아직 못 열어요', '담당자가 준비하고 있어요. 프로젝트는 그대로 있어요.')
  return false
}

const keepsProjects = (member: string) => isDeskMember(member) && hasRecentProjects(memberKinds[member])

/** The member on whose desk the project lies already. */
function deskWithProject(context: DeskContext, projectId: string, member?: string): string | undefined {
  const desks = staffRoster.filter(({ id }) => (member ?? id) === id)
  return desks.find(({ id }) => deskOf(context, id).projectOn?.(context, id) === projectId)?.id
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
    choices: runningWorkChoices(isStoppedByProject(running)),
  })
  const project = { projectId: running.projectId ?? projectId }
  if (answer === 'stop') ignoreFailure(context.bridge.projectsStop(project))
  if (answer !== 'watch') return
  await context.bridge.projectsAttach(project).catch(() => null)
  if (staffById(running.member)) context.change(showMember(running.member))
}
