import { describe, expect, it } from 'vitest'
import { createRedactor, type RedactorFacts } from './redaction.ts'
import { maskProductTokens } from './token-forms.ts'

const linux: RedactorFacts = {
  id: 'linux',
  hostName: 'studio-pc.local',
  userName: 'kim',
  environment: {},
  folders: { home: '/home/kim' },
}
const windows: RedactorFacts = { ...linux, id: 'win32', folders: { home: 'C:\\Users\\김 민수' }, userName: '김 민수' }
const digits = '0123456789abcdef0123456789abcdef0123456789abcdef'
// Made up, and put together here so that no scanner takes them for real ones.
const googleKey = `AI${'za'}SyA-1234567890_abcdefghijklmnopqrstu`
const webToken = `ey${'J'}hbGciOiJIUzI1NiJ9.ey${'J'}zdWIiOiIxMjM0NTY3ODkwIn0.c2lnbmF0dXJl`

describe('secrets in texts', () => {
  const { redact } = createRedactor(linux)

  it.each([
    ['password=abc123 next', 'password=[Filtered] next'],
    ['token: 12345', 'token: 12345'],
    ['keyboard: qwerty', 'keyboard: qwerty'],
    ['device_token = a-b.c&x=1', 'device_token = [Filtered]&x=1'],
    ['{"apiKey" : "a\\"b", "next": ""}', '{"apiKey" : "[Filtered]", "next": ""}'],
    ['{"apiKey" : "", "tokens": 3, "hasKey": true}', '{"apiKey" : "", "tokens": 3, "hasKey": true}'],
    ["{ secret: 'a b', 'cookies': 'c' }", "{ secret: '[Filtered]', 'cookies': '[Filtered]' }"],
    ['{\\"token\\":\\"a\\\\\\"b c\\",\\"x\\":1}', '{\\"token\\":\\"[Filtered]\\",\\"x\\":1}'],
    ['"password":"ends in a backslash\\\\","x":"y"', '"password":"[Filtered]","x":"y"'],
    ['"apiKey":"cut off in the mid\nnext line', '"apiKey":"[Filtered]\nnext line'],
    [
      'url=https%3A%2F%2Fa.kr%3Faccess_token%3Dabc%26x%3D1',
      'url=https%3A%2F%2Fa.kr%3Faccess_token%3D[Filtered]%26x%3D1',
    ],
    ['Authorization: Bearer abc.def', 'Authorization: [Filtered]'],
    ['set-cookie: a=b; Path=/\r\nHost: x', 'set-cookie: [Filtered]\r\nHost: x'],
    ['sent bearer  abc.def~1 to it', 'sent bearer [Filtered] to it'],
    ['token: Bearer abc.def', 'token: [Filtered] [Filtered]'],
    ['#HttpOnly_.a.kr\tTRUE\t/\tTRUE\t-1\tSID\tabc', '#HttpOnly_.a.kr\tTRUE\t/\tTRUE\t-1\t[Filtered]'],
    [`GET /v1?x=1&q=${googleKey}`, 'GET /v1?x=1&q=[Filtered]'],
    [`to%3D${googleKey}%26`, 'to%3D[Filtered]%26'],
    [`got ${webToken}.`, 'got [Filtered].'],
    [`sk-${'ant'}-api03-abcdefgh and sk${'_'}${digits}`, '[Filtered] and [Filtered]'],
    [`kb_device_${digits.slice(16)} kbt_${digits}`, '[Filtered] [Filtered]'],
    ['kb_export_band_secs_v1', 'kb_export_band_secs_v1'],
    ['mail to Kim.Min+a@mail.example.co.kr or kim%40a.kr!', 'mail to <email> or <email>!'],
  ])('%j becomes %j, and stays so', (text, expected) => {
    expect(redact(text)).toBe(expected)
    expect(redact(expected)).toBe(expected)
  })

  it('takes time in proportion to the text, whatever stands in it', () => {
    const parts = [
      'key',
      'key="',
      'key=\\"\\\\\\"',
      '\\',
      'kb_',
      'a%40',
      'a.',
      `ey${'J'}aaaaaaaa.`,
      'Users/a',
      'a\tTRUE\t',
    ]
    const started = process.threadCpuUsage()
    for (const part of parts) redact(part.repeat(1_000_000 / part.length))
    // About a second; anything quadratic would take minutes.
    expect(process.threadCpuUsage(started).user).toBeLessThan(15_000_000)
  })
})

