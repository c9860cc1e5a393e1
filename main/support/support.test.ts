import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { SupportInquiry } from '../../common/support/inquiry.ts'
import { type RunningAccountService, startAccountService } from '../../stand-ins/account-service/account-service.ts'
import { createAccountService } from '../account/account-service.ts'
import { signedOutSession } from '../account/session-record.ts'
import type { Call } from '../operations.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { supportOperations } from './operations.ts'
import { supportPageUrl } from './support-pages.ts'

const haneul = 'haneul@tallowin.example'
const bada = 'bada@tallowin.example'
const inquiry: SupportInquiry = {
  kind: 'bug',
  area: 'remake',
  title: ' 멈춰요 ',
  body: '내보내기를 누르면 멈춰요.',
  withDiagnostics: true,
  withScreenshot: true,
}

let service: RunningAccountService
let platform: RecordedPlatform
let call: Call
let email: string | null

beforeEach(async () => {
  service = await startAccountService()
  platform = createRecordedPlatform({ folder: mkdtempSync(join(tmpdir(), 'tallowin-support-')) })
  call = { window: await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '#fff' }) }
  email = haneul
})
afterEach(() => service.close())

function support() {
  // Both accounts are signed in up front, so that switching `email` later needs no further sign-in
  // at the account service.
  const credentials = new Map([haneul, bada].map((account) => [account, service.signIn(account)]))
  return supportOperations({
    platform,
    log: { warn: () => {} },
    account: {
      // With `email` null, or set to an account outside the map, the credential is null, which is
      // the signed-out case.
      credential: () => credentials.get(email ?? '') ?? null,
      service: createAccountService(service.url),
      session: () => signedOutSession('linux-x64-00000000'),
    },
    // Read anew at each call, so an operation that asks before and after a wait can notice that
    // the account has changed.
    ownerKey: () => email,
    mainWindow: () => ({ destroyed: false, capture: async () => Buffer.from('picture') }),
    readOwnerLogTail: async (owner) => `line of ${owner}\n`,
    redact: (text) => text.replaceAll(haneul, '<email>'),
    // The spaces and the closing slash are there on purpose: the test of opened pages expects
    // `/t/7` directly after the plain service address.
    devEnv: (name) => (name === 'KESTRELBY_SUPPORT_URL' ? ` ${service.url}/ ` : undefined),
  })
}

/**
 * Counts requests that reached the service, which shows whether an operation went to the network
 * or answered by itself.
 */
const asked = (path: string) => service.requests.filter((request) => request.path === path).length

describe('an inquiry', () => {
  it('goes out with the picture and the report that the user has seen', async () => {
    const operations = support()
    const { diagnostics } = await operations.supportPrepare()
    expect(diagnostics.log).toBe('line of <email>\n')
    expect(await operations.supportSend(call, inquiry)).toEqual({ ok: true, no: 1, extras: 'saved' })
    const [sent] = service.account(haneul).inquiries
    expect(sent).toMatchObject({ title: '멈춰요', extras: { log: 'line of <email>\n', appVersion: '1.0.0' } })
    expect(sent?.extras?.screenshot).toMatch(/^data:image\/jpeg;base64,/)
    // They were for that one inquiry.
    expect(await operations.supportSend(call, inquiry)).toEqual({ ok: true, no: 2, extras: 'skipped' })
  })

  it('never carries what was prepared for another account', async () => {
    const operations = support()
    await operations.supportPrepare()
    // The report was prepared for the first account. Number 1 shows that the inquiry went to the
    // second one, and `skipped` that the report stayed behind.
    email = bada
    expect(await operations.supportSend(call, inquiry)).toEqual({ ok: true, no: 1, extras: 'skipped' })
    expect(service.account(bada).inquiries).toHaveLength(1)
  })

  it('signs in once for all who wait, and anew when the site has forgotten the session', async () => {
    const operations = support()
    // Both sends start before either is awaited, so the second must join the sign-in of the first
    // to keep the count at 1.
    const results = await Promise.all([operations.supportSend(call, inquiry), operations.supportSend(call, inquiry)])
    expect(results.map((result) => result.ok)).toEqual([true, true])
    expect(asked('/api/auth/app')).toBe(1)
    // The operations still hold their session here; only the site has dropped it. The next call
    // has to recover by one more sign-in, which brings the count to 2.
    service.support.forgetSessions()
    expect(await operations.supportConfig()).toMatchObject({ ok: true, areas: [{ id: 'office' }, {}, {}, {}, {}] })
    expect(asked('/api/auth/app')).toBe(2)
    // This fault stays set, so a new sign-in can't cure the 401. The call must end with the
    // server's message and the offer of the browser.
    service.faults.set('/api/tickets', { fail: { status: 401, message: '다시 로그인해 주세요.' } })
    expect(await operations.supportSend(call, inquiry)).toMatchObject({
      message: '다시 로그인해 주세요. 브라우저에서 이어서 보낼 수 있어요.',
      browser: true,
    })
  })

  it('is not signed in for an account that left while its ticket was fetched', async () => {
    const operations = support()
    // The delay keeps the ticket request open while `email` changes below. The ticket then belongs
    // to an account that is no longer current and must not be used to sign in.
    service.faults.set('/api/subscription/support-ticket', { delayMs: 30 })
    const sending = operations.supportSend(call, inquiry)
    email = bada
    expect(await sending).toMatchObject({ ok: false, reason: 'account_changed' })
    expect(asked('/api/auth/app')).toBe(0)
  })

  // 121 characters is one more than the title may have, and a body of one space counts as empty.
  it.each([
    [{ title: 'ㄱ'.repeat(121) }, '제목은 1~120자로 적어 주세요.'],
    [{ body: ' ' }, '내용은 1~10,000자로 적어 주세요.'],
  ])('is refused before anything is sent: %o', async (change, message) => {
    const refusal = { ok: false, reason: 'invalid', message, browser: false }
    expect(await support().supportSend(call, { ...inquiry, ...change })).toEqual(refusal)
    expect(service.requests).toEqual([])
  })

  it('files an area that can be none under the others', async () => {
    await support().supportSend(call, { ...inquiry, area: 'Big Area' })
    expect(service.requests.find(({ path }) => path === '/api/tickets')?.body.area).toBe('etc')
  })

  // The first two rows fail at the ticket, the third at the sign-in and the last at the inquiry
  // itself. Its empty message makes the general sentence appear.
  it.each([
    ['/api/subscription/support-ticket', { drop: true }, '서버에 연결하지 못했어요.'],
    [
      '/api/subscription/support-ticket',
      { fail: { status: 404 } },
      '앱에서 바로 보내는 기능을 서버가 아직 준비하지 못했어요.',
    ],
    ['/api/auth/app', { drop: true }, '고객지원에 연결하지 못했어요.'],
    ['/api/tickets', { fail: { status: 500, message: '' } }, '문의를 보내지 못했어요.'],
  ])('can go on in the browser when %s fails', async (path, fault, message) => {
    service.faults.set(path, fault)
    expect(await support().supportSend(call, inquiry)).toMatchObject({
      ok: false,
      message: `${message} 브라우저에서 이어서 보낼 수 있어요.`,
      browser: true,
    })
  })
})

