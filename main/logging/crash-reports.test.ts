/*
 * Checks crash reporting from the dying process to the report that arrives, using a temporary
 * folder as the disk and a fake request function as the service. Reporters built by the same
 * helper share that folder, so one can pick up what another left, as separate runs of the
 * application would. The fake keeps every request it gets and answers with the status the test has
 * set. The scrubbing functions are also tested directly.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { type CrashReportParts, crashReportSwitch, createCrashReports } from './crash-reports.ts'
import { createCrashScrub, scrubCrashValue } from './crash-scrub.ts'
import { createRedactor } from './redaction.ts'

let folder: string
let requests: { url: string; lines: unknown[] }[]
let status: number

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'crash-reports-'))
  requests = []
  status = 200
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/**
 * The packaged default stands before the spread, so a case can override it; unpackaged, the
 * reporter would do nothing.
 */
function parts(system: Partial<CrashReportParts['system']> = {}): CrashReportParts {
  const platform = createRecordedPlatform({ folder, system: { packaged: true, ...system } })
  return {
    system: platform.system,
    redactor: createRedactor(platform.system),
    timers: platform.timers,
    address: 'https://0123456789abcdef@reports.example/42',
    // The request is recorded before the failure, so an attempt without a connection counts too.
    // Status 0 throws as fetch does when offline, since a Response can't be built with it.
    request: async (url, init) => {
      const lines = String(init?.body).trim().split('\n')
      requests.push({ url: String(url), lines: lines.map((line) => JSON.parse(line) as unknown) })
      if (status === 0) throw new TypeError('no connection')
      return new Response(null, { status })
    },
  }
}

it('sends a fatal error at the next start that has a connection, without names and secrets', async () => {
  const dying = createCrashReports(parts())
  // One more than the 30 breadcrumbs kept: number 0 drops out and "GET /1" comes first.
  for (let count = 0; count < 31; count += 1) {
    dying.addBreadcrumb({ category: 'http', message: `GET /${count}?sig=abc&x=1`, data: { by: 'kim@a.kr' } })
  }
  const error = new TypeError(`cannot read ${folder}/plan.json`)
  // A fixed stack covers both forms of a frame, with and without a function name. The report lists
  // them in reverse, so "open" comes last.
  error.stack = `TypeError: x\n    at open (${folder}/main/a.ts:3:5)\n    at file:///main/b.ts:7:1`
  dying.reportFatal('uncaughtException', error)

  status = 0
  await createCrashReports(parts()).sendWaiting()
  status = 200
  await createCrashReports(parts()).sendWaiting()
  await createCrashReports(parts()).sendWaiting()
  // The offline attempt and the delivery make two; the third start finds no file left to send.
  expect(requests).toHaveLength(2)
  expect(requests[1]?.url).toBe('https://reports.example/api/42/envelope/')
  expect(requests[1]?.lines[0]).toMatchObject({ dsn: 'https://0123456789abcdef@reports.example/42' })
  const event = requests[1]?.lines[2]
  expect(event).toMatchObject({
    release: 'kestrelby-desktop@1.0.0',
    level: 'fatal',
    tags: { handler: 'uncaughtException' },
    exception: {
      values: [
        {
          type: 'TypeError',
          value: 'cannot read <HOME>/plan.json',
          stacktrace: {
            frames: [
              { function: '<anonymous>', filename: 'file:///main/b.ts', lineno: 7 },
              { function: 'open', filename: '<HOME>/main/a.ts', lineno: 3, colno: 5 },
            ],
          },
        },
      ],
    },
    breadcrumbs: { values: { length: 30, 0: { message: 'GET /1?sig=[Filtered]&x=1', data: { by: '<email>' } } } },
  })
})

it.each<[string, Partial<CrashReportParts['system']>, string | null]>([
  ['a development build', { packaged: false }, 'https://key@a.kr/1'],
  ['a user who switched it off', { environment: { [crashReportSwitch]: '1' } }, 'https://key@a.kr/1'],
  ['a build without an address', {}, null],
  ['a build with a broken address', {}, 'reports'],
])('keeps silent for %s', async (_case, system, address) => {
  // The first two addresses are valid, so only the build or the switch can cause the silence.
  const reports = createCrashReports({ ...parts(system), address })
  reports.reportFatal('uncaughtException', new Error('x'))
  reports.reportMessage('x', 'x')
  await reports.sendWaiting()
  expect(requests).toEqual([])
  expect(readdirSync(folder)).toEqual([])
})

it('scrubs down to the deepest text, and ends where a record holds itself', () => {
  const { scrubCrashEventText } = createCrashScrub('C:\\Users\\민수', createRedactor(createRecordedPlatform().system))
  // Upper and lower case don't matter for the home path, but the user's name must stand alone: in
  // "민수님" another letter follows, so it stays.
  expect(scrubCrashEventText('c:\\users\\민수\\a 민수 민수님 auth=x')).toBe('<HOME>\\a <user> 민수님 auth=[Filtered]')
  const cycle: Record<string, unknown> = { text: 'a' }
  cycle.self = { inner: [cycle] }
  expect(scrubCrashValue(cycle, () => 'b')).toEqual({ text: 'b', self: { inner: ['[circular]'] } })
})
