/*
 * Sends raw text over real sockets to a loopback server, so that even malformed requests and
 * broken connections reach it, then checks that it still answers. The last test needs no server
 * and feeds a guarded listener directly.
 */
import { connect } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { guarded, type LoopbackServer, requestedAddress, startLoopbackServer } from './guarded.ts'

let server: LoopbackServer
// Stays unset when only the last test runs, hence the optional call.
afterEach(() => server?.close(true))

/** Sends the text as it is and gives what comes back, or the connection's end. */
const send = (text: string, reset = false) =>
  new Promise<string>((resolve) => {
    const socket = connect(server.port, '127.0.0.1', () => {
      socket.write(text)
      if (reset) socket.resetAndDestroy()
    })
    let answer = ''
    socket.on('data', (chunk) => {
      answer += String(chunk)
    })
    socket.on('error', () => undefined)
    // Comes after an error too, so the promise settles even for a reset connection, then often
    // with an empty string.
    socket.on('close', () => resolve(answer.split('\r\n')[0] ?? ''))
  })

test('no request of another program ends the application', async () => {
  server = await startLoopbackServer({
    answer: (request, response) => {
      const address = requestedAddress(request, 'http://127.0.0.1')
      if (!address) throw new Error('no address')
      if (address.pathname === '/broken') throw new Error('nobody planned for this')
      response.end('ok')
    },
  })
  const get = (path: string) => send(`GET ${path} HTTP/1.1\r\nHost: a\r\nConnection: close\r\n\r\n`)
  // This address can't be parsed, so `answer` throws on the null and the rejection becomes a 400.
  expect(await get('//[')).toContain('400')
  expect(await get('/broken')).toContain('400')
  const upgrade = 'GET / HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n'
  expect(await send(upgrade)).toContain('403')
  // The refusal may be written to a socket that is already reset.
  for (let count = 0; count < 20; count += 1) await send(upgrade, true)
  await send('not http at all\r\n\r\n')
  expect(await get('/')).toContain('200')
})

test('an odd message is dropped, and the next one is heard', () => {
  const heard: unknown[] = []
  const failures: unknown[] = []
  const listen = guarded(
    (text: string) => void heard.push(JSON.parse(text)),
    (error) => failures.push(error),
  )
  for (const text of ['1', '{', '2']) listen(text)
  // Parsing "{" throws before the push, so it counts only as a failure.
  expect([heard, failures.length]).toEqual([[1, 2], 1])
})
