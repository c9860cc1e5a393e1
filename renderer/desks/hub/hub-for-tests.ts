import type { HandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { openOfficeForTests, type UserForTests } from '../../office/actions/office-for-tests.ts'
import { hubOf } from './state/hub.ts'
import type { HubPlace } from './state/hub-record.ts'
import { openHub } from './state/open-hub.ts'

export const me = 'haneul@tallowin.example'
export const everywhere: HubPlace = { member: 'kivra', source: 'channel', category: null, hasOwnRightsDesk: false }

type Emit = ReturnType<typeof openOfficeForTests>['emit']

/** An application's own monitor, as the simulated services make it. */
interface SimulatedComputer {
  readonly monitor: { start(): unknown; readonly operations: object }
  onEvent(listener: Emit): void
}

interface SimulatedServices<Computer> {
  readonly timers: HandDrivenTimers
  pass(ms: number): Promise<void>
  computer(email: string): Computer
}

interface SitDownOptions extends UserForTests {
  readonly place?: HubPlace
  /** False while the service process is still starting. */
  readonly isStarted?: boolean
  /** Answers of the service process beside the monitor's own. */
  readonly answers?: Parameters<typeof openOfficeForTests>[0]
}

/** Somebody sits down at a desk of the hub, on a computer of their own. What ends it is added to the leavers. */
export async function sitDownAtHub<Computer extends SimulatedComputer>(
  services: SimulatedServices<Computer>,
  leavers: (() => void)[],
  { place = everywhere, isStarted = true, answers, ...user }: SitDownOptions = {},
) {
  const computer = services.computer(me)
  if (isStarted) await computer.monitor.start()
  const operations = Object.entries(computer.monitor.operations).map(([name, operation]) => [
    name,
    (...args: readonly unknown[]) => Reflect.apply(operation, null, [null, ...args]),
  ])
  const office = openOfficeForTests(
    { referenceListV2: () => [], ...Object.fromEntries(operations), ...answers },
    user,
    {},
    services.timers,
  )
  computer.onEvent(office.emit)
  office.setSession({ ...office.context.session(), email: me })
  const hub = hubOf(office.context)
  const open = (at = place) => {
    const close = openHub(hub, at)
    leavers.push(close)
    return close
  }
  leavers.push(office.leave)
  const close = open()
  await services.pass(1_000)
  const { calls, questions } = office
  return { hub, computer, open, close, record: () => hub.store.get(), calls, questions }
}
