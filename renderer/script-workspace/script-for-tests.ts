import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import type { Timers } from '../../common/races.ts'
import { createStore } from '../../common/store.ts'
import { FrameStore } from '../kit/frame-store.ts'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { RunnerRuns } from '../kit/service/runner-runs.ts'
import { createDeskContext } from '../office/actions/desk-context.ts'
import { makerSession } from '../office/actions/office-for-tests.ts'
import { desks, orders, projectSaving } from '../office/desks.ts'
import { initialMemberState } from '../office/state/member-state.ts'
import { initialWorkspaceState } from '../office/state/workspace-state.ts'
import { createScriptSession, putOnDesk } from './script-session.ts'
import type { WorkspaceHost } from './workspace-host.ts'

export interface ScriptForTests {
  readonly member: string
  readonly extract: ReferenceExtract
  /** What the desk says from the start. */
  readonly host?: Partial<WorkspaceHost>
  readonly answers?: Parameters<typeof createDesktopDouble>[0]
  readonly timers?: Timers
}

/** The work on a reference without any desk around it: the test is the desk and the service process. */
export function openScriptForTests({ member, extract, host, answers, timers }: ScriptForTests) {
  const double = createDesktopDouble({ runnerCancel: () => ({ requested: true }), ...answers })
  const clock = timers ?? createHandDrivenTimers()
  const nothing = () => undefined
  const desk = createStore<WorkspaceHost>({
    ...initialMemberState(member),
    stage: 'compose',
    onTo: nothing,
    onReset: nothing,
    ...host,
  })
  // The book of orders is no part of what a desk asks for.
  const book = { orderOpen: async () => undefined, orderEnd: async () => undefined }
  const runs = new RunnerRuns({ runnerCancel: double.desktop.runnerCancel, ...book }, clock)
  double.desktop.onProgress((news) => runs.tell(news))
  const context = createDeskContext({
    desks,
    orders,
    saving: projectSaving,
    bridge: double.desktop,
    timers: clock,
    store: new FrameStore(() => nothing, initialWorkspaceState()),
    session: () => makerSession,
    choose: async () => null,
    dismissChoice: nothing,
    confirm: async () => true,
  })
  const session = createScriptSession({
    member,
    extract,
    host: desk,
    beginWork: () => () => false,
    context: { ...context, runs },
  })
  putOnDesk(session)
  return { ...double, session, desk, runs }
}
