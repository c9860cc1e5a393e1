// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { accountScopeId } from '../../../common/account/account-scope.ts'
import { createHandDrivenTimers, type HandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { enterAccount } from '../account/account-resets.ts'
import { findByText, type MountedForTest, mountForTest, press } from '../mount-for-test.tsx'
import { noteUnsaved, unsavedWork } from '../saving/unsaved-work.tsx'
import { createDesktopDouble, type DesktopDouble } from '../service/desktop-double.ts'
import { showToast, ToastHost } from './toast.tsx'

let mounted: MountedForTest
let service: DesktopDouble
let timers: HandDrivenTimers

beforeEach(async () => {
  service = createDesktopDouble({ searchOpenExternal: () => undefined })
  timers = createHandDrivenTimers()
  mounted = await mountForTest(<ToastHost timers={timers} />, service.desktop)
})

afterEach(() => mounted.unmount())

const download = { label: '다운로드 페이지', go: 'download', url: 'https://example.com/' }
/**
 * Takes only the `div` children of the column, which are the toasts; the notice of unsaved work is
 * an `aside`. Each text begins with its glyph, which is hidden from screen readers but still part
 * of `textContent`.
 */
const shownTexts = () =>
  [...mounted.container.querySelectorAll('[role=status] > div')].map((toast) => toast.textContent)

it('stacks notices from both sources, each for its own time', async () => {
  await act(async () => {
    // Comes from the service; the two below come from the page itself.
    service.emit('onToast', { kind: 'info', text: 'plain' })
    showToast({ kind: 'error', text: 'held', hold: true })
    showToast({ kind: 'success', text: 'action', action: download })
  })
  expect(shownTexts()).toEqual(['ℹplain', '✕held', '✓action다운로드 페이지'])
  // Ends the plain notice only: `hold` and an action each stretch a notice's life from 5,000 to
  // 9,000 ms.
  await act(() => timers.advance(5_000))
  expect(shownTexts()).toHaveLength(2)
  await act(() => timers.advance(4_000))
  expect(shownTexts()).toEqual([])
})

it('says the same once, for as long as the newest of them stands', async () => {
  await act(async () => {
    for (const text of ['cut off', 'other', 'cut off']) showToast({ kind: 'error', text })
  })
  // The second 'cut off' replaces the first and stands last, as if it were new.
  expect(shownTexts()).toEqual(['✕other', '✕cut off'])
  await act(() => timers.advance(4_000))
  // Said again at 4,000 ms, it gets a new 5,000 and stands until 9,000; 'other' leaves at 5,000.
  await act(async () => showToast({ kind: 'error', text: 'cut off' }))
  await act(() => timers.advance(4_000))
  expect(shownTexts()).toEqual(['✕cut off'])
})

it('shows the next account no notice of the one before', async () => {
  await act(async () => showToast({ kind: 'error', text: 'held', hold: true }))
  await act(async () => enterAccount('user-next'))
  expect(shownTexts()).toEqual([])
  await act(async () => showToast({ kind: 'info', text: 'own' }))
  expect(shownTexts()).toEqual(['ℹown'])
  enterAccount(accountScopeId(null))
})

it('offers the download again when no browser opened', async () => {
  // The host from `beforeEach` has to go first, or it would hear `showToast` too and show every
  // notice a second time.
  await mounted.unmount()
  let hasBrowser = false
  service = createDesktopDouble({
    searchOpenExternal: () => {
      if (!hasBrowser) throw new Error('xdg-open: 3')
    },
  })
  mounted = await mountForTest(<ToastHost timers={timers} />, service.desktop)
  await act(async () => showToast({ kind: 'info', text: 'first', action: download }))
  await press(findByText('button', download.label))
  // The pressed notice is gone, and the one that took its place has the same button, so the next
  // press finds just one.
  expect(shownTexts()).toEqual(['✕브라우저를 열지 못했어요.다운로드 페이지'])
  hasBrowser = true
  await press(findByText('button', download.label))
  expect(shownTexts()).toEqual([])
})

it('opens the download and leaves at once', async () => {
  await act(async () => {
    showToast({ kind: 'info', text: 'first', action: download })
    showToast({ kind: 'info', text: 'second' })
  })
  await press(findByText('button', download.label))
  // Each call is recorded as its name followed by its arguments.
  expect(service.calls).toEqual([['searchOpenExternal', download.url]])
  expect(shownTexts()).toEqual(['ℹsecond'])
})

it('looks for a place only while it says something', async () => {
  const place = () => mounted.container.querySelector<HTMLElement>('[role=status]')?.style.bottom
  // Work that is told elsewhere is not named in the notice, so the column stays empty and gets no
  // inline `bottom`.
  await act(async () => noteUnsaved('recording', { what: '녹음', isToldElsewhere: true, retry: () => {} }))
  expect(place()).toBe('')
  await act(async () => noteUnsaved('text', { what: '글', retry: () => {} }))
  expect(place()).not.toBe('')
  // `unsavedWork` belongs to the module and outlives the mounted host, so it is emptied for the
  // next test.
  unsavedWork.reset()
})

it('folds what it says of unsaved work out of the way, until something else is not saved', async () => {
  const head = () => findByText('button', '⚠ 저장하지 못했어요')
  const shown = () => mounted.container.querySelector('aside')?.textContent
  const refuse = (what: string) => act(async () => noteUnsaved(what, { what, retry: () => undefined }))
  await refuse('대본')
  await press(head())
  // The same work refused again leaves the notice folded; only a new name, as below, opens it.
  await refuse('대본')
  expect(shown()).toBe('⚠ 저장하지 못했어요펼치기 ⌃')
  await refuse('썸네일')
  expect(shown()).toContain('대본 · 썸네일')
  await act(async () => unsavedWork.reset())
  expect(shown()).toBeUndefined()
})
