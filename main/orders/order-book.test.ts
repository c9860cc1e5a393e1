import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import type { Order } from '../../common/orders/orders.ts'
import type { Call } from '../operations.ts'
import { OrderBook } from './order-book.ts'

const call = {} as Call
const timers = createHandDrivenTimers()
const order: Order<'clipSource'> = {
  id: 'run-one-12345678',
  kind: 'clipSource',
  member: 'nolwen',
  startedAt: timers.now(),
  facts: { url: 'https://youtu.be/a', script: '' },
}
const step = { run_token: `${order.id}-search-1` }

let folder: string
let account: string | null
let isQuitting: boolean
let told: unknown[]
const start = () =>
  new OrderBook({
    folder,
    account: () => account,
    isQuitting: () => isQuitting,
    timers,
    page: { send: (_event, payload) => void told.push(payload) },
  })

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orders-'))
  account = 'one'
  isQuitting = false
  told = []
})
afterEach(() => rmSync(folder, { recursive: true }))

it('makes each call of an order once until the order is over, also one that failed', async () => {
  const { operations, once } = bound(start())
  operations.orderOpen(call, order)
  let made = 0
  const work = async () => {
    made += 1
    throw new Error('끝')
  }
  for (let page = 0; page < 3; page += 1) {
    await expect(once('find', [step], work)).rejects.toThrow('끝')
    await timers.advance(100_000)
  }
  expect(made).toBe(1)
  await operations.orderEnd(call, order.id)
  await expect(once('find', [step], work)).rejects.toThrow('끝')
  expect(made).toBe(2)
})

it('makes no call before the disk has its order, which the next start speaks of', async () => {
  const { operations, once } = bound(start())
  operations.orderOpen(call, order)
  expect(await once('write', [step], async () => readdirSync(folder))).toEqual([`${order.id}.json`])
})

it('makes no call twice that is still under way when its order ends', async () => {
  const { operations, once } = bound(start())
  operations.orderOpen(call, order)
  const { promise, resolve } = Promise.withResolvers<string>()
  const calls = [once('write', [step], () => promise)]
  await operations.orderEnd(call, order.id)
  calls.push(once('write', [step], async () => 'paid again'))
  resolve('paid')
  expect(await Promise.all(calls)).toEqual(['paid', 'paid'])
})

it('answers a page whose connection broke, whether or not it had ordered anything', async () => {
  const { once } = bound(start())
  let made = 0
  const ask = () => once('search', [{ run_token: 'run-two-12345678' }], async () => ++made)
  expect(await Promise.all([ask(), ask()])).toEqual([1, 1])
  expect(await ask()).toBe(1)
  await timers.advance(100_000)
  expect(await ask()).toBe(2)
  const read = (id?: number) => once('read', [], async () => ++made, id)
  expect([await read(), await read(), await read(1_000), await read(1_000)]).toEqual([3, 4, 5, 5])
})

it('hands the account’s orders to the next page, and tells the next start what was cut off', async () => {
  const { operations } = bound(start())
  operations.orderOpen(call, order)
  expect(await operations.ordersLeft(call)).toEqual([{ order, isCutOff: false }])
  account = 'two'
  // The page may not know yet who has signed in.
  operations.orderOpen(call, order)
  expect(await operations.ordersLeft(call)).toEqual([])
  account = 'one'
  await expect.poll(() => readdirSync(folder)).toEqual([`${order.id}.json`])
  // A page that sees its work broken off now has not brought it to an end.
  isQuitting = true
  await operations.orderEnd(call, order.id)
  isQuitting = false
  const next = bound(start()).operations
  expect(await next.ordersLeft(call)).toEqual([{ order, isCutOff: true }])
  const [, left] = await Promise.all([next.orderEnd(call, order.id), next.ordersLeft(call)])
  expect([left, readdirSync(folder)]).toEqual([[], []])
})

it('keeps no key on the disk, but for the handles of stored ones', async () => {
  const { operations } = bound(start())
  const facts = { ...order.facts, gemini_api_key: 'tlw-saved-key:gemini', tts_api_key: 'typed' }
  operations.orderOpen(call, { ...order, facts })
  await expect.poll(() => readdirSync(folder)).toHaveLength(1)
  const [cutOff] = await bound(start()).operations.ordersLeft(call)
  expect(cutOff?.order.facts).toMatchObject({ gemini_api_key: 'tlw-saved-key:gemini' })
  expect(JSON.stringify(cutOff)).not.toContain('typed')
})

it('tells a page that asks for a call again what that said last, and what it has cost before its answer', async () => {
  const book = start()
  const { operations, once } = bound(book)
  operations.orderOpen(call, order)
  const answer = Promise.withResolvers<string>()
  const ask = () => once('write', [step], () => answer.promise)
  void ask()
  for (const text of ['영상을 받고 있어요', '대본을 쓰고 있어요']) {
    book.tell(step.run_token, 'onLongformAgent', { kind: 'status', text })
  }
  book.costsOf('marlo', step.run_token)({ script: 0.5 })
  told = []
  const again = ask().then((value) => told.push(value))
  answer.resolve('대본')
  await again
  const cost = { order: { facts: { usd: 0.5, of: 'script' } } }
  expect(told).toMatchObject([{ text: '대본을 쓰고 있어요' }, cost, '대본'])
  told = []
  await ask()
  expect(told).toMatchObject([cost])
})

it('says nothing to the next start of what was stopped elsewhere than on its desk', async () => {
  const book = start()
  book.operations.orderOpen(call, order)
  book.stopped(step.run_token)
  await expect.poll(() => readdirSync(folder)).toEqual([])
  expect(await book.operations.ordersLeft(call)).toEqual([])
})

it('tells what a call has cost to whoever ordered it, when they are there', async () => {
  const book = start()
  const spent = book.costsOf('marlo', step.run_token)
  account = 'two'
  spent({ script: 0.5, voices: 0 })
  expect([told, await book.operations.ordersLeft(call)]).toEqual([[], []])
  account = 'one'
  const cost = { kind: 'cost', member: 'marlo', facts: { usd: 0.5, of: 'script' } }
  expect(await book.operations.ordersLeft(call)).toMatchObject([{ order: cost }])
  spent({ script: 0.75 })
  expect(told).toMatchObject([{ order: { facts: { usd: 0.75 } } }])
})

let lastCall = 0
const bound = (book: OrderBook) => ({
  operations: book.operations,
  once: (operation: string, args: readonly unknown[], work: () => Promise<unknown>, id = ++lastCall) =>
    book.once({ id, operation, args }, work),
})
