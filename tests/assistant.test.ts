import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type JsonRecord, listOf, recordOf } from '../common/json-fields.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

/** The assistant's road through the built application, with a program that plays the agent. */
const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-assistant-'))
let application: RunningApplication

beforeAll(async () => {
  application = await start()
})
afterAll(async () => {
  await application.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
})

async function start(): Promise<RunningApplication> {
  const started = await startApplication({ home })
  await listen(started)
  return started
}

async function listen(running: RunningApplication): Promise<void> {
  await until(() =>
    running.page.evaluate(`
      globalThis.news = []
      desktop.onPobbinEvent((event) => news.push(event))`),
  )
  await call('View', 'pobbin/ready', {}, running)
}

async function call(
  scope: string,
  method: string,
  params: JsonRecord = {},
  { page } = application,
): Promise<JsonRecord> {
  const answer = recordOf(
    await page.evaluate(`desktop.pobbin${scope}(${JSON.stringify(method)}, ${JSON.stringify(params)})`),
  )
  expect(answer).toMatchObject({ ok: true })
  return recordOf(answer.result)
}

/** The first event of the kind since the last look, once it has come. */
const next = (type: string, method?: string) =>
  until(async () => {
    const found = await application.page.evaluate(
      `(() => {
        const at = news.findIndex((event) => event.type === ${JSON.stringify(type)} && (!${Boolean(method)} || event.method === ${JSON.stringify(method)}))
        return at < 0 ? null : news.splice(0, at + 1).at(-1)
      })()`,
    )
    if (!found) throw new Error(`no ${method ?? type} yet`)
    return recordOf(found)
  })
const endOfTurn = async () => recordOf(recordOf((await next('notify', 'turn/completed')).params).turn).status

// On Windows no script can play the agent program, and the real one is never started here.
test.skipIf(process.platform === 'win32')(
  'from the installation to a script, a stopped turn, and the next morning',
  async () => {
    expect(await call('View', 'claude/status')).toMatchObject({ installed: false, ready: false })
    await call('Account', 'claude/install')
    await call('Account', 'claude/login')
    expect((await next('notify', 'claude/login/completed')).params).toEqual({ signedIn: true })
    expect(await call('View', 'claude/usage')).toMatchObject({ available: true, subscriptionType: 'max' })
    const { data: models } = await call('View', 'model/list')
    expect(listOf(models).map((model) => recordOf(model).displayName)).toContain('Claude 추천 (Opus 4.8)')

    const thread = recordOf((await call('Work', 'thread/start', { preset: 'korea', prodPreset: 'first' })).thread)
    const threadId = String(thread.id)
    const folder = String(thread.cwd)
    const say = (text: string, method = 'turn/start') =>
      call('Work', method, { threadId, input: [{ type: 'text', text }] })
    const answer = async (decision: string) => {
      const { id } = await next('ask')
      expect(await application.page.evaluate(`desktop.pobbinAnswer("${id}", "${decision}")`)).toBe(true)
    }

    await say('명령을 하나 써 봐')
    await answer('decline')
    expect(await endOfTurn()).toBe('completed')
    await say('명령을 다시 써 봐')
    await answer('accept')
    expect(await endOfTurn()).toBe('completed')

    await say('대본을 써 줘')
    expect(await endOfTurn()).toBe('completed')
    expect(JSON.parse(readFileSync(path.join(folder, 'plan.json'), 'utf8')).clips.length).toBeGreaterThan(24)

    // The agent's tools need no card, only the page.
    await say('이대로 영상을 만들어')
    for (const name of ['production_settings', 'make_video']) {
      const tool = await next('tool')
      expect(tool).toMatchObject({ name, cwd: folder, prodPreset: 'first' })
      await application.page.evaluate(`desktop.pobbinToolReply("${tool.id}", { text: "다 됐어요" })`)
    }
    expect(await endOfTurn()).toBe('completed')

    // A reload takes the page away that was carrying out the agent's wish.
    await say('프리셋을 읽어 줘')
    await next('tool')
    await application.page.reload()
    await listen(application)
    const cutOff = await until(async () => {
      const { thread: read } = await call('View', 'thread/read', { threadId, includeTurns: true })
      expect(recordOf(read).status).toEqual({ type: 'idle' })
      return JSON.stringify(recordOf(read).turns)
    })
    expect(cutOff).toContain('앱 화면이 새로 떠서 하던 일이 끊겼어요 — 다시 해 주세요.')
    // The end of that turn came before the new page listened, or after.
    await application.page.evaluate('news.length = 0')

    await say('천천히 살펴봐')
    await next('notify', 'item/agentMessage/delta')
    await say('이것도 같이 봐', 'turn/steer')
    await call('Stop', 'turn/interrupt', { threadId })
    expect(await endOfTurn()).toBe('interrupted')

    await say('천천히 다시 해 봐')
    await next('notify', 'item/agentMessage/delta')
    expect(await application.quit()).toBe(0)
    application = await start()
    const stored = recordOf((await call('View', 'thread/read', { threadId, includeTurns: true })).thread)
    expect(stored).toMatchObject({ preset: 'korea', prodPreset: 'first', status: { type: 'idle' } })
    const turns = listOf(stored.turns).map(recordOf)
    const done = 'completed'
    expect(turns.map(({ status }) => status)).toEqual([done, done, done, done, done, 'interrupted', 'interrupted'])
    expect(recordOf(listOf(turns.at(-1)?.items).at(-1))).toMatchObject({ type: 'agentMessage', phase: 'commentary' })
    const { data } = await call('View', 'thread/list', { limit: 100 })
    expect(listOf(data)).toHaveLength(1)
  },
)
