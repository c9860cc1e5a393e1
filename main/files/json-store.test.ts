/*
 * Exercises the queued store, the immediate writers, the plain atomic writer and the guarded
 * readers on real files in a temporary folder that is new for each test. Failures are injected by
 * wrapping the file calls, and the waits of those tests run on a clock moved by hand, so that a
 * 30-second retry costs no real time. The tests usually look at two things: the content of
 * state.json, and the names left beside it, since a stray copy counts as a failure too. `folder`
 * and `path` are shared and set anew before each test.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { atomicWrite, type FileCalls, nodeFileCalls, uniqueTimestampMs, type WriteTools } from './atomic-write.ts'
import { parseJsonGuarded, readJsonFile, readJsonFileSync } from './json-read.ts'
import { createJsonStore, writeJsonSync, writeJsonSyncOrThrow } from './json-store.ts'

const limit = { maxBytes: 1_000 }
let folder: string
let path: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'json-store-'))
  path = join(folder, 'state.json')
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

const stored = (): unknown => JSON.parse(readFileSync(path, 'utf8'))
/**
 * Includes temporary, old and corrupt copies alike, so an empty list shows that a write left
 * nothing at all behind.
 */
const siblings = () => readdirSync(folder).filter((name) => name !== 'state.json')

type Step = 'create' | 'rename' | 'move aside'
/** Real files, except that the calls for which `fails` gives a code fail with it. */
function toolsThatFail(fails: (step: Step, from: string, to: string) => string | null | undefined) {
  // Starts at the real time because the store subtracts the modification times of real files from
  // this clock to find their age.
  const timers = createHandDrivenTimers(Date.now())
  // Throws an error with a `code` property, as Node's file calls do. On null or undefined it
  // returns and the real call goes ahead.
  const check = (step: Step, from: string, to: string) => {
    const code = fails(step, from, to)
    if (code) throw Object.assign(new Error(code), { code })
  }
  // Judges by the target alone: a move to state.json is a "rename", one to state.json.old-17 is a
  // "move aside". Putting an older file back also ends in .json and so counts as a "rename"; tests
  // that must let that through check for a source ending in .tmp as well.
  const stepOf = (to: string): Step => (to.endsWith('.json') ? 'rename' : 'move aside')
  const files: FileCalls = {
    ...nodeFileCalls,
    // The check sits inside the async function, so an injected failure arrives as a rejected
    // promise and not as a throw at the call.
    writeNew: async (to, bytes, mode) => {
      check('create', '', to)
      await nodeFileCalls.writeNew(to, bytes, mode)
    },
    writeNewSync: (to, bytes, mode) => {
      check('create', '', to)
      nodeFileCalls.writeNewSync(to, bytes, mode)
    },
    rename: async (from, to) => {
      check(stepOf(to), from, to)
      await nodeFileCalls.rename(from, to)
    },
    renameSync: (from, to) => {
      check(stepOf(to), from, to)
      nodeFileCalls.renameSync(from, to)
    },
  }
  const tools: WriteTools = { files, timers, random: () => 0 }
  return { tools, timers }
}

/** Lets files work for real while the waits between tries pass at once. */
async function hurry<T>(work: Promise<T>, timers: ReturnType<typeof createHandDrivenTimers>): Promise<T> {
  let done = false
  // Both outcomes end the loop below. The second handler also keeps a rejection from counting as
  // unhandled before the caller awaits it.
  work.then(
    () => {
      done = true
    },
    () => {
      done = true
    },
  )
  // Each round gives real file work a turn of the event loop and then moves the clock by 50 ms.
  // Without the first, no file call would finish; without the second, a wait between tries would
  // never end.
  while (!done) {
    await setImmediate()
    await timers.advance(50)
  }
  return work
}

