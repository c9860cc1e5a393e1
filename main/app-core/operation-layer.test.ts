import { expect, test } from 'vitest'
import { UpdateRequiredError } from '../account/update-required.ts'
import type { OperationTable } from '../operations.ts'
import type { AppWindow } from '../platform/platform.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { isAppUrl } from '../windows/app-page.ts'
import { createOperationLayer } from './operation-layer.ts'

const page = { kind: 'file', url: 'http://tallowin.localhost/' } as const
const otherWindow = {} as AppWindow

async function setUp(operations: OperationTable) {
  const platform = createRecordedPlatform()
  const window = await platform.windows.create({ kind: 'application' }, { width: 1, height: 1, background: '' })
  const lines: unknown[][] = []
  const toasts: unknown[] = []
  const note = (level: string) => (source: string, message: string, data?: unknown) =>
    void lines.push([level, source, message, data])
  const serve = createOperationLayer(operations, {
    log: { debug: note('debug'), info: note('info'), warn: note('warn'), error: note('error') },
    page: { send: (_event, payload) => void toasts.push(payload) },
    timers: platform.timers,
    mainWindow: () => window,
    appPage: () => page,
    foldCase: false,
    holdRuns: () => () => undefined,
    once: (_call, work) => work(),
    substituteSavedKeys: (_operation, args) =>
      args.map((arg) => (arg === 'tlw-saved-key:gemini' ? 'the key itself' : arg)),
    maskSecrets: (text) => text.replaceAll('the key itself', '…self'),
  })
  const call = (
    operation: string,
    args: readonly unknown[] = [],
    sender = { window, url: 'http://tallowin.localhost/' as string | null },
  ) => serve({ id: 1, operation, args, sender }).catch((error: Error) => error.message)
  return { platform, window, call, lines, toasts }
}

test('only the main window’s own top document is answered, and each stranger is logged once', async () => {
  const { window, call, lines } = await setUp({ appVersion: () => '1.0' })
  expect(await call('appVersion')).toBe('1.0')
  const strangers = [
    { window: otherWindow, url: 'http://tallowin.localhost/' },
    { window, url: 'https://elsewhere.example/' },
    { window: null as unknown as typeof window, url: null },
  ]
  for (const stranger of [...strangers, ...strangers]) {
    expect(await call('appVersion', [], stranger)).toBe('허용되지 않은 화면에서 온 요청이에요.')
  }
  const warnings = lines.filter(([level]) => level === 'warn')
  expect(warnings.map((line) => line[3])).toEqual([
    { channel: 'appVersion', origin: 'http://tallowin.localhost' },
    { channel: 'appVersion', origin: 'https://elsewhere.example' },
    { channel: 'appVersion', origin: '(알 수 없음)' },
  ])
})

test('a stored key reaches the handler and never comes back in a failure or a log line', async () => {
  const { call, lines } = await setUp({
    verify: (_call, key: string) => Promise.reject(new Error(`refused: ${key}`)),
  })
  expect(await call('verify', ['tlw-saved-key:gemini'])).toBe('refused: …self')
  expect(JSON.stringify(lines)).not.toContain('the key itself')
  expect(await call('valueOf')).toBe('unknown operation: valueOf')
})

test('a demanded update raises one notice in 1.5 s, and none for work that runs ahead', async () => {
  const refuse = () => {
    throw new UpdateRequiredError('manual', 'https://example.com/download')
  }
  const { call, toasts, platform } = await setUp({ make: refuse, longformPrefetch: refuse })
  await call('longformPrefetch')
  await call('make')
  await platform.timers.advance(1000)
  await call('make')
  expect(toasts).toMatchObject([
    { kind: 'info', action: { label: '다운로드 페이지', url: 'https://example.com/download' } },
  ])
  await platform.timers.advance(600)
  await call('make')
  expect(toasts).toHaveLength(2)
})

test.each([
  ['http://tallowin.localhost/?query#part', false, true],
  ['http://tallowin.localhost/other', false, false],
  ['http://tallowin.localhost:8080/', false, false],
  ['https://tallowin.localhost/', false, false],
  ['not an address', false, false],
])('%s as the own page', (url, foldCase, own) => {
  expect(isAppUrl(url, page, foldCase)).toBe(own)
})

test('a packaged page is the same in other letters only where the system folds them', () => {
  const packaged = { kind: 'file', url: 'file:///C:/Apps/%ED%83%88/index.html' } as const
  expect(isAppUrl('file:///c:/apps/탈/index.html', packaged, true)).toBe(true)
  expect(isAppUrl('file:///c:/apps/탈/index.html', packaged, false)).toBe(false)
})
