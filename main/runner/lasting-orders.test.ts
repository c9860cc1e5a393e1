/*
 * Exercises how orders under one key are shared, stopped and handed over between pages. Run tokens
 * decide whether a later order may join, and the window's events decide whether an answer still
 * has somebody waiting. The numbers that the orders resolve to tell which piece of work was really
 * done.
 */
import { expect, it } from 'vitest'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { LastingOrders } from './lasting-orders.ts'
import { RunTokens } from './run-tokens.ts'

const openWindow = () =>
  new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)

it('stops the work of an earlier page for the one that has joined it, and then begins anew', async () => {
  const runs = new RunTokens(() => 1)
  const orders = new LastingOrders<number>()
  const window = openWindow()
  const [first, second] = [Promise.withResolvers<number>(), Promise.withResolvers<number>()]
  const order = (run_token: string, work: Promise<number>) => {
    // The release function is dropped, so the token stays live for the whole test.
    runs.hold(run_token)
    return orders.run(window, 'plan', () => work, runs.ordered({ run_token }))
  }
  void order('earlier', first.promise)
  const joined = order('joined', second.promise)
  expect([runs.knownAs('earlier'), runs.workOf('joined')]).toEqual(['joined', 'earlier'])
  runs.cancel('joined')
  expect(runs.wasCancelled('earlier')).toBe(true)
  // The cancelled run can't be joined any more, so this one starts work of its own, while the
  // joined page still gets 1 from the first.
  const anew = order('anew', second.promise)
  first.resolve(1)
  second.resolve(2)
  expect(await Promise.all([joined, anew])).toEqual([1, 2])
})

it('gives a page that was loaded anew what the one before has paid for, and that once', async () => {
  const window = openWindow()
  const orders = new LastingOrders<number>()
  let paid = 0
  const order = () => orders.run(window, 'plan', async () => ++paid)
  const losses = [
    () => window.navigate({ kind: 'navigate', url: '/' }),
    // Until the user loads it again nobody is there.
    () => window.losePage(),
    // Where an application goes on without a window.
    () => window.destroy(),
  ]
  for (const lose of losses) {
    // The work begins and the order is registered before this call returns, so the loss meets it
    // under way.
    const lost = order()
    lose()
    const made = await lost
    expect(await order()).toBe(made)
  }
  // The three losses paid for 1, 2 and 3, and each answer was taken once, so this order has to pay
  // for 4.
  expect(await order()).toBe(4)
  const forgone = order()
  orders.forgo('plan')
  const made = await forgone
  expect([await order(), await order()]).toEqual([made, made + 1])
})
