/*
 * Checks the log at its four outlets, memory, console, windows and disk, and the operation that
 * saves a text for support. The setup builds a new log for each test and catches console lines in
 * `printed` and window entries in `sent`. Nothing reaches the disk before `initDiskLog`, and lines
 * are written in batches, so tests flush before they read the file. The same redactor serves the
 * log and the saving.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { LogEntry } from '../../common/app/log-entry.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { type AppLog, createLog } from './app-log.ts'
import { logOperations } from './log-operations.ts'
import { createRedactor, type Redactor } from './redaction.ts'

const longKey = 'a-key-that-was-stored-once'
let folder: string
let platform: RecordedPlatform
let redactor: Redactor
let log: AppLog
let printed: string[]
let sent: LogEntry[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'app-log-'))
  platform = createRecordedPlatform({ folder })
  redactor = createRedactor(platform.system)
  printed = []
  sent = []
  log = createLog({
    folder: join(folder, 'logs'),
    redactor,
    timers: platform.timers,
    console: {
      // The prefix records which console method was used, so a test can tell the levels apart.
      log: (line: string) => printed.push(`log ${line}`),
      warn: (line: string) => printed.push(`warn ${line}`),
      error: (line: string) => printed.push(`error ${line}`),
    },
    sendToWindows: (entry) => {
      sent.push(entry)
      // Plays a window that can't be reached. The entry is noted first, so a test can see that it
      // was sent and that logging doesn't throw.
      if (entry.source === 'closing') throw new Error('no window')
    },
  })
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/**
 * The disk log holds one JSON object per line; the empty piece after the last newline is dropped
 * before parsing.
 */
const diskLines = (name = 'app.log') =>
  readFileSync(join(folder, 'logs', name), 'utf8')
    .split('\n')
    .filter((line) => line !== '')
    .map((line) => JSON.parse(line) as Record<string, unknown>)

describe('an entry', () => {
  it('reaches memory, console, windows and disk without a registered key', async () => {
    // Memory, windows and console show a registered key by its last four characters, `…once`,
    // while the data on the disk has `[Filtered]`.
    redactor.registerSecret(longKey)
    log.initDiskLog({ getOwnerKey: () => 'a1' })
    log.warn('main', `used ${longKey}`, { nested: { key: longKey }, path: join(folder, 'a') })
    await log.flushDiskLog()
    const masked = { seq: 1, level: 'warn', message: 'used …once', data: { nested: { key: '…once' } } }
    expect(log.recentLogEntries()).toMatchObject([masked])
    expect(sent).toMatchObject([masked])
    expect(printed[0]).toContain('warn [debug:main] used …once {')
    const line = readFileSync(join(folder, 'logs', 'app.log'), 'utf8')
    // The order of the fields counts too, and `seq` is not written to the disk.
    expect(Object.keys(JSON.parse(line))).toEqual(['ts', 'level', 'source', 'owner', 'message', 'data'])
    expect(JSON.parse(line)).toMatchObject({
      ts: '2026-01-05T01:00:00.000Z',
      owner: 'a1',
      data: { nested: { key: '[Filtered]' }, path: join('<HOME>', 'a') },
    })
  })

  it('may carry anything', () => {
    const shared = { a: 1 }
    // A collection of what JSON can't carry as it is: `JSON.stringify` throws on a bigint and
    // drops a function, and an `Error` would become an empty object. An object met for the second
    // time is written as `[circular]`, also when it is merely shared.
    const data = { shared, again: shared, run: () => 1, count: 1n, failure: new TypeError('no'), when: new Date(0) }
    log.error('closing', 'odd', data)
    expect(sent[0]?.data).toMatchObject({
      shared: { a: 1 },
      again: '[circular]',
      run: '[fn:run]',
      count: '1',
      failure: { name: 'TypeError', message: 'no' },
      when: '1970-01-01T00:00:00.000Z',
    })
  })

  it('keeps the beginning of more than anybody reads', () => {
    // Some 5.25 million characters (1,500 rows of 3,500) have to shrink to less than 100,000.
    log.info('main', 'large', { rows: Array(1_500).fill('x'.repeat(3_500)) })
    expect(JSON.stringify(sent[0]).length).toBeLessThan(100_000)
  })

  it('loses a key that a cut would halve', async () => {
    const key = `AI${'za'}SyA-1234567890_abcdefghijklmnopqrstu`
    log.initDiskLog()
    // The filler is 3,990 × 2 = 7,980 characters long and a message is cut at 8,000, so the cut
    // would fall 20 characters into the key. Keys have to be removed before the cut, since the
    // half that is left would no longer be recognised.
    log.info('main', `${'x '.repeat(3_990)}${key}`, { text: `${'y '.repeat(1_990)}${key}${'z'.repeat(100)}` })
    await log.flushDiskLog()
    const [line] = diskLines()
    expect(JSON.stringify(line)).not.toContain(key.slice(0, 6))
    // This key was never registered, so memory shows it in full; the disk recognises it by its
    // form.
    expect(log.recentLogEntries()[0]?.message).toContain(key)
    log.info('main', '가'.repeat(10_000))
    await log.flushDiskLog()
    // The limit counts characters and not bytes, of which this syllable takes three in UTF-8. Of
    // 10,000 characters 8,000 stay, and the note names the other 2,000.
    expect(diskLines()[1]?.message).toBe(`${'가'.repeat(8_000)}…[+2000 chars]`)
  })
})