it('counts new answers with a token that only its account uses and no file shows', async () => {
  const operations = support()
  expect(await operations.supportUnread()).toBeNull()
  await operations.supportSend(call, inquiry)
  const [sent] = service.account(haneul).inquiries
  if (sent) sent.unread = true
  expect(await operations.supportUnread()).toBe(1)
  // Reading throws if the file is missing, so this also shows that `support.json` was written.
  expect(readFileSync(join(platform.system.folders.userData, 'support.json'), 'utf8')).not.toContain('kbn_')
  email = bada
  expect(await operations.supportUnread()).toBeNull()
  // Four calls were made but one request went out: the call before the first inquiry and the one
  // for the other account were answered without the network.
  expect(asked('/api/unread')).toBe(1)
  email = haneul
  service.faults.set('/api/unread', { fail: { status: 401 } })
  expect(await operations.supportUnread()).toBeNull()
  service.faults.clear()
  // The fault is gone, yet the answer stays null and the count stops at 2: after a 401 the token
  // isn't tried again.
  expect(await operations.supportUnread()).toBeNull()
  expect(asked('/api/unread')).toBe(2)
})

describe('a page of the support site', () => {
  it('carries as much of the text as an address can', () => {
    // The body has 800 characters. Percent-encoded, 가 takes 9 places and 😀 takes 12, so it must be
    // cut to fit.
    const url = supportPageUrl('https://s.example', { to: 'new', kind: 'bug', title: '멈춤', body: '가😀'.repeat(400) })
    expect(url.length).toBeLessThanOrEqual(2_000)
    const query = new URL(url).searchParams
    expect(Object.fromEntries(query)).toMatchObject({ project: 'kestrelby', lock: '1', kind: 'bug', title: '멈춤' })
    // The cut may fall after either character but never inside the emoji, which is two UTF-16
    // units; half of one would not match.
    expect(query.get('body')).toMatch(/^(가😀)+가?…$/u)
    // The lower bound keeps the cut from being wasteful: with at most 12 places for a character,
    // fewer than 50 need be left over.
    expect(url.length).toBeGreaterThan(1_950)
    const short = supportPageUrl('https://s.example', { to: 'new', kind: 'other', body: 'a b' })
    expect(short).toBe('https://s.example/new?project=kestrelby&lock=1&body=a+b')
  })

  it('opens only where there is one', async () => {
    const operations = support()
    await operations.supportOpenWeb(call, { to: 'ticket', no: 7 })
    expect(platform.callsTo('shell.openExternal')).toEqual([[`${service.url}/t/7`]])
    await expect(operations.supportOpenWeb(call, { to: 'ticket', no: 0 })).rejects.toThrow(
      '열 수 없는 고객지원 글이에요.',
    )
  })
})
