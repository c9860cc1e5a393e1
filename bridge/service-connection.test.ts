import { expect, test } from 'vitest'
import type { PageMessage, ServiceMessage } from '../common/app/wire.ts'
import { cleanFailureText, ServiceConnection, type Socket } from './service-connection.ts'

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
  sockets[0]?.receive({ kind: 'answer', id: 2, value: '둘' })
  sockets[0]?.receive({ kind: 'failure', id: 1, message: 'update_required: 새 버전이 나왔어요.' })
  await expect(second).resolves.toBe('둘')
  await expect(first).rejects.toThrow(/^새 버전이 나왔어요\.$/)
})

test('a broken socket fails what was under way, keeps subscriptions, and carries on with a new one', async () => {
  const { connection, sockets, reconnect } = setUp()
  const news: unknown[] = []
  const leave = connection.on('onToast', (payload) => news.push(payload))
  connection.on('onToast', (payload) => news.push(payload))
  sockets[0]?.onopen?.()
  const lost = connection.call('save', [])
  sockets[0]?.onclose?.()
  await expect(lost).rejects.toThrow('앱과의 연결이 끊겼어요')
  const next = connection.call('save', [])
  reconnect()
  sockets[1]?.onopen?.()
  sockets[1]?.receive({ kind: 'answer', id: 2 })
  await expect(next).resolves.toBeUndefined()
  leave()
  leave()
  sockets[1]?.receive({ kind: 'event', event: 'onToast', payload: 'x' })
  expect(news).toEqual(['x'])
})

test.each([
  ['a call under a run token', 'make', { run_token: 'run-one-12345678' }],
  ['the end of an order', 'orderEnd', 'run-one-12345678'],
])('%s goes out again over the next socket', async (_, operation, request) => {
  const { connection, sockets, reconnect } = setUp()
  sockets[0]?.onopen?.()
  const made = connection.call(operation, [request])
  sockets[0]?.onclose?.()
  reconnect()
  sockets[1]?.onopen?.()
  expect(sockets[1]?.sent.slice(1)).toEqual(sockets[0]?.sent.slice(1))
  sockets[1]?.receive({ kind: 'answer', id: 1, value: '초안' })
  await expect(made).resolves.toBe('초안')
})

test.each([
  ['update_required: 안내', '안내'],
  ['  그대로  ', '그대로'],
  ['Error: 서비스의 말', 'Error: 서비스의 말'],
  ['', '알 수 없는 오류가 났어요.'],
])('the failure %j reads %j', (message, text) => {
  expect(cleanFailureText(message)).toBe(text)
})
