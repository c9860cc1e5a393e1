/*
 * Checks through the bridge's calls how it deals with the agent program itself: its models,
 * sign-in, usage, installs and self-update. Each test replaces only the engine functions it cares
 * about, and counters inside them show how often the program was really asked. Hand-moved timers
 * decide when a remembered answer is old. Bridges made within one test share its temporary folder,
 * so a later one can read what an earlier one left.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { ClaudeSource } from '../../../common/assistant/agent-account.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ClaudeEngine } from '../program/claude-engine.ts'
import { bridgeForTests, scriptedEngine } from './agent-for-tests.ts'
import { modelDisplayName } from './agent-models.ts'

let root: string
beforeEach(() => {
  root = mkdtempSync(path.join(tmpdir(), 'program-'))
})
// Node tries again while the folder is still busy, as it can be shortly after files in it were
// written.
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 5 }))

const start = (changes: Partial<ClaudeEngine> = {}) => bridgeForTests(root, scriptedEngine(changes))
const minutes = (count: number) => count * 60_000

// The last two rows guard against doubling: a version already in the name isn't added again, and
// neither is a leading "Claude".
it.each([
  ['default', 'Default (recommended)', 'Opus 4.8 · best', 'Claude 추천 (Opus 4.8)'],
  ['default', 'Default (recommended)', '', 'Claude 추천'],
  ['sonnet', 'Sonnet', 'Sonnet 5 · everyday', 'Claude Sonnet 5'],
  ['sonnet', 'Sonnet 5', 'Sonnet 5 · everyday', 'Claude Sonnet 5'],
  ['opus', 'Claude Opus', '', 'Claude Opus'],
])('shows the model %s, %s, as people know it', (value, displayName, description, shown) => {
  expect(modelDisplayName({ value, displayName, description })).toBe(shown)
})

it('asks who is signed in only now and then, and takes a failure for no answer', async () => {
  let asked = 0
  // Null makes the scripted check throw, which stands for a program that can't say.
  let signedIn: boolean | null = true
  const { bridge, timers } = start({
    authStatus: async () => {
      asked += 1
      if (signedIn === null) throw new Error('busy')
      return { signedIn, account: null }
    },
  })
  const status = (fresh = false) => bridge.handle('claude/status', { fresh })
  // Both calls begin before either has its answer, so they have to share one question.
  await Promise.all([status(), status()])
  // Array items are evaluated in order, so `asked` is read after the status has arrived. Three
  // calls so far, one question.
  expect([await status(), asked]).toEqual([expect.objectContaining({ ready: true, source: 'app' }), 1])
  // One millisecond past five minutes the remembered yes is too old, so the next call asks again
  // and the count becomes 2. The failed check must give null, not the old yes.
  await timers.advance(minutes(5) + 1)
  signedIn = null
  expect([await status(), asked]).toEqual([expect.objectContaining({ ready: false, signedIn: null }), 2])
  // Nobody is kept from working by a state that can't be told.
  await expect(bridge.handle('thread/start')).resolves.toMatchObject({ model: 'claude:default' })
  signedIn = false
  // The clock hasn't moved, so `fresh` is what makes the bridge ask at once and learn of the no.
  // Only this definite no makes `thread/start` fail.
  await status(true)
  await expect(bridge.handle('thread/start')).rejects.toMatchObject({ code: -32021 })
  await bridge.close()
})

it('remembers models and usage, and asks anew when they are old', async () => {
  let probes = 0
  // Expected from this: 130 is capped at 100, `other` doesn't appear among the windows, and 5 used
  // of 50 makes 10 percent.
  const rate_limits = {
    five_hour: { utilization: 130, resets_at: 'x' },
    other: { utilization: 1 },
    extra_usage: { monthly_limit: 50, used_credits: 5 },
  }
  const probe = async (_location: unknown, { usage }: { readonly usage: boolean }) => {
    probes += 1
    // The entry without a value has to disappear: `toMatchObject` compares array lengths, so a
    // second model would fail the test.
    const models = [{ value: 'new', displayName: 'New' }, { displayName: 'nameless' }]
    return {
      ok: true,
      models,
      account: null,
      usage: usage ? { rate_limits, subscription_type: 'max' } : null,
      error: null,
    }
  }
  const { bridge, timers } = start({ probe })
  for (const _ of [1, 2]) {
    expect(await bridge.handle('model/list')).toMatchObject({ data: [{ id: 'claude:new', isDefault: true }] })
  }
  // The second round was answered from memory.
  expect(probes).toBe(1)
  const used = {
    available: true,
    windows: [{ id: 'five_hour', utilization: 100 }],
    extra: { utilization: 10, currency: 'USD' },
  }
  expect(await bridge.handle('claude/usage')).toMatchObject(used)
  await bridge.handle('claude/usage')
  // Two usage calls add one probe, as the second is served from memory.
  expect(probes).toBe(2)
  await bridge.handle('claude/usage', { fresh: true })
  await timers.advance(minutes(31))
  await bridge.handle('model/list')
  // The fresh usage call made the third probe, and the model list, more than 30 minutes old by
  // then, the fourth.
  expect(probes).toBe(4)
  await bridge.close()
  // A new bridge on the same folder whose probe fails: the model can only come from what the first
  // bridge left there.
  const later = start({ probe: async () => ({ ok: false, models: [], account: null, usage: null, error: 'x' }) })
  expect(await later.bridge.handle('model/list')).toMatchObject({ data: [{ id: 'claude:new' }] })
  await later.bridge.close()
})

describe('signing in', () => {
  it('watches one window until somebody is signed in, or it is closed', async () => {
    let signedIn = false
    let opened = 0
    // Lets the test close the second window when it chooses. The first never closes, so its watch
    // can end only through the sign-in.
    const closing = Promise.withResolvers<void>()
    const { bridge, timers, told } = start({
      authStatus: async () => ({ signedIn, account: null }),
      openLogin: async () => {
        opened += 1
        return { exited: opened === 1 ? new Promise(() => undefined) : closing.promise }
      },
    })
    const login = () => bridge.handle('claude/login')
    expect(await login()).toEqual({ terminal: true })
    // While the first window is open a second login opens none: the answer says so and the count
    // stays 1.
    expect([await login(), opened]).toEqual([{ terminal: true, alreadyOpen: true }, 1])
    await timers.advance(6_000)
    expect(told('claude/login/completed')).toEqual([])
    signedIn = true
    await timers.advance(6_000)
    // Polled because the sign-in check is asynchronous and may finish after `advance` has
    // returned.
    await expect.poll(() => told('claude/login/completed')).toEqual([{ signedIn: true }])
    // With nobody signed in, the second watch has to end through the closing window, and reports
    // false.
    signedIn = false
    await login()
    closing.resolve()
    // Takes the last entry, since the completion of the first login is still in the list.
    await expect.poll(() => told('claude/login/completed').at(-1)).toEqual({ signedIn: false })
    await bridge.close()
  })

  it('says so where no window can be opened', async () => {
    const openLogin = async () => Promise.reject(new Error('claude_terminal_unsupported'))
    const { bridge } = start({ openLogin })
    await expect(bridge.handle('claude/login')).rejects.toMatchObject({ code: -32022, message: 'claude_unavailable' })
    // A program that can't be found has a code of its own, apart from the one for a window that
    // fails to open.
    const missing = start({ locate: async () => null })
    await expect(missing.bridge.handle('claude/login')).rejects.toMatchObject({ code: -32020 })
    await Promise.all([bridge.close(), missing.bridge.close()])
  })
})

// The message keeps only what stands before the colon, so details such as `404` or `no` don't
// reach the caller. An error of no known kind gets the general code -32022.
it.each([
  ['claude_manifest_unavailable:404', -32023, 'claude_manifest_unavailable'],
  ['claude_integrity_mismatch', -32023, 'claude_integrity_mismatch'],
  ['claude_platform_unsupported', -32024, 'claude_platform_unsupported'],
  ['EACCES: no', -32022, 'EACCES'],
])('an install that fails with %s', async (failure, code, message) => {
  const { bridge } = start({ install: async () => Promise.reject(new Error(failure)) })
  await expect(bridge.handle('claude/install')).rejects.toMatchObject({ code, message })
  await bridge.close()
})

describe('a program that is not our own copy', () => {
  const locate = (source: ClaudeSource) => async () => ({ command: 'c', args: [], path: 'c', source })
  const record = (): JsonRecord => JSON.parse(readFileSync(path.join(root, 'update.json'), 'utf8'))

  it('is brought to our version by itself, once the application runs', async () => {
    const { bridge, told } = start({ locate: locate('path') })
    // No call is made here: creating the bridge is enough to start loading and, after it, the
    // update. The `to` is not the `1` that the scripted install returns.
    await expect.poll(() => told('claude/updated')).toEqual([{ from: 'path', to: '2.1.285' }])
    expect(record()).toMatchObject({ ok: true })
    await bridge.close()
  })

  // The two rows stand on either side of a pause of one hour after a failed update: 59 minutes is
  // too soon, 61 is enough.
  it.each([
    [59, 0],
    [61, 1],
  ])('after a failure %i minutes ago: %i attempts', async (ago, attempts) => {
    let installs = 0
    const install = async () => {
      installs += 1
      throw new Error('claude_download_failed')
    }
    // Made for its clock alone: the age of the failure must be counted from the time at which
    // hand-driven timers start.
    const { timers } = start({ locate: async () => null })
    // Written before the tested bridge exists, because a bridge begins to load as soon as it is
    // created.
    writeFileSync(path.join(root, 'update.json'), JSON.stringify({ ok: false, checkedAt: timers.now() - minutes(ago) }))
    const { bridge, logged } = start({ locate: locate('official'), install })
    // Its answer comes only after loading, when the background update has been set off. Without
    // this wait, the poll for 0 attempts would pass before anything could happen.
    await bridge.handle('initialize')
    await expect.poll(() => installs).toBe(attempts)
    if (attempts > 0) await expect.poll(() => logged).toContain('claude_update claude_download_failed')
    await bridge.close()
  })
})
