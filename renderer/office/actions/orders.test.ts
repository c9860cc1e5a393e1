// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { LeftOrder, Order } from '../../../common/orders/orders.ts'
import { clipSourceOrder } from '../../desks/search/trace-clip.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { ledgerBook } from '../../production/ledger/ledger-book.ts'
import { openOfficeForTests } from './office-for-tests.ts'
import { giveOrder, takeUpOrders } from './orders.ts'

const facts = { url: 'https://youtu.be/a', script: '대사' }
const order = { id: 'run-one-12345678', kind: 'clipSource', member: 'nolwen', startedAt: 1, facts } as const

function openOffice(left: readonly LeftOrder[] = [], answers = {}) {
  const answer = Promise.withResolvers<{ readonly text: string }>()
  const asked: unknown[] = []
  const ended: string[] = []
  const office = openOfficeForTests({
    ordersLeft: () => left,
    orderEnd: (id: string) => void ended.push(id),
    modeCFindOriginal: (request: unknown) => {
      asked.push(request)
      return answer.promise
    },
    ...answers,
  })
  return { ...office, answer, asked, ended, desk: () => office.context.member('nolwen') }
}

it('is carried out by the page that finds it as by the one that gave it, under the same run token', async () => {
  const first = openOffice()
  const given = giveOrder(first.context, clipSourceOrder, 'nolwen', facts)
  const [, noted] = first.calls.find(([name]) => name === 'orderOpen') ?? []
  const next = openOffice([{ order: noted as Order<'clipSource'>, isCutOff: false }])
  await expect.poll(() => next.desk().findPhase).toBe('finding')
  expect(next.asked).toEqual(first.asked)
  next.answer.resolve({ text: '별밤 3화' })
  await expect.poll(() => next.desk().findResult).toBe('별밤 3화')
  await expect.poll(() => next.ended).toEqual([(noted as Order).id])
  expect(first.ended).toEqual([])
  first.answer.resolve({ text: '' })
  await given
})

it('waits for what the page before had ordered, and gives way to it', async () => {
  const { context, asked, ended } = openOffice()
  const known = Promise.withResolvers<void>()
  context.runs.ask(known.promise)
  const given = giveOrder(context, clipSourceOrder, 'nolwen', facts)
  context.runs.begin(order)
  known.resolve()
  await given
  expect([asked, ended]).toEqual([[], []])
})

it('that is work on a project waits for it, and opens it again', async () => {
  const inProject = { order: { ...order, member: 'zorrow', projectId: 'p1' }, isCutOff: false }
  const opened: unknown[] = []
  const office = openOffice([inProject], {
    projectsOpen: ({ projectId }: { readonly projectId: string }) => {
      opened.push(projectId)
      return { status: 'refused', reason: 'not_found', message: '' }
    },
  })
  await expect.poll(() => opened).toEqual(['p1'])
  // It may only be a drive that is away.
  expect([office.asked, office.ended, office.questions]).toEqual([[], [], []])
})

it('ends at once with the user’s own stop, however long its work still takes', async () => {
  const { context, ended, answer } = openOffice()
  const given = giveOrder(context, clipSourceOrder, 'nolwen', facts)
  const { atWork } = context.runs
  expect([...atWork.get()]).toEqual(['nolwen'])
  context.runs.drop('nolwen')
  expect([...atWork.get()]).toEqual([])
  expect(ended).toHaveLength(1)
  answer.resolve({ text: '' })
  await given
  expect(ended).toHaveLength(1)
})

it('is not begun anew from a list that was made before its end', async () => {
  const left: LeftOrder[] = []
  const { context, calls, answer, asked } = openOffice(left)
  const given = giveOrder(context, clipSourceOrder, 'nolwen', facts)
  const [, noted] = calls.find(([name]) => name === 'orderOpen') ?? []
  left.push({ order: noted as Order<'clipSource'>, isCutOff: false })
  answer.resolve({ text: '별밤 3화' })
  await given
  await takeUpOrders(context)
  expect(asked).toHaveLength(1)
})

it('that the application’s end has cut off is told once, and its work begins no more', async () => {
  const { desk, asked, ended } = openOffice([{ order, isCutOff: true }])
  await expect.poll(() => desk().findError).toContain('앱이 꺼지면서')
  expect([desk().findDraft, asked, ended]).toEqual([facts.url, [], [order.id]])
})

it('of a cost goes into the ledger once, and only by what it has grown', async () => {
  const cost = (usd: number) =>
    ({
      order: { ...order, id: 'run-one-script', kind: 'cost', facts: { usd, of: 'script' } },
      isCutOff: false,
    }) as const
  const { emit } = openOffice([cost(0.5), cost(0.5)])
  await expect.poll(() => ledgerBook.readLedger('nolwen').totalUsd).toBe(0.5)
  emit('onOrderLeft', cost(0.75))
  await expect.poll(() => ledgerBook.readLedger('nolwen').totalUsd).toBe(0.75)
})

it('of an account that leaves goes on, unseen by the next one, and is found again', async () => {
  enterAccount('one')
  const { context, calls, ended, answer, desk, timers } = openOffice()
  void giveOrder(context, clipSourceOrder, 'nolwen', facts)
  enterAccount('two')
  context.patch('nolwen', { findPhase: 'idle' })
  answer.resolve({ text: '별밤 3화' })
  await timers.advance(1_000)
  expect([desk().findPhase, ended]).toEqual(['idle', []])
  expect(calls.map(([name]) => name)).not.toContain('runnerCancel')
  enterAccount('one')
})

it('is not carried out for another account that has signed in while the page asked what was left', async () => {
  enterAccount('one')
  const known = Promise.withResolvers<readonly LeftOrder[]>()
  const { asked, ended, calls, timers } = openOffice([], { ordersLeft: () => known.promise })
  enterAccount('two')
  known.resolve([{ order, isCutOff: false }])
  await timers.advance(1_000)
  expect([asked, ended, calls.filter(([name]) => name === 'orderOpen')]).toEqual([[], [], []])
  enterAccount('one')
})

it('of an account that comes back while it is made has its result, in a project that is still open', async () => {
  enterAccount('one')
  const left: LeftOrder[] = []
  const { context, calls, answer, desk, leave } = openOffice(left, { projectsClose: () => undefined })
  context.tokens.hold('nolwen', 'of-order')
  context.tokens.hold('zorrow', 'of-nothing')
  void giveOrder(context, clipSourceOrder, 'nolwen', facts)
  const [, noted] = calls.find(([name]) => name === 'orderOpen') ?? []
  enterAccount('two')
  enterAccount('one')
  left.push({ order: noted as Order<'clipSource'>, isCutOff: false })
  await takeUpOrders(context)
  answer.resolve({ text: '별밤 3화' })
  await expect.poll(() => desk().findResult).toBe('별밤 3화')
  leave()
  expect(calls.filter(([name]) => name === 'projectsClose')).toEqual([['projectsClose', { t: 'of-nothing' }]])
})
