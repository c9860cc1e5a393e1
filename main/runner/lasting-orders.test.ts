import { expect, it } from 'vitest'
import { LastingOrders } from './lasting-orders.ts'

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