it('keeps the newest 500 entries, and counts on after they were cleared', () => {
  for (let count = 0; count < 501; count += 1) log.debug('main', 'x')
  // Of 501 entries the first has gone, so the numbers run from 2 to 501. Clearing empties the
  // memory but not the counter, and the next entry is 502.
  expect(log.recentLogEntries().map((entry) => entry.seq)).toEqual(Array.from({ length: 500 }, (_, index) => index + 2))
  log.clearRecentLog()
  log.info('main', 'y')
  expect(log.recentLogEntries()).toMatchObject([{ seq: 502 }])
})

describe('the log on the disk', () => {
  it('starts when told, in batches, without debug lines and progress', async () => {
    log.info('main', 'too early')
    log.initDiskLog()
    log.debug('main', 'no')
    // Left out because of its source, although its level is `error`.
    log.error('py-progress', 'no')
    log.info('main', 'yes')
    await platform.timers.advance(500)
    await log.flushDiskLog()
    expect(diskLines()).toMatchObject([{ message: 'yes', owner: null }])
  })

  it('begins a new file before the limit is passed, and keeps one older', async () => {
    log.initDiskLog({ maxBytes: 300 })
    // The first two lines take about 190 bytes together and share a file. The long one alone
    // passes 300, so it gets a new file, and `four` begins another. With one older file kept,
    // `one` and `two` are gone.
    for (const message of ['one', 'two', 'x'.repeat(400), 'four']) {
      log.info('main', message)
      await log.flushDiskLog()
    }
    expect(diskLines('app.1.log')).toMatchObject([{ message: 'x'.repeat(400) }])
    expect(diskLines()).toMatchObject([{ message: 'four' }])
  })

  it('has the line that explains a crash when the process ends at once', () => {
    log.initDiskLog()
    log.info('main', 'on its way')
    // Not awaited, so this batch is still being written when the process ends, and the next one
    // waits behind it.
    void log.flushDiskLog()
    log.info('main', 'waits behind it')
    void log.flushDiskLog()
    log.error('main', 'uncaughtException', new Error('broken'))
    // Has to bring out what is on its way, what is waiting and the last line, in that order,
    // before it returns.
    log.flushDiskLogSync()
    expect(diskLines().map((line) => line.message)).toEqual(['on its way', 'waits behind it', 'uncaughtException'])
  })

  it('warns once, and writes again when the disk lets it', async () => {
    // A file where the folder should be makes each write fail until it is removed. The two lost
    // lines are not written afterwards.
    writeFileSync(join(folder, 'logs'), 'a file in the way')
    log.initDiskLog()
    for (const message of ['lost', 'lost too']) {
      log.info('main', message)
      await log.flushDiskLog()
    }
    expect(printed.filter((line) => line.includes('[disk-log] write failed'))).toHaveLength(1)
    rmSync(join(folder, 'logs'))
    log.info('main', 'kept')
    await log.flushDiskLog()
    expect(diskLines()).toMatchObject([{ message: 'kept' }])
  })

  it("never hands out another account's lines", async () => {
    let owner: string | null = 'a'
    log.initDiskLog({
      getOwnerKey: () => {
        // An owner that can't be found out must not stop the logging. The line is then written
        // without an owner, like those of `null`.
        if (owner === 'broken') throw new Error('no account')
        return owner
      },
    })
    // The loop assigns to the outer `owner`, which `getOwnerKey` reads for each line. Account a
    // gets its own lines and those without an owner, but not the line of b.
    for (owner of ['a', 'b', null, 'broken', 'a']) log.info('main', `of ${owner}`)
    const tail = await log.readOwnerLogTail('a')
    expect(tail.match(/of \w+/g)).toEqual(['of a', 'of null', 'of broken', 'of a'])
    expect((await log.readOwnerLogTail(null)).match(/of \w+/g)).toEqual(['of null', 'of broken'])
    // Index 3 is the last of the four lines, and the 1 stands for its newline. A limit of exactly
    // that size returns the line; one byte less returns nothing, because a line is never cut.
    const lineBytes = Buffer.byteLength(tail.split('\n')[3] ?? '') + 1
    expect(await log.readOwnerLogTail('a', lineBytes)).toMatch(/^\{.*"of a"\}\n$/)
    expect(await log.readOwnerLogTail('a', lineBytes - 1)).toBe('')
  })
})