describe('names of this computer', () => {
  it('replaces the home folder in every written form, not its neighbours', () => {
    const { redact } = createRedactor({ ...windows, folders: { home: 'C:\\Users\\kim' }, userName: 'kim' })
    for (const home of ['C:\\Users\\kim', 'c:\\\\users\\\\KIM', 'C%3A%5CUsers%5Ckim', '/C/Users/kim', 'C:/Users/kim']) {
      expect(redact(`${home}/a`)).toBe('<HOME>/a')
    }
    expect(redact('C:\\Users\\kimberly\\a')).toBe('C:\\Users\\kimberly\\a')
    expect(redact('C:\\Users\\KIMJIN~1\\y')).toBe('<HOME>\\y')
    expect(redact('kim on STUDIO-PC and studio-pc.local, not kimchi')).toBe('<user> on <host> and <host>, not kimchi')
  })

  it('knows a Korean name encoded, escaped and split into its letters', () => {
    const { redact } = createRedactor(windows)
    const home = 'C:\\Users\\김 민수'
    for (const form of [home, home.normalize('NFD'), encodeURI(home).replaceAll('\\', '%5C')]) {
      expect(redact(`${form}\\a`)).toBe('<HOME>\\a')
    }
    expect(redact('"C:\\\\Users\\\\\\uae40 \\ubbfc\\uc218\\\\a"')).toBe('"<HOME>\\\\a"')
    expect(redact('김 민수님')).toBe('<user>님')
  })

  it('leaves one-letter names alone and its own marks whole', () => {
    const one = createRedactor({ ...linux, userName: 'k', hostName: 'h', folders: { home: '/' } })
    expect(one.redact('k on h in /home/k')).toBe('k on h in /home/k')
    const user = createRedactor({ ...linux, userName: 'home', hostName: 'user' })
    expect(user.redact(user.redact('/home/kim/a by user'))).toBe('<HOME>/a by <host>')
  })

  it('asks Windows once for the short form of the home folder', async () => {
    const asked: string[] = []
    const redactor = createRedactor(windows, async (path) => {
      asked.push(path)
      return 'x\r\nC:\\PROGRA~1\\KMS~1\r\n'
    })
    await Promise.all([redactor.windowsShortHomes(), redactor.windowsShortHomes()])
    expect(asked).toEqual([windows.folders.home])
    expect(redactor.redact('C:\\PROGRA~1\\KMS~1\\a')).toBe('<HOME>\\a')
    const failing = createRedactor(windows, () => Promise.reject(new Error('no answer')))
    await expect(failing.windowsShortHomes()).resolves.toBeUndefined()
  })
})

describe('values', () => {
  const { redact } = createRedactor(linux)

  it('hides whatever stands under a secret name', () => {
    const value = { token: 42, keyboard: 'x', apiKey: { google: 'a' }, tts_api_keys: ['b'], password: '', secret: null }
    expect(redact({ ...value, 'kim@a.kr': [new Date(0).toISOString()] })).toEqual({
      ...value,
      apiKey: '[Filtered]',
      tts_api_keys: '[Filtered]',
      '<email>': ['1970-01-01T00:00:00.000Z'],
    })
  })

  it('ends cycles and deep nesting, and reads errors', () => {
    const child = { path: '/home/kim/a' }
    const cycle: Record<string, unknown> = { one: child, two: child }
    cycle.self = cycle
    expect(redact(cycle)).toEqual({ one: { path: '<HOME>/a' }, two: { path: '<HOME>/a' }, self: '[circular]' })
    let nested: unknown = 'end'
    for (let level = 0; level < 22; level += 1) nested = [nested]
    expect(JSON.stringify(redact(nested))).toBe(`${'['.repeat(21)}"[depth]"${']'.repeat(21)}`)
    expect(redact(new TypeError('token=abc'))).toMatchObject({ name: 'TypeError', message: 'token=[Filtered]' })
    expect(redact(Object.assign(new Map(), { toString: null }))).toBe('[object]')
  })
})

describe('registered keys', () => {
  it('show their last characters in memory and nothing in reports', () => {
    const redactor = createRedactor(linux)
    for (const secret of ['short', 'my own key/1', 'my own key/1 with a longer end']) redactor.registerSecret(secret)
    expect(redactor.maskSecrets('short my own key/1 with a longer end, my own key/1')).toBe('short … end, …ey/1')
    expect(redactor.redact('a my own key/1 b my%20own%20key%2F1')).toBe('a [Filtered] b [Filtered]')
    expect(redactor.redact('for this call only', { secrets: ['this call', 'for'] })).toBe('for [Filtered] only')
  })

  it('leave the kind of an account credential readable', () => {
    const text = `kb_device_${digits.slice(0, 32)}, kbt_${digits}${digits.slice(0, 16)}; kb_device_short`
    expect(maskProductTokens(text)).toBe('kb_device_***, kbt_***; kb_device_short')
  })
})
