import { onTestFinished } from 'vitest'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import type { Order } from '../../../common/orders/orders.ts'
import type { ChoiceRequest } from '../../kit/dialogs/choice-dialog.tsx'
import type { ConfirmOptions } from '../../kit/dialogs/confirm.tsx'
import { unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import type { DeskTable } from '../desk/desk-kind.ts'
import { desks, orders, projectSaving } from '../desks.ts'
import { createOffice } from './office.ts'

export const makerSession: AccountSession = {
  status: 'valid',
  email: 'maker@example.com',
  profile: { nickname: null, company_name: null, company_slogan: null, avatar_url: null, logo_url: null },
  role: null,
  badges: [],
  permissions: [],
  device_id: 'd',
  update_feed_url: null,
}

export interface UserForTests {
  /** The key of the user's answer. */
  readonly choose?: (request: ChoiceRequest) => string | null
  readonly confirm?: (request: ConfirmOptions) => boolean
}

/** An office at work without any screen: the test is the service process, the user and the clock. */
export function openOfficeForTests(
  answers: Parameters<typeof createDesktopDouble>[0],
  user: UserForTests = {},
  kinds: Partial<DeskTable> = {},
  timers = createHandDrivenTimers(),
) {
  const open = new Map<string, Order>()
  const double = createDesktopDouble({
    runnerCancel: () => ({ requested: true }),
    ordersLeft: () => [...open.values()].map((order) => ({ order, isCutOff: false })),
    orderOpen: (order: Order) => void open.set(order.id, order),
    orderEnd: (id: string) => void open.delete(id),
    ...answers,
  })
  /** What the user was asked, in order. */
  const questions: (ChoiceRequest | ConfirmOptions)[] = []
  const office = createOffice({
    desks: { ...desks, ...kinds },
    orders,
    saving: projectSaving,
    bridge: double.desktop,
    timers,
    session: makerSession,
    nextFrame: (run) => {
      run()
      return () => undefined
    },
    choose: async (request) => {
      questions.push(request)
      return user.choose?.(request) ?? null
    },
    dismissChoice: () => undefined,
    confirm: async (request) => {
      questions.push(request)
      return user.confirm?.(request) ?? true
    },
  })
  const leave = leaveWithTest(office.open())
  // Nobody is fast enough to order something before the first answer.
  office.context.runs.ask(null)
  // What every office asks as it opens says nothing of what a test is about.
  double.calls.splice(0)
  return { ...office, ...double, timers, questions, leave }
}

/** An office that stays open would follow the stores of every later test, whose files share this worker. */
function leaveWithTest(close: () => void): () => void {
  let isOpen = true
  const leave = () => {
    if (isOpen) close()
    // What its doubles took no save of is nobody's to send again.
    unsavedWork.reset()
    isOpen = false
  }
  try {
    onTestFinished(leave)
  } catch {
    // Opened for several tests, which close it themselves.
  }
  return leave
}
