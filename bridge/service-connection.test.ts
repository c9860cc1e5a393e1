import { expect, test } from 'vitest'
import type { PageMessage, ServiceMessage } from '../common/app/wire.ts'
import { cleanFailureText, ServiceConnection, type Socket } from './service-connection.ts'

type Answer =
  { readonly kind: 'answer'; readonly value?: unknown } | { readonly kind: 'failure'; readonly message: string }

class SocketDouble implements Socket {
  readonly sent: PageMessage[] = []
  onopen: (() => void) | null = null
  onmessage: ((event: { readonly data: unknown }) => void) | null = null
  onclose: (() => void) | null = null
  send(text: string): void {
    this.sent.push(JSON.parse(text))
  }
  close(): void {}
  receive(message: ServiceMessage): void {
    this.onmessage?.({ data: JSON.stringify(message) })
  }
  /** The calls that were sent, by their order. */
  answer(index: number, answer: Answer): void {
    const call = this.sent.filter((message) => message.kind === 'call')[index]
    if (call) this.receive({ ...answer, id: call.id })
  }
}

function setUp() {
  const sockets: SocketDouble[] = []
  const waiting: (() => void)[] = []
  const connection = new ServiceConnection({
    openSocket: () => {
      const socket = new SocketDouble()
      sockets.push(socket)
      return socket
    },
    key: 'key',
    wait: (_delay, run) => void waiting.push(run),
  })
  return { connection, sockets, reconnect: () => waiting.shift()?.() }
}

test('calls made before the socket opens are sent after the greeting, and answered by number', async () => {
  const { connection, sockets } = setUp()
  const first = connection.call('a', [1])
  const second = connection.call('b', [])
  sockets[0]?.onopen?.()
  expect(sockets[0]?.sent.map((message) => message.kind)).toEqual(['hello', 'call', 'call'])
  sockets[0]?.answer(1, { kind: 'answer', value: '둘' })
  sockets[0]?.answer(0, { kind: 'failure', message: 'update_required: 새 버전이 나왔어요.' })
  await expect(second).resolves.toBe('둘')
  await expect(first).rejects.toThrow(/^새 버전이 나왔어요\.$/)
})

test('a broken socket keeps subscriptions, and what has no answer yet goes out again over the next one, in its order', async () => {
  const { connection, sockets, reconnect } = setUp()
  const news: unknown[] = []
  const leave = connection.on('onToast', (payload) => news.push(payload))
  connection.on('onToast', (payload) => news.push(payload))
  sockets[0]?.onopen?.()
  const read = connection.call('read', [])
  const save = connection.call('save', ['하나'])
  sockets[0]?.answer(0, { kind: 'answer' })
  await read
  sockets[0]?.onclose?.()
  const next = connection.call('save', ['둘'])
  // The service isn't there yet.
  reconnect()
  sockets[1]?.onclose?.()
  reconnect()
  sockets[2]?.onopen?.()
  const calls = sockets[2]?.sent.slice(1)
  expect(calls).toMatchObject([{ args: ['하나'] }, { args: ['둘'] }])
  expect(calls?.[0]).toEqual(sockets[0]?.sent[2])
  sockets[2]?.answer(0, { kind: 'answer', value: 1 })
  sockets[2]?.answer(1, { kind: 'answer', value: 2 })
  expect(await Promise.all([save, next])).toEqual([1, 2])
  leave()
  leave()
  sockets[2]?.receive({ kind: 'event', event: 'onToast', payload: 'x' })
  expect(news).toEqual(['x'])
})

test.each([
  ['update_required: 안내', '안내'],
  ['  그대로  ', '그대로'],
  ['Error: 서비스의 말', 'Error: 서비스의 말'],
  ['', '알 수 없는 오류가 났어요.'],
])('the failure %j reads %j', (message, text) => {
  expect(cleanFailureText(message)).toBe(text)
})
