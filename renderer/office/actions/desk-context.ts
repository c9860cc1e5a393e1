import type { AccountSession } from '../../../common/account/account-session.ts'
import type { Timers } from '../../../common/races.ts'
import type { ChoiceRequest } from '../../kit/choice-dialog.tsx'
import type { Confirm } from '../../kit/confirm.tsx'
import type { Desktop } from '../../kit/desktop-context.ts'
import type { JobRoutes } from '../progress/job-routes.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import { memberStateOf, patchMember, type TeamWorkspaceState } from '../state/workspace-state.ts'
import type { WorkspaceStore } from '../state/workspace-store.ts'
import { DeskTokens, type SaveBeforeClose } from './desk-tokens.ts'
import { RequestGenerations } from './request-generations.ts'
import { SimulatedWork } from './simulated-work.ts'

/**
 * What every action of the office works with. An action is a plain function whose first argument is this: it asks the
 * service process, tells the user, and writes what came of it into the members' records. Whatever it awaits may come
 * back late, so it reads the state anew after each await and stops when its request has become stale; `runMemberTask`
 * takes care of most of that.
 */
export interface DeskContext {
  /** The latest state, whatever the screens show by now. */
  readonly state: () => TeamWorkspaceState
  /** Changes the state and shows it. */
  readonly change: (change: (state: TeamWorkspaceState) => TeamWorkspaceState) => void
  /** A member's record as it is now. */
  readonly member: (member: string) => MemberProductionState
  readonly patch: (member: string, patch: Partial<MemberProductionState>) => void

  /** Starts a request of the member and makes every older one stale. */
  readonly beginMemberRequest: (member: string) => number
  /** The member's request as it stands, for work beside it. */
  readonly latestRequest: (member: string) => number
  readonly isStaleRequest: (member: string, request: number) => boolean

  /** Which project each desk holds open. */
  readonly tokens: DeskTokens
  /** Whose desk shows the progress of which job. */
  readonly jobs: JobRoutes
  /** The pretended work of desks without any of their own; stop it before real work of the member begins. */
  readonly simulated: SimulatedWork

  readonly bridge: Desktop
  /** The account as it is now. */
  readonly session: () => AccountSession
  /** The key of the user's answer, or null when they gave none. A newer question takes an older one's place. */
  readonly choose: (request: ChoiceRequest) => Promise<string | null>
  readonly dismissChoice: () => void
  readonly confirm: Confirm
  readonly timers: Timers
  readonly now: () => number

  /** Everybody goes home: whatever is still under way is dropped when it comes back, and no project stays open. */
  readonly close: () => void
}

export interface DeskContextParts
  extends Pick<DeskContext, 'jobs' | 'bridge' | 'session' | 'choose' | 'dismissChoice' | 'confirm' | 'timers'> {
  readonly store: WorkspaceStore
  readonly saveBeforeClose: SaveBeforeClose
}

export function createDeskContext({ store, saveBeforeClose, ...parts }: DeskContextParts): DeskContext {
  const requestGenerations = new RequestGenerations()
  const patch: DeskContext['patch'] = (member, changes) => store.change(patchMember(member, changes))
  const tokens = new DeskTokens(parts.bridge, saveBeforeClose)
  const simulated = new SimulatedWork(parts.timers, patch)
  return {
    ...parts,
    state: store.get,
    change: store.change,
    member: (member) => memberStateOf(store.get(), member),
    patch,
    beginMemberRequest: (member) => requestGenerations.begin(member),
    latestRequest: (member) => requestGenerations.latest(member),
    isStaleRequest: (member, request) => requestGenerations.isStale(member, request),
    tokens,
    simulated,
    now: () => parts.timers.now(),
    close: () => {
      requestGenerations.makeAllStale()
      simulated.stopAll()
      tokens.releaseAll()
    },
  }
}
