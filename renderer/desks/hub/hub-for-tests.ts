import { afterEach, beforeEach } from 'vitest'
import { endAll } from '../../../common/end-all.ts'
import type { HandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { markOfficeConfigSettled } from '../../../common/staff/office-config.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { openOfficeForTests, type UserForTests } from '../../office/actions/office-for-tests.ts'
import type { HubPlace } from './state/hub-record.ts'
import { hubOf } from './state/make-hub.ts'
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

/** New services for each test of a file, and everything that its desks leave behind put away after it. */
export function hubServicesForTests<Services>(simulateServices: () => Services) {
  const given = { services: simulateServices(), leavers: [] as (() => void)[], toasts: [] as string[] }
  beforeEach(() => {
    given.services = simulateServices()
    given.toasts = []
    markOfficeConfigSettled()
    given.leavers.push(
      onAppEvent(appEvents.localToast, (toast) => given.toasts.push(String(Reflect.get(Object(toast), 'text')))),
    )
  })
  afterEach(() => {
    endAll(given.leavers.splice(0).reverse())
  })
  return given
}

/** Somebody sits down at a desk of the hub, on a computer of their own. What ends it is added to the leavers. */
export async function sitDownAtHub<Computer extends SimulatedComputer>(
  { services, leavers }: { readonly services: SimulatedServices<Computer>; readonly leavers: (() => void)[] },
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