describe('queued writes', () => {
  it('stores the newest state and gives every caller of a merged write its result', async () => {
    const store = createJsonStore()
    let state = 1
    const provider = () => ({ state })
    // The store asks the provider before this call returns, so this write starts out with state 1.
    const results = [store.writeJsonFile(path, provider, limit)]
    state = 2
    // Waits behind the running write and is replaced by the next call before its turn comes. Both
    // calls get the same promise.
    results.push(store.writeJsonFile(path, () => ({ state: 'never asked' }), limit))
    results.push(store.writeJsonFile(path, provider, limit))
    // Still ahead of the queued write's turn, because no await has let the store go on. Its
    // provider therefore reads 3.
    state = 3
    expect(await Promise.all(results)).toEqual([{ ok: true }, { ok: true }, { ok: true }])
    expect(stored()).toEqual({ state: 3 })
    expect(siblings()).toEqual([])
  })

  // None of these could succeed on a later try, so the store plants no retry and the flush finds
  // nothing to do. JSON.stringify throws on a bigint and returns undefined for undefined; both
  // become ESERIALIZE. The limit counts bytes, not characters: 400 syllables of 3 bytes make
  // 1,200, above the 1,000 allowed.
  it.each([
    ['a value that is no JSON', () => ({ big: 1n }), limit, 'ESERIALIZE'],
    ['nothing', () => undefined, limit, 'ESERIALIZE'],
    ['a value above its limit', () => ({ text: '가'.repeat(400) }), limit, 'ETOOLARGE'],
    [
      'a provider that throws',
      () => {
        throw new Error('state is gone')
      },
      limit,
      'UNKNOWN',
    ],
  ])('refuses %s for good and keeps the current file', async (_case, provider, options, code) => {
    writeFileSync(path, '{"kept":true}')
    const store = createJsonStore()
    expect(await store.writeJsonFile(path, provider, options)).toMatchObject({ ok: false, code, willRetry: false })
    expect(stored()).toEqual({ kept: true })
    expect(siblings()).toEqual([])
    expect(store.flushDirtyJsonWrites()).toBe(0)
  })

  it('does not recreate a folder that the user deleted', async () => {
    const { tools, timers } = toolsThatFail(() => null)
    const result = await createJsonStore(tools).writeJsonFile(join(folder, 'gone', 'a.json'), () => ({}), limit)
    expect(result).toEqual({ ok: false, code: 'ENOENT', willRetry: false, failures: 0 })
    // An empty list shows that neither a wait between tries nor a background retry was started.
    expect(timers.waiting).toEqual([])
  })

  it('moves a busy file aside, and keeps one older version', async () => {
    writeFileSync(path, '{"rev":1}')
    writeFileSync(`${path}.old-17`, '{}')
    // Fails just the first rename into place. The file in the way then gets a 13-digit stamp, and
    // pruning keeps the highest one, so old-17 goes.
    let busy = true
    const { tools, timers } = toolsThatFail((step) => {
      if (step !== 'rename' || !busy) return null
      busy = false
      return 'EPERM'
    })
    const store = createJsonStore(tools)
    expect(
      await hurry(
        store.writeJsonFile(path, () => ({ rev: 2 }), limit),
        timers,
      ),
    ).toEqual({ ok: true })
    expect(stored()).toEqual({ rev: 2 })
    expect(siblings()).toEqual([expect.stringMatching(/^state\.json\.old-\d{13}$/)])
  })

  it('never leaves the file missing, and goes on trying in the background', async () => {
    writeFileSync(path, '{"rev":1}')
    let locked = true
    // Blocks the new content alone. The current file can still be moved aside and put back, which
    // is what the unchanged rev 1 and the empty sibling list show.
    const { tools, timers } = toolsThatFail((step, from) =>
      locked && step === 'rename' && from.endsWith('.tmp') ? 'EBUSY' : null,
    )
    const store = createJsonStore(tools)
    const write = () =>
      hurry(
        store.writeJsonFile(path, () => ({ rev: 2 }), limit),
        timers,
      )
    expect(await write()).toEqual({ ok: false, code: 'EBUSY', willRetry: true, failures: 1 })
    expect(stored()).toEqual({ rev: 1 })
    expect(siblings()).toEqual([])
    expect(await write()).toMatchObject({ failures: 2 })
    locked = false
    // The second failure in a row picks the second background delay, 30,000 ms, and cancels the
    // timer of the first. A precision of -3 allows a difference below 500 ms, room for the 50 ms
    // steps that `hurry` may take after the timer is set.
    expect(timers.waiting).toEqual([expect.closeTo(30_000, -3)])
    await timers.advance(30_000)
    // The timer starts a write that nobody awaits, so the test has to poll until it lands.
    await expect.poll(stored).toEqual({ rev: 2 })
  })

  it('puts a damaged file back when its successor cannot take its place', async () => {
    writeFileSync(path, 'damaged')
    const full = toolsThatFail((step, from) => (step === 'rename' && from.endsWith('.tmp') ? 'ENOSPC' : null))
    const quarantine = { ...limit, quarantineExisting: true }
    // Needs no `hurry`, since this code leads to no wait between tries. The background retry it
    // plants stays on a clock that is not moved again.
    expect(await createJsonStore(full.tools).writeJsonFile(path, () => ({}), quarantine)).toMatchObject({ ok: false })
    expect(writeJsonSync(path, {}, quarantine, full.tools)).toMatchObject({ ok: false, code: 'ENOSPC' })
    expect(readFileSync(path, 'utf8')).toBe('damaged')
    expect(siblings()).toEqual([])
  })

  it('keeps a damaged file beside the new one, also when a newer write takes over', async () => {
    writeFileSync(path, 'damaged')
    for (const stamp of [1, 2, 3, 4]) writeFileSync(`${path}.corrupt-${stamp}`, '')
    const store = createJsonStore()
    const first = store.writeJsonFile(path, () => ({ rev: 1 }), { ...limit, quarantineExisting: true })
    // Doesn't ask for quarantine itself. When it takes over from the first write, it has to
    // inherit that request, or the damaged file would be lost.
    const second = store.writeJsonFile(path, () => ({ rev: 2 }), limit)
    await Promise.all([first, second])
    // Five corrupt copies shrink to the three with the highest stamps. The sort is by text, so the
    // new 13-digit stamp, which begins with 1, comes before 3 and 4.
    const corrupt = siblings().sort()
    expect(corrupt).toEqual([expect.stringMatching(/corrupt-\d{13}$/), 'state.json.corrupt-3', 'state.json.corrupt-4'])
    expect(readFileSync(join(folder, corrupt[0] ?? ''), 'utf8')).toBe('damaged')
  })

  it('clears strays of a crash, not the temporary file of another process', async () => {
    for (const name of ['.state.json.1-aaaaaa.tmp', '.state.json.2-bbbbbb.tmp']) writeFileSync(join(folder, name), '')
    // In seconds, as utimesSync takes them: one second past the ten minutes after which a
    // temporary file counts as a stray. The other file is fresh and may belong to a write still
    // going on.
    const longAgo = Date.now() / 1000 - 601
    utimesSync(join(folder, '.state.json.1-aaaaaa.tmp'), longAgo, longAgo)
    await createJsonStore().writeJsonFile(path, () => ({}), limit)
    expect(siblings()).toEqual(['.state.json.2-bbbbbb.tmp'])
  })
})

