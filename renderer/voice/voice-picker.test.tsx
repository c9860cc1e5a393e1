// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press, pressKey } from '../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { addVoiceFavorite, voiceFavorites } from './favorites/voice-favorites.ts'
import { VoiceChip } from './voice-chip.tsx'
import { VoicePickerDialog } from './voice-picker-dialog.tsx'
import { service, voice } from './voices-for-tests.ts'

const providers = [
  service('google', 'company', [voice('Kore', 'Kore — 단정한 여성')]),
  service('local', 'free', [voice('clone:A', 'A — 차분한 여성'), voice('clone:B', 'B — 밝은 남성')]),
]
/**
 * The local engine is reported as absent, which the notice expected in the first test depends on.
 */
const { desktop } = createDesktopDouble({ ttsLocalStatus: () => ({ state: 'absent', engine: false }) })
const onPick = vi.fn()
const onClose = vi.fn()

let mounted: MountedForTest
// Both callbacks are shared by all tests, so their calls are cleared; otherwise the exact counts
// below would include earlier presses.
beforeEach(() => {
  vi.clearAllMocks()
})
afterEach(() => mounted.unmount())

const open = async (value: string) => {
  const dialog = (
    <VoicePickerDialog
      providers={providers}
      value={value}
      onPick={onPick}
      onClose={onClose}
      defaultLabel="영상 목소리"
    />
  )
  mounted = await mountForTest(dialog, desktop)
}
/**
 * Reads the whole body, so the text is found wherever the modal layer puts it.
 */
const shown = () => document.body.textContent ?? ''

// Pressing a row and then the usual voice only moves the selection. The confirming button hands
// out the last one, which is the empty key.
it('hands out a choice only when the user confirms it', async () => {
  await open('local|clone:A')
  expect(shown()).toContain('무료 목소리 엔진이 설치되어 있지 않아요.')
  await press(findByText('button', '단정한 여성'))
  expect(onPick).not.toHaveBeenCalled()
  await press(findByText('button', '영상 목소리'))
  await press(findByText('button', '이 목소리로'))
  expect(onPick.mock.calls).toEqual([['']])
  await pressKey('Escape')
  // The mocked onClose does not take the dialog away, so Escape still reaches it after the
  // confirmation: one pick, two closes.
  expect([onPick.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 2])
})

// Starring moves the row instead of copying it, so one element carries the key afterwards. The
// press that only selected the same voice in the first test now picks it at once.
it('moves a starred voice to the top, where one press chooses it', async () => {
  await open('')
  await press(findByText('[data-voice="google|Kore"] button', '☆'))
  expect(shown()).toContain('이 목소리는 쇼츠 작업에서만 바로쓰기로 떠요.')
  expect(document.querySelectorAll('[data-voice="google|Kore"]')).toHaveLength(1)
  await press(findByText('button', '단정한 여성'))
  expect(onPick.mock.calls).toEqual([['google|Kore']])
})

// Another star is added while the name field is open, which changes the list around it. The same
// input has to keep its focus and its caret through that render.
it('lets the user name a star in peace, whatever happens to the list meanwhile', async () => {
  addVoiceFavorite({ key: 'local|clone:B', cost: 'free' }, '우리 비')
  await open('')
  await press(findByText('button', '✎'))
  const field = document.querySelector<HTMLInputElement>('input[aria-label="별명"]')
  // The caret goes between the characters of the nickname, so a field that was replaced or filled
  // again would be noticed by its position.
  field?.setSelectionRange(2, 2)
  await act(async () => addVoiceFavorite({ key: 'local|clone:A', cost: 'free' }, '에이'))
  expect([document.activeElement, field?.selectionStart]).toEqual([field, 2])
  // Written straight to the element without an input event, so Enter has to save what the field
  // holds at that moment.
  if (field) field.value = '새 이름'
  await pressKey('Enter')
  expect(document.activeElement?.textContent).toBe('✎')
  expect(voiceFavorites.get()[0]?.nick).toBe('새 이름')
})

// One chip is rendered with three values. The starred key shows its nickname, the empty key falls
// back to the default voice of the local provider, which is its first one, clone:A, and an
// unlisted key still names its provider.
it('shows the voice under the name that the user gave it, or the usual one in its place', async () => {
  addVoiceFavorite({ key: 'local|clone:B', cost: 'free' }, '우리 비')
  const chip = (value: string) => (
    <VoiceChip providers={providers} value={value} defaultProvider="local" onOpen={onClose} />
  )
  mounted = await mountForTest(chip('local|clone:B'), desktop)
  expect(mounted.container.textContent).toContain('★ 우리 비밝은 남성 · 무료 · B')
  await act(() => mounted.render(chip('')))
  expect(mounted.container.textContent).toContain('차분한 여성기본 · 무료 · A')
  // A voice that no list has still speaks.
  await act(() => mounted.render(chip('elevenlabs|own')))
  expect(mounted.container.textContent).toContain('직접 고른 목소리일레븐랩스 · 지금 목록에 없는 목소리예요')
})
