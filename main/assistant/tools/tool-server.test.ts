/*
 * Exercises the tool server over a real loopback port, and the permission file and the agent's
 * environment directly. The server's tests share one helper, which starts a server whose clock
 * moves only by hand and whose tool calls wait in an array until the test replies. This lets a
 * test look at a call halfway, when it is open, cancelled or abandoned. Each of these tests closes
 * its own server at the end.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { request as httpRequest } from 'node:http'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { agentToolNames, appToolIds, type ToolReply } from '../../../common/assistant/app-tools.ts'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { toolServerEnv } from './agent-environment.ts'
import { allowAppTools } from './tool-permissions.ts'
import { createToolServer } from './tool-server.ts'

/**
 * Gives a running server and ways to speak to it as the thread claude-1. `calls` fills in the
 * order in which tool calls arrive, so calls[0] is the first one.
 */
async function startServer() {
  const calls: {
    readonly threadId: string
    readonly name: string
    readonly args: JsonRecord
    readonly signal: AbortSignal
    readonly reply: (reply: ToolReply) => void
  }[] = []
  const timers = createHandDrivenTimers()
  const server = createToolServer({
    version: '1',
    timers,
    log: () => undefined,
    // The promise's resolve function is kept as `reply`, so a call stays open until the test
    // answers it.
    call: (threadId, name, args, signal) => new Promise((reply) => calls.push({ threadId, name, args, signal, reply })),
  })
  // Asking for the template is what starts the server; before that there is no port to speak to.
  const template = (await server.urlTemplate()) ?? ''
  const url = template.replace('{threadId}', 'claude-1')
  // A string goes out as it is, which lets a test send broken JSON. `init` comes last, so it can
  // add a signal.
  const post = (body: unknown, init: RequestInit = {}) =>
    fetch(url, { method: 'POST', body: typeof body === 'string' ? body : JSON.stringify(body), ...init })
  const ask = async (method: string, params: JsonRecord = {}) =>
    recordOf(await (await post({ jsonrpc: '2.0', id: 7, method, params })).json())
  return { server, template, url, post, ask, calls, timers }
}

it('answers only whoever knows the secret path, on this computer’s own address', async () => {
  const { server, template, url, post } = await startServer()
  const { port, pathname } = new URL(url)
  // 32 random bytes make 64 hexadecimal digits.
  expect(pathname).toMatch(/^\/mcp\/[\da-f]{64}\/claude-1$/)
  // Browsers set these headers by themselves, so the test has to speak plainly.
  const status = (headers: Record<string, string>, target = pathname, method = 'POST') =>
    new Promise((resolve, reject) => {
      const sent = httpRequest({ host: '127.0.0.1', port, path: target, method, headers }, (response) => {
        response.resume()
        resolve(response.statusCode)
      })
      // An empty array is valid JSON but no JSON object, so a POST that passes every earlier check
      // ends with 400.
      sent.on('error', reject).end(method === 'POST' ? '[]' : undefined)
    })
  const own = { host: `127.0.0.1:${port}` }
  expect(await status(own, '/mcp/guess/claude-1')).toBe(404)
  // URL encodes the braces, so they are put back: a template whose placeholder nobody filled in
  // must not count as a thread.
  expect(await status(own, new URL(template).pathname.replaceAll('%7B', '{').replaceAll('%7D', '}'))).toBe(404)
  expect(await status(own, `${pathname}/more`)).toBe(404)
  expect(await status({ host: `localhost:${port}` })).toBe(403)
  expect(await status({ ...own, origin: 'http://tallowin.localhost' })).toBe(403)
  expect(await status(own, pathname, 'GET')).toBe(405)
  // 400 instead of 403 shows that the server's own origin got through and only the body was
  // refused.
  expect(await status({ ...own, origin: `http://127.0.0.1:${port}` })).toBe(400)
  // One byte over the limit of 1,000,000. The id is null because the body was never parsed.
  const tooLong = await post('x'.repeat(1_000_001))
  expect([tooLong.status, await tooLong.json()]).toEqual([413, expect.objectContaining({ id: null })])
  server.close()
})

it('speaks the protocol of the agent’s tools', async () => {
  const { server, ask, post } = await startServer()
  // The version differs from the server's own default, so getting it back proves that it is
  // echoed.
  expect(await ask('initialize', { protocolVersion: '2030-01-01' })).toMatchObject({
    id: 7,
    result: { protocolVersion: '2030-01-01', serverInfo: { name: 'tlw', version: '1' } },
  })
  const { result } = await ask('tools/list')
  expect(listOf(recordOf(result).tools).map((tool) => recordOf(tool).name)).toEqual(agentToolNames)
  expect(await ask('tools/call', { name: 'rm' })).toMatchObject({ error: { code: -32602, message: 'unknown_tool:rm' } })
  expect(await ask('resources/list')).toMatchObject({ error: { code: -32601 } })
  // A message without an id expects no reply, only 202.
  expect((await post({ method: 'notifications/initialized' })).status).toBe(202)
  expect((await post('{')).status).toBe(400)
  server.close()
})

