import type { AccountSession } from '../../../common/account/account-session.ts'
import { endAll } from '../../../common/end-all.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import type { Timers } from '../../../common/races.ts'
import type { ChoiceRequest } from '../../kit/dialogs/choice-dialog.tsx'
import type { Confirm } from '../../kit/dialogs/confirm.tsx'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { type RunnerRuns, runsOfPage } from '../../kit/service/runner-runs.ts'
import type { DeskTable } from '../desk/desk-kind.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import { memberStateOf, patchMember, type TeamWorkspaceState } from '../state/workspace-state.ts'
import type { WorkspaceStore } from '../state/workspace-store.ts'
import { DeskTokens, type SaveBeforeClose } from './desk-tokens.ts'
import type { OrderTable } from './orders.ts'
import { RequestGenerations } from './request-generations.ts'
import { SimulatedWork } from './simulated-work.ts'

/** What the office asks of those who save the desks' projects. */
export interface ProjectSaving {
  readonly beforeClose: SaveBeforeClose
  /** Saves what is changed in scripts. Returns the function that ends it. */
  readonly follow: (context: Pick<DeskContext, 'state'>) => () => void
  /** Tells, once it is known, whether all work on a project is stored that desks have let go of. */
  readonly settle: (projectId: string) => Promise<boolean>
  /** Stores what the project missed when the service process ended by force. Tells whether it has to be opened again. */
  readonly catchUp: (bridge: Desktop, opened: OpenedProject) => Promise<boolean>
  /** The member begins with new work. */
  readonly forget: (member: string) => void
}

/**
 * What every action of the office works with. An action is a plain function whose first argument is this: it asks the
 * service process, tells the user, and writes what came of it into the members' records. Whatever it awaits may come
 * back late, so it reads the state anew after each await and stops when its request has become stale; `runMemberTask`
 * takes care of most of that.
 */
export interface DeskContext {
  /** What the office knows of each kind of desk. */
  readonly desks: DeskTable
  /** How each kind of order is carried out. */
  readonly orders: OrderTable
  readonly saving: ProjectSaving
  /** The latest state, whatever the screens show by now. */
  readonly state: () => TeamWorkspaceState
  /** Changes the state and shows it. */
  readonly change: (change: (state: TeamWorkspaceState) => TeamWorkspaceState) => void
  /** Called after changes; returns the function that ends it. */
  readonly subscribe: (listener: () => void) => () => void
  /** A member's record as it is now. */
  readonly member: (member: string) => MemberProductionState
  readonly patch: (member: string, patch: Partial<MemberProductionState>) => void
  /** Changes a member's record by news that may come faster than pictures are drawn. Does nothing without a record. */
  readonly note: (member: string, news: (work: MemberProductionState) => Partial<MemberProductionState> | null) => void

  /** Starts a request of the member; every older one is stale, and what the runner still does for it is stopped. */
  readonly beginMemberRequest: (member: string) => number
  /** The member's request as it stands, for work beside it. */
  readonly latestRequest: (member: string) => number
  readonly isStaleRequest: (member: string, request: number) => boolean

  /** Which project each desk holds open. */
  readonly tokens: DeskTokens
  /** What the runner does for the members. */
  readonly runs: RunnerRuns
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

  /** Called when the office closes; returns the function that calls it off. */
  readonly onClose: (end: () => void) => () => void
  /**
   * The office is no longer shown: nothing new begins and no project stays open. What was ordered waits for the next one.
   */
  readonly close: () => void
}

export interface DeskContextParts
  extends Pick<
    DeskContext,
    'desks' | 'orders' | 'saving' | 'bridge' | 'session' | 'choose' | 'dismissChoice' | 'confirm' | 'timers'
  > {
  readonly store: WorkspaceStore
}

export function createDeskContext({ store, ...parts }: DeskContextParts): DeskContext {
  const requestGenerations = new RequestGenerations()
  const patch: DeskContext['patch'] = (member, changes) => store.change(patchMember(member, changes))
  const tokens = new DeskTokens(parts.bridge, parts.saving.beforeClose)
  const runs = runsOfPage(parts.bridge, parts.timers)
  const simulated = new SimulatedWork(parts.timers, patch)
  const closers = new Set<() => void>()
  return {
    ...parts,
    state: store.get,
    change: store.change,
    subscribe: store.shown.subscribe,
    member: (member) => memberStateOf(store.get(), member),
    patch,
    note: (member, news) =>
      store.fold((state) => {
        const work = state.members[member]
        const changes = work && news(work)
        return changes ? patchMember(member, changes)(state) : state
      }),
    beginMemberRequest: (member) => {
      runs.drop(member)
      return requestGenerations.begin(member)
    },
    latestRequest: (member) => requestGenerations.latest(member),
    isStaleRequest: (member, request) => requestGenerations.isStale(member, request),
    tokens,
    runs,
    simulated,
    now: () => parts.timers.now(),
    onClose: (end) => {
      closers.add(end)
      return () => closers.delete(end)
    },
    close: () => {
      endAll(closers)
      requestGenerations.makeAllStale()
      simulated.stopAll()
      for (const member of runs.leave()) tokens.leaveOpen(member)
      tokens.releaseAll()
    },
  }
}
