import { describe, expect, test } from 'vitest'
import type { Logger } from '../app-core/core.ts'
import type { ContextMenuRequest, KeyInput } from '../platform/platform.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { AppWindows } from './app-windows.ts'
import { editableContextMenu } from './context-menu.ts'
import { openSplash } from './open-splash.ts'
import { isBlockedDevKey } from './window-keys.ts'
import { snapZoomLevel } from './window-zoom.ts'

function setUp(system: { packaged?: boolean } = {}) {
  const platform = createRecordedPlatform({ system })
  const lines: unknown[][] = []
  const note = (...line: unknown[]) => void lines.push(line)
  const log: Logger = { debug: note, info: note, warn: note, error: note }
  const dropped: string[] = []
  const windows = new AppWindows({
    platform,
    log,
    splash: openSplash(platform),
    flushUnsaved: () => {},
    dropPageWork: (text) => void dropped.push(text),
  })
  return { platform, windows, lines, dropped }
}

/** Lets everything run that waits for nothing but its turn. */
const turns = async () => {
  for (let turn = 0; turn < 20; turn += 1) await Promise.resolve()
}

describe('the hand-over from the splash to the main window', () => {
  test('waits until the opening was seen, then shows the one and closes the other', async () => {
    const { platform, windows } = setUp()
    await windows.createSplashWindow()
    await windows.createMainWindow()
    const [splash, main] = platform.createdWindows
    const startedAt = platform.timers.now()
    if (splash) splash.pageValue = () => Math.max(0, 1250 - (platform.timers.now() - startedAt))
    main?.becomeReady()
    await turns()
    await platform.timers.advance(1200)
    expect(main?.visible).toBe(false)
    await platform.timers.advance(60)
    await turns()
    expect(main?.visible).toBe(true)
    expect(splash?.destroyed).toBe(true)
  })

  test('is not held up by a splash that never answers, nor by a page that never reports', async () => {
    const { platform, windows } = setUp()
    await windows.createSplashWindow()
    await windows.createMainWindow()
    const [splash, main] = platform.createdWindows
    if (splash) splash.pageValue = () => new Promise(() => {})
    await platform.timers.advance(10_000)
    await turns()
    await platform.timers.advance(500)
    await turns()
    expect(main?.visible).toBe(true)
  })
})

test('the main window stays on its own page; only web addresses reach the browser', async () => {
  const { platform, windows, lines } = setUp()
  await windows.createMainWindow()
  const [, main] = platform.createdWindows
  const cases = [
    { kind: 'navigate', url: 'http://tallowin.localhost/?again', goes: true },
    { kind: 'navigate', url: 'https://example.com/a', goes: false },
    { kind: 'new-window', url: 'http://tallowin.localhost/', goes: false },
    { kind: 'navigate', url: 'mailto:someone@example.com', goes: false },
    { kind: 'navigate', url: 'file:///etc/passwd', goes: false },
  ] as const
  for (const { kind, url, goes } of cases) expect(main?.navigate({ kind, url }), url).toBe(goes)
  expect(platform.callsTo('shell.openExternal').flat()).toEqual(['https://example.com/a', 'http://tallowin.localhost/'])
  expect(lines).toContainEqual(['main', '[nav-guard] 창 이동 막음', { where: '(버림: mailto:)', toBrowser: false }])
})

test('developer keys are recognised whatever the keyboard types', () => {
  const press = (code: string, modifiers: Partial<KeyInput> = {}): KeyInput => ({
    type: 'keyDown',
    code,
    key: 'ㄱ',
    control: false,
    meta: false,
    shift: false,
    alt: false,
    ...modifiers,
  })
  const blocked = [
    press('F12'),
    press('F5'),
    press('KeyR', { control: true }),
    press('KeyI', { control: true, shift: true }),
  ]
  const free = [
    press('KeyR'),
    press('KeyC', { control: true }),
    press('KeyJ', { meta: true }),
    { ...press('F5'), type: 'keyUp' as const },
  ]
  expect(blocked.map(isBlockedDevKey)).toEqual([true, true, true, true])
  expect(free.map(isBlockedDevKey)).toEqual([false, false, false, false])
})

test('the context menu offers what the spot allows', () => {
  const can = { undo: false, redo: false, cut: true, copy: true, paste: true, selectAll: true }
  const request: ContextMenuRequest = { x: 0, y: 0, editable: false, selection: '', can }
  const labels = (change: Partial<ContextMenuRequest>) =>
    editableContextMenu({ ...request, ...change }, 'win32').map((entry) =>
      entry.kind === 'action' ? entry.label : '—',
    )
  expect(labels({})).toEqual([])
  expect(labels({ selection: '낱말' })).toEqual(['복사'])
  expect(labels({ editable: true })).toEqual([
    '실행 취소',
    '다시 실행',
    '—',
    '잘라내기',
    '복사',
    '붙여넣기',
    '—',
    '모두 선택',
  ])
})

test('zoom levels snap to half steps within their limits', () => {
  expect([0.74, 9, -7, Number.NaN, '1', -0.1].map(snapZoomLevel)).toEqual([0.5, 4, -3, 0, 0, 0])
})