describe('the last save before the process ends', () => {
  it('writes what runs, waits or failed', async () => {
    let locked = true
    const { tools, timers } = toolsThatFail((step, from) =>
      locked && step === 'rename' && from.endsWith('.tmp') ? 'EBUSY' : null,
    )
    const store = createJsonStore(tools)
    const [failing, running] = [join(folder, 'failing.json'), join(folder, 'running.json')]
    let rev = 1
    const provider = () => ({ rev })
    await hurry(store.writeJsonFile(failing, provider, limit), timers)
    locked = false
    // Leaves one path running and another with a write running and one queued, beside the path
    // that has already failed.
    const results = [running, path, path].map((file) => store.writeJsonFile(file, provider, limit))
    rev = 2
    // Counts files, not calls: state.json has two writes under way but is written once.
    expect(store.flushDirtyJsonWrites()).toBe(3)
    const written = () => [failing, running, path].map((file) => JSON.parse(readFileSync(file, 'utf8')))
    expect(written()).toEqual(Array(3).fill({ rev: 2 }))
    // The running writes hold rev 1, and a provider asked again would give 3. Files that still say
    // 2 show that nothing was written after the flush.
    rev = 3
    expect(await hurry(Promise.all(results), timers)).toEqual(Array(3).fill({ ok: true }))
    expect(written()).toEqual(Array(3).fill({ rev: 2 }))
    expect(readdirSync(folder).sort()).toEqual(['failing.json', 'running.json', 'state.json'])
    expect(store.flushDirtyJsonWrites()).toBe(0)
  })

  it('is not undone by an older write whose rename is already under way', async () => {
    const landing = Promise.withResolvers<void>()
    const begun = Promise.withResolvers<void>()
    const { tools } = toolsThatFail(() => null)
    // Holds back just the asynchronous rename. The flush uses the synchronous calls, which still
    // pass straight through.
    const files: FileCalls = {
      ...tools.files,
      rename: async (from, to) => {
        begun.resolve()
        await landing.promise
        await nodeFileCalls.rename(from, to)
      },
    }
    const store = createJsonStore({ ...tools, files })
    let rev = 1
    const write = store.writeJsonFile(path, () => ({ rev }), limit)
    await begun.promise
    rev = 2
    // Writes rev 2, marks the running write as overtaken and deletes its temporary file. The held
    // rename then finds no source, yet its caller gets ok, because newer content is in place.
    store.flushDirtyJsonWrites()
    landing.resolve()
    expect(await write).toEqual({ ok: true })
    expect(stored()).toEqual({ rev: 2 })
  })
})

