import { keyKeeper } from '../../../common/staff/desk-roles.ts'
import { defaultMemberId } from '../../../common/staff/member-ids.ts'
import { apiKeysTabId, defaultOfficeTab } from '../../../common/staff/office-config.ts'
import { classDepartment, departmentWith, openDepartment, worksIn } from './department.ts'
import { initialMemberState, type MemberProductionState } from './member-state.ts'

/** Everything the office shows and its members work on. Replaced by each change, never changed in place. */
export interface TeamWorkspaceState {
  /** Whose desk is open. */
  readonly member: string
  /** What each member works on; who is missing has not begun anything. */
  readonly members: Readonly<Record<string, MemberProductionState>>
  /** With what each member was last handed work. */
  readonly received: Readonly<Record<string, HandedOver>>
  readonly tabId: string
  /** The open desk, or one of the rooms that take its place. */
  readonly view: 'desk' | 'studio' | 'owner'
  /** Whom the user last met on each tab. */
  readonly remembered: Readonly<Record<string, string>>
}

interface HandedOver {
  readonly note: string
  /** What the note speaks of; empty when it speaks of no link. */
  readonly link: string
}

type Change = (state: TeamWorkspaceState) => TeamWorkspaceState

export function initialWorkspaceState(): TeamWorkspaceState {
  const tabId = defaultOfficeTab()?.id ?? ''
  return keepValidPlace({
    member: defaultMemberId,
    members: {},
    received: {},
    tabId,
    view: 'desk',
    remembered: {},
  })
}

export function memberStateOf(state: Pick<TeamWorkspaceState, 'members'>, member: string): MemberProductionState {
  return state.members[member] ?? initialMemberState(member)
}

export function patchMember(member: string, patch: Partial<MemberProductionState>): Change {
  return (state) => ({
    ...state,
    members: { ...state.members, [member]: { ...memberStateOf(state, member), ...patch } },
  })
}

/** Opens a member's desk. */
function meet(state: TeamWorkspaceState, member: string): TeamWorkspaceState {
  return {
    ...state,
    member,
    view: 'desk',
    remembered: { ...state.remembered, [state.tabId]: member },
  }
}

/**
 * Opens a member's desk from anywhere in the office: on the open tab when the member works there, else on one where
 * they do. A member without any tab can't be met.
 */
export function showMember(member: string): Change {
  return (state) => {
    const department = departmentWith(member, state.tabId)
    return department ? meet({ ...state, tabId: department.tab.id }, member) : state
  }
}

export function switchTab(tabId: string): Change {
  return (state) => {
    if (tabId === state.tabId) return { ...state, view: 'desk' }
    const department = openDepartment(tabId)
    const member = state.remembered[tabId] ?? department.category?.producer ?? state.member
    return keepValidPlace(meet({ ...state, tabId: department.tab.id }, member))
  }
}

/** The developer's desk, where keys are registered. */
export const openKeysDesk: Change = (state) => meet({ ...state, tabId: apiKeysTabId() }, keyKeeper)

/** The classroom, where the developer teaches. */
export const openClassDesk: Change = (state) => meet({ ...state, tabId: classDepartment().tab.id }, keyKeeper)

export const openStudio: Change = (state) => ({ ...state, view: 'studio' })
export const openOwnerPage: Change = (state) => ({ ...state, view: 'owner' })
export const closeRooms: Change = (state) => (state.view === 'desk' ? state : { ...state, view: 'desk' })

/** After the tabs or their staff have changed: nobody stands at a desk that isn't there. */
export function keepValidPlace(state: TeamWorkspaceState): TeamWorkspaceState {
  const department = openDepartment(state.tabId)
  const here = { ...state, tabId: department.tab.id }
  if (worksIn(department, state.member))
    return { ...here, remembered: { ...here.remembered, [here.tabId]: here.member } }
  const producer = department.category?.producer
  const host = producer && worksIn(department, producer) ? producer : department.groups[0]?.members[0]
  return host ? { ...meet(here, host), view: state.view } : here
}
