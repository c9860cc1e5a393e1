import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import type { ReferenceExtract } from '../../common/production/remake-script.ts'
import type { Timers } from '../../common/races.ts'
import { createStore } from '../../common/store.ts'
import { createDesktopDouble } from '../kit/desktop-double.ts'
import { RunnerRuns } from '../kit/runner-runs.ts'
import { initialMemberState } from '../office/state/member-state.ts'
import { createScriptSession } from './script-session.ts'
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
  const runs = new RunnerRuns(double.desktop, clock)
  double.desktop.onProgress((news) => runs.tell(news))
  const session = createScriptSession({
    member,
    extract,
    host: desk,
    beginWork: () => () => false,
    bridge: double.desktop,
    runs,
    timers: clock,
  })
  return { ...double, session, desk, runs }
}