describe('writes at once', () => {
  it('say which file could not be saved and why', () => {
    const { tools } = toolsThatFail((step) => (step === 'create' ? 'EROFS' : null))
    expect(() => writeJsonSyncOrThrow(path, {}, limit, tools)).toThrow('state.json 저장 실패(EROFS)')
    expect(() => writeJsonSyncOrThrow(join(folder, 'gone', 'a.json'), {}, limit)).toThrow('a.json 저장 실패(ENOENT)')
  })

  // Unlike the queue, which keeps one older version, the throwing writer removes them all after a
  // successful save.
  it('leave no older copy behind', () => {
    writeFileSync(path, '{}')
    let busy = true
    const { tools } = toolsThatFail((step) => {
      if (step !== 'rename' || !busy) return null
      busy = false
      return 'EACCES'
    })
    writeJsonSyncOrThrow(path, { rev: 2 }, { ...limit, mode: 0o600 }, tools)
    expect(stored()).toEqual({ rev: 2 })
    expect(siblings()).toEqual([])
    expect(statSync(path).mode & 0o777).toBe(0o600)
  })
})

describe('other stores of small files', () => {
  it('keep their own temporary name, and get past one that a crash left', async () => {
    const left = join(folder, 'state.json.tmp')
    // The wider mode matters: a mode applies when a file is created, so writing into this leftover
    // would keep 0o644 and fail the check below.
    writeFileSync(left, 'half of an old wri', { mode: 0o644 })
    await atomicWrite(path, 'secret', { temporaryName: 'state.json.tmp', mode: 0o600 })
    expect(readFileSync(path, 'utf8')).toBe('secret')
    expect(statSync(path).mode & 0o777).toBe(0o600)
    expect(siblings()).toEqual([])
  })

  it('wait for a busy file, which none of them would find under another name', async () => {
    writeFileSync(path, 'old')
    let busy = true
    // No `movesAside` is passed here, so the writer tries the same rename again after a wait.
    const { tools, timers } = toolsThatFail((step) => {
      if (step !== 'rename' || !busy) return null
      busy = false
      return 'EPERM'
    })
    expect(await hurry(atomicWrite(path, 'new', {}, tools), timers)).toBe('written')
    expect([readFileSync(path, 'utf8'), siblings()]).toEqual(['new', []])
  })

  it('never share a stamp', () => {
    const now = Date.now() + 60_000
    // The left call runs first. The right one asks for an earlier time but must still get a later
    // stamp, exactly one higher, hence -1.
    expect(uniqueTimestampMs(now + 1) - uniqueTimestampMs(now)).toBe(-1)
    expect(new Set([now, now, now - 5].map(uniqueTimestampMs)).size).toBe(3)
  })
})