describe('operations of the debug console', () => {
  // Looks the window up at the moment of the call, so the test has to create one first.
  const call = () => ({ window: platform.createdWindows[0] ?? expect.fail('no window') })

  it('save the text that the user hands on without secrets and names', async () => {
    await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '#000' })
    const operations = logOperations({ platform, log, redactor })
    // No answer was prepared for the dialog, which counts as the user closing it.
    expect(await operations.saveDebugLog(call(), 'a')).toEqual({ saved: false })
    const path = join(folder, 'log.txt')
    platform.script.saveAnswers.push(path)
    expect(await operations.saveDebugLog(call(), 'mail of kim@a.kr\ntoken=abc\n')).toEqual({ saved: true, path })
    // The clock stands at 01:00 UTC, which is 10:00 at +09:00. The text counts as 3 lines, because
    // the piece after its last newline is one as well.
    expect(readFileSync(path, 'utf8')).toBe(
      `TLW 지원 로그\n앱 1.0.0 · ${platform.system.id} x64 · OS 6.1.0\n저장 2026-01-05 10:00:00 (UTC+09:00) · 3줄\n\n` +
        'mail of <email>\ntoken=[Filtered]\n',
    )
    expect(platform.callsTo('dialogs.save')[0]?.[0]).toMatchObject({
      title: '지원 로그 저장',
      defaultPath: join(folder, 'Downloads', 'TLW-지원로그-20260105-100000.txt'),
    })
    mkdirSync(join(folder, 'taken'))
    // A folder as the target makes the writing fail. That has to reach the caller as an error and
    // must not look like a closed dialog.
    platform.script.saveAnswers.push(join(folder, 'taken'))
    await expect(operations.saveDebugLog(call(), null)).rejects.toThrow('EISDIR')
    expect(statSync(path).size).toBeGreaterThan(0)
  })
})
