/*
 * Drives a real host and bridge over a scripted agent and checks what the page and the disk get to
 * see. Each test builds its host with hostForTests on a fresh temporary folder, opens
 * conversations, then feeds agent messages through the engine's sessions and reads the recorded
 * events. Work that goes on after a call has returned is awaited by polling, and time moves only
 * where a test advances the timers.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { startAccountService } from '../../../stand-ins/account-service/account-service.ts'
import { createAccountService } from '../../account/account-service.ts'
import { scriptedEngine } from '../bridge/agent-for-tests.ts'
import { hostForTests } from './host-for-tests.ts'
import { createPresetsClient, presetsAccountKey } from './presets-client.ts'

let root: string
beforeEach(() => {
  root = mkdtempSync(path.join(tmpdir(), 'host-'))
})
// Retries help where a file below the folder is still held for a moment, as happens on Windows.
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 5 }))

const input = [{ type: 'text', text: '안녕' }] as const

it('gives each conversation a folder with its guideline, and remembers what it was opened with', async () => {
  const { host, call, open, events, engine } = hostForTests(root)
  const [one, two] = [await open(), await open()]
  // The timers stand still between the two openings, so both folders get the same time stamp and
  // the second one takes the suffix.
  expect(path.basename(two.cwd)).toBe(`${path.basename(one.cwd)}-2`)
  expect(one).toMatchObject({ preset: 'vietnam', prodPreset: 'p1' })
  // The news that a thread started already carries its marker, which the host must therefore know
  // before the agent answers.
  expect(events.find((event) => event.type === 'notify')).toMatchObject({ params: { thread: { prodPreset: 'p1' } } })
  const guideline = () => readFileSync(path.join(one.cwd, 'CLAUDE.md'), 'utf8')
  const first = guideline()
  // The second half of the pattern is the replacement text from the edits that open() sends, so
  // this shows that edits reach the file.
  expect(first).toMatch(/^# 베트남 해외반응.*동네 빵집 사장님/s)
  expect(readFileSync(path.join(one.cwd, '.pobbin.json'), 'utf8')).toBe('{"preset":"vietnam","prodPreset":"p1"}\n')

  // With the file unreadable, binding has to take the region preset from the host's memory;
  // 'vietnam' surviving in the rewritten file shows that it does.
  writeFileSync(path.join(one.cwd, '.pobbin.json'), 'damaged')
  expect(await call('work', 'pobbin/thread/bind', { threadId: one.id, prodPreset: 'p2' })).toMatchObject({ ok: true })
  expect(readFileSync(path.join(one.cwd, '.pobbin.json'), 'utf8')).toBe('{"preset":"vietnam","prodPreset":"p2"}\n')
  // Only the first conversation was bound anew, so the second one must still show p1.
  const list = await call('view', 'thread/list', {})
  expect(list.ok && list.result.data.map(({ prodPreset }) => prodPreset).sort()).toEqual(['p1', 'p2'])

  // A folder that was cleared away comes back before its agent works in it.
  rmSync(one.cwd, { recursive: true })
  expect(await call('work', 'turn/start', { threadId: one.id, input })).toMatchObject({ ok: true })
  expect(readdirSync(one.cwd).sort()).toEqual(['.claude', '.pobbin.json', 'CLAUDE.md'])
  // Same edits and same folder name as seed, so the restored guideline must match the first one to
  // the letter.
  expect(guideline()).toBe(first)
  await expect.poll(() => engine.sessions[0]?.options.cwd).toBe(one.cwd)
  // Only this user may read where our tools are.
  const secrets = path.join(root, 'state', 'sessions', one.id, 'mcp.json')
  expect(JSON.parse(readFileSync(secrets, 'utf8'))).toEqual({
    mcpServers: { tlw: { type: 'http', url: `http://127.0.0.1:1/mcp/x/${one.id}` } },
  })
  // Windows has no such permission bits to compare.
  if (process.platform !== 'win32') expect(statSync(secrets).mode & 0o777).toBe(0o600)
  await host.close()
})

it('refuses what a scope does not offer, and leaves no folder where nothing could begin', async () => {
  const engine = scriptedEngine({ authStatus: async () => ({ signedIn: false, account: null }) })
  const { host, call } = hostForTests(root, { engine })
  // Goes past the typed caller, because the point is to send a method under a scope that doesn't
  // list it.
  expect(await host.call('view', 'thread/start', {})).toMatchObject({ ok: false, reason: 'method_not_allowed' })
  expect(await host.call('work', 'thread/loaded/list', {})).toMatchObject({ ok: false, reason: 'method_not_allowed' })
  expect(await call('work', 'thread/start', {})).toMatchObject({
    ok: false,
    code: -32021,
    reason: 'claude_auth_required',
  })
  // The parent folder stays, but the conversation's own folder is removed again when the agent
  // refuses to start.
  expect(readdirSync(path.join(root, 'pobbin'))).toEqual([])
  await host.close()
})

it('keeps questions for a page that comes later, and settles them before it hears that the turn is over', async () => {
  const { host, call, open, events, kinds, engine } = hostForTests(root)
  const thread = await open()
  await call('work', 'turn/start', { threadId: thread.id, input })
  // The session exists and has its message only some time after turn/start was answered.
  await expect.poll(() => engine.sessions[0]?.sent.length).toBe(1)
  const session = engine.sessions[0]
  const ask = { subtype: 'can_use_tool', tool_name: 'Bash', input: { command: 'ls' } }
  // Three questions are asked and one is withdrawn, which leaves the two that a late page must
  // find.
  for (const id of ['taken back', 'a', 'b'])
    session?.say({ type: 'control_request', request_id: id, request: { ...ask, tool_use_id: id } })
  session?.say({ type: 'control_cancel_request', request_id: 'taken back' })
  expect(kinds()).toContain('askDone')
  expect(host.isWorking).toBe(true)
  const pending = await call('view', 'pobbin/pending', {})
  const ids = pending.ok ? pending.result.map(({ id }) => id) : []
  expect(ids).toHaveLength(2)
  // 'yes' is no known decision and 'x' no known question; neither may use up the question, so the
  // proper answer after them still counts.
  expect([host.answer(ids[0], 'yes'), host.answer('x', 'accept'), host.answer(ids[0], 'accept')]).toEqual([
    false,
    false,
    true,
  ])
  expect(host.answer(ids[0], 'accept')).toBe(false)
  await expect.poll(() => session?.responses).toEqual([expect.objectContaining({ behavior: 'allow' })])
  // One question is still open here. Only events from this index on belong to the end of the turn,
  // so the askDone of the withdrawn question can't be mistaken for it.
  const before = events.length
  session?.say({ type: 'result', subtype: 'success' })
  const last = kinds().slice(before)
  expect(last.indexOf('askDone')).toBeLessThan(last.indexOf('turn/completed'))
  // indexOf gives -1 for a missing event, which would satisfy the comparison above, so its
  // presence is checked too.
  expect(last).toContain('askDone')
  expect(host.isWorking).toBe(false)
  await host.close()
})

it('carries a tool call to the page, and tells the agent why when nobody can answer it', async () => {
  const { host, call, open, use, events, state, timers } = hostForTests(root)
  const { id: threadId, cwd } = await open()
  await call('work', 'turn/start', { threadId, input })
  const sent = async () => {
    await expect.poll(() => events.at(-1)?.type).toBe('tool')
    const event = events.at(-1)
    return event?.type === 'tool' ? event : null
  }
  // The window counts as open, but no page has said that it is ready.
  expect(await use(threadId)).toMatchObject({ text: expect.stringContaining('아직 안 열렸어요'), isError: true })
  await call('view', 'pobbin/ready', {})
  const done = use(threadId)
  const tool = await sent()
  expect(tool).toMatchObject({ threadId, cwd, name: 'make_video', prodPreset: 'p1' })
  // A reply whose text is a number is turned down and leaves the call waiting for the proper one.
  expect([host.toolReply(tool?.id, { text: 3 }), host.toolReply(tool?.id, { text: '됐어요' })]).toEqual([false, true])
  expect(await done).toEqual({ text: '됐어요' })

  const leaving = new AbortController()
  const left = use(threadId, leaving.signal)
  await sent()
  // The agent itself gives up the call; it gets its answer and the page is told to drop the work.
  leaving.abort()
  expect([await left, events.at(-1)?.type]).toEqual([{ text: '멈췄어요.', isError: true }, 'toolCancel'])

  const cut = use(threadId)
  const video = await sent()
  host.dropTools('새로 떴어요')
  expect(await cut).toEqual({ text: '새로 떴어요', isError: true })
  // The call aborted earlier isn't listed: only calls cut off by dropTools have their runs stopped
  // by the host.
  expect(state.stoppedRuns).toEqual([video?.id])
  // Dropping the tools also takes back readiness, so a new page has to announce itself first.
  expect((await use(threadId)).text).toContain('아직 안 열렸어요')

  await call('view', 'pobbin/ready', {})
  const stopped = use(threadId)
  await sent()
  await call('stop', 'turn/interrupt', { threadId })
  // Time passes only by hand here, so anything that waits on a limit after the interrupt can go on
  // only now.
  await timers.advance(8_000)
  const over = { text: '이 턴이 끝나서 멈췄어요.', isError: true }
  expect(await stopped).toEqual(over)
  // Whatever comes after the end must not begin to cost money.
  expect(await use(threadId)).toEqual(over)
  expect(await use('claude-unknown')).toMatchObject({ isError: true })
  // A closed window is checked before anything about the turn, so this answer wins although the
  // turn is over too.
  state.open = false
  expect((await use(threadId)).text).toContain('닫혀 있어서')
  await host.close()
})

it('keeps the presets with the account, and says when another computer was faster', async () => {
  const service = await startAccountService()
  const credential = service.signIn('bada@tallowin.example')
  const { host, call } = hostForTests(root, {
    presets: createPresetsClient(createAccountService(service.url), credential),
  })
  expect(await call('view', 'pobbin/presets/get', {})).toMatchObject({ result: { account: 'me', doc: null } })
  const put = (name: string, base: string | null, account = 'me') =>
    call('work', 'pobbin/presets/put', { doc: { presets: [{ name }], trash: [] }, base, account })
  // Saving names the version it builds on. '하나' starts from nothing and yields base; '둘' builds on
  // base and moves the store on; '셋' still names the old base, so it is refused and gets '둘' back.
  const first = await put('하나', null)
  const base = first.ok && first.result.saved ? first.result.updatedAt : null
  expect(await put('둘', base)).toMatchObject({ result: { saved: true } })
  expect(await put('셋', base)).toMatchObject({ result: { saved: false, doc: { presets: [{ name: '둘' }] } } })
  // The account is compared before the store is asked, so the outdated base plays no part.
  expect(await put('넷', base, 'you')).toMatchObject({ reason: 'presets_account_changed' })
  expect(await put('가'.repeat(700_000), base)).toMatchObject({ reason: 'presets_invalid' })
  await service.close()
  expect(await call('view', 'pobbin/presets/get', {})).toMatchObject({ reason: 'presets_offline' })
  expect(presetsAccountKey(' Kim@Example.com ')).toBe(presetsAccountKey('kim@example.com'))
  await host.close()
})