describe('reading', () => {
  // The innermost {} counts as a level: nested(1) is {} and nested(2) is {"a":{}}.
  const nested = (depth: number) => `${'{"a":'.repeat(depth - 1)}{}${'}'.repeat(depth - 1)}`

  it.each([
    ['a leading byte-order mark', '\uFEFF{"a":1}', 'ok'],
    ['32 levels', nested(32), 'ok'],
    ['33 levels', nested(33), 'too_deep'],
    ['a nesting that no call stack survives', `${'['.repeat(100_000)}${']'.repeat(100_000)}`, 'not_object'],
    ['a key into the prototype', '{"a":[{"__proto__":{}}]}', 'forbidden_key'],
    ['a list', '[]', 'not_object'],
    ['half a file', '{"a":', 'invalid_json'],
    ['no content', '', 'invalid_json'],
  ])('judges %s', (_case, text, verdict) => {
    // The longest text above has 200,000 bytes, so size never decides a verdict here.
    const parsed = parseJsonGuarded(Buffer.from(text), 1_000_000)
    expect(parsed.ok ? 'ok' : parsed.reason).toBe(verdict)
  })

  it('offers the best version beside a missing or damaged file', async () => {
    const unfinished = '.state.json.9-abcdef.tmp'
    writeFileSync(`${path}.old-5`, '{"rev":7,"updatedAt":"2026-02-01T00:00:00.000Z"}')
    writeFileSync(`${path}.old-6`, '{"rev":7,"updatedAt":"2026-01-01T00:00:00.000Z"}')
    writeFileSync(`${path}.corrupt-7`, '{"rev":99}')
    writeFileSync(join(folder, unfinished), '{"rev":9}')
    // Revision 9 beats the two sevens, though its file was never renamed into place. The corrupt
    // copy is no candidate, despite its 99.
    expect(await readJsonFile(path, limit)).toEqual({
      kind: 'missing',
      recovered: { value: { rev: 9 }, from: unfinished },
    })
    writeFileSync(path, 'x')
    // Cutting off the brace rules this file out. The two old copies tie at revision 7, so the
    // later updatedAt decides, against the higher stamp of old-6.
    writeFileSync(join(folder, unfinished), '{"rev":9')
    expect(await readJsonFile(path, limit)).toMatchObject({
      kind: 'parse_error',
      reason: 'invalid_json',
      recovered: { from: 'state.json.old-5' },
    })
  })

  it('tells a file that cannot be read from one that is missing', async () => {
    // A folder in the file's place gives a read error of its own. Treating it as missing would
    // suggest that there is nothing to lose.
    expect(await readJsonFile(folder, { maxBytes: 1e6 })).toEqual({ kind: 'io_error', code: 'EISDIR' })
    expect(readJsonFileSync(folder, { maxBytes: 1e6 })).toEqual({ kind: 'io_error', code: 'EISDIR' })
    expect(readJsonFileSync(path, limit)).toEqual({ kind: 'missing', recovered: null })
  })
})