it('keeps a long call alive, and ends it when the agent no longer wants it', async () => {
  const { server, post, calls, timers } = await startServer()
  const call = (id: number, init?: RequestInit) =>
    post({ id, method: 'tools/call', params: { name: 'make_video', arguments: { editor: 'capcut' } } }, init)
  // The fetch resolves as soon as the headers arrive, while the tool call is still open.
  const response = await call(1)
  // With a line every 15 seconds, 50 seconds hold three of them, at 15, 30 and 45.
  await timers.advance(50_000)
  expect(calls[0]).toMatchObject({ threadId: 'claude-1', name: 'make_video', args: { editor: 'capcut' } })
  calls[0]?.reply({ text: '다 됐어요' })
  const stream = await response.text()
  expect(stream.match(/: keepalive/g)).toHaveLength(3)
  expect(JSON.parse(/^data: (.+)$/m.exec(stream)?.[1] ?? '')).toEqual({
    jsonrpc: '2.0',
    id: 1,
    result: { content: [{ type: 'text', text: '다 됐어요' }] },
  })

  // The cancellation comes as a request of its own and finds the call by its thread and its id, 2.
  const cancelled = await call(2)
  await post({ method: 'notifications/cancelled', params: { requestId: 2 } })
  expect(calls[1]?.signal.aborted).toBe(true)
  // The stream ends only once the call settles, so the test must reply even here; the late reply
  // is dropped.
  calls[1]?.reply({ text: '멈췄어요.', isError: true })
  expect(await cancelled.text()).not.toContain('data:')

  const leaving = new AbortController()
  await call(3, { signal: leaving.signal })
  leaving.abort()
  // The server learns of the broken connection a little later, hence the polling.
  await expect.poll(() => calls[2]?.signal.aborted).toBe(true)
  server.close()
})

it('allows the agent our tools beside its own rules, and never replaces what it can’t read', async () => {
  const dir = mkdtempSync(path.join(tmpdir(), 'permissions-'))
  const file = path.join(dir, '.claude', 'settings.local.json')
  const read = () => JSON.parse(readFileSync(file, 'utf8'))
  await allowAppTools(dir)
  expect(read()).toEqual({ permissions: { allow: appToolIds } })
  writeFileSync(file, JSON.stringify({ model: 'x', permissions: { deny: ['Read(/a)'], allow: ['Bash(ls)'] } }))
  await allowAppTools(dir)
  expect(read()).toEqual({ model: 'x', permissions: { deny: ['Read(/a)'], allow: ['Bash(ls)', ...appToolIds] } })
  // Half-written JSON must make the call fail and stay on the disk byte for byte.
  writeFileSync(file, '{"permissions": {"deny"')
  await expect(allowAppTools(dir)).rejects.toThrow()
  expect(readFileSync(file, 'utf8')).toBe('{"permissions": {"deny"')
  rmSync(file)
  // A folder in the file's place fails to read for a reason other than being absent, so it must
  // not pass for an empty file.
  mkdirSync(file)
  await expect(allowAppTools(dir)).rejects.toThrow()
  rmSync(dir, { recursive: true })
})

it('gives the agent no key of ours', () => {
  // The lower-case name shows that the ban on the two Anthropic keys ignores case, as the list of
  // allowed names does.
  const secrets = { ANTHROPIC_API_KEY: 'k', anthropic_auth_token: 'k', GEMINI_API_KEY: 'k', KESTRELBY_ACCOUNT_URL: 'u' }
  const passed = { Path: 'p', ANTHROPIC_BASE_URL: 'b', https_proxy: 'http://p', no_proxy: 'a.b, ' }
  // ANTHROPIC_2 drops out because only letters and underscores may follow the prefix, and MY_PATH
  // because the whole name has to match. A proxy is set, so the loopback hosts join no_proxy, and
  // its blank entry after the comma goes.
  expect(toolServerEnv({ ...secrets, ...passed, ANTHROPIC_2: 'x', MY_PATH: 'x' })).toEqual({
    ...passed,
    no_proxy: 'a.b,127.0.0.1,localhost',
    MCP_TOOL_TIMEOUT: '10800000',
  })
})
