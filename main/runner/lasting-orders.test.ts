import { expect, it } from 'vitest'
import { LastingOrders } from './lasting-orders.ts'

it('begins anew once the page that joined an order has stopped it', async () => {
  const orders = new LastingOrders<number>()
  const window = { onNavigated: () => {} }
  const [first, second] = [Promise.withResolvers<number>(), Promise.withResolvers<number>()]
  void orders.run(window, 'plan', () => first.promise)
  let isStopped = false
  const joined = orders.run(
    window,
    'plan',
    () => second.promise,
    () => isStopped,
  )
  isStopped = true
  const anew = orders.run(window, 'plan', () => second.promise)
  first.resolve(1)
  second.resolve(2)
  expect(await Promise.all([joined, anew])).toEqual([1, 2])
})

it('gives a page that was loaded anew what the one before has paid for, and that once', async () => {
  let reload = () => {}
  const window = {
    onNavigated: (listener: () => void) => {
      reload = listener
    },
  }
  const orders = new LastingOrders<number>()
  let paid = 0
  const order = () => orders.run(window, 'plan', async () => ++paid)
  const lost = order()
  reload()
  await lost
  expect([await order(), await order()]).toEqual([1, 2])
})
