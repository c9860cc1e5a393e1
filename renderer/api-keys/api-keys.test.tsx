// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { ApiKeyInput } from './api-key-input.tsx'
import { TtsKeyRows } from './speech-key-rows.tsx'
import { useSavedSpeechKeys } from './speech-keys.ts'

let mounted: MountedForTest | undefined
afterEach(async () => {
  await mounted?.unmount()
  vi.restoreAllMocks()
})
const text = () => document.body.textContent

it('takes a copied key whole, without blanks, and in place of what was there', async () => {
  const onChange = vi.fn()
  mounted = await mountForTest(<ApiKeyInput value="old" onChange={onChange} placeholder="sk_…" />)
  const field = findByText('input', 'API 키')
  expect(field).toHaveProperty('placeholder', '여기에 API 키를 붙여넣으세요 · 예 sk_…')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text', '  new-key \n')
  await act(async () => field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true })))
  expect(onChange.mock.calls).toEqual([['new-key']])

  const read = vi.spyOn(navigator.clipboard, 'readText')
  for (const [copied, note] of [
    [' copied ', '붙여넣었어요 — 저장을 눌러 주세요'],
    ['  ', '복사해 둔 글이 없어요 — 키를 복사한 뒤 다시 눌러 주세요'],
    [null, '클립보드를 읽지 못했어요 — 칸을 누르고 Ctrl+V 로 붙여넣어 주세요'],
  ] as const) {
    if (copied === null) read.mockRejectedValueOnce(new Error('denied'))
    else read.mockResolvedValueOnce(copied)
    await press(findByText('button', '📋 붙여넣기'))
    expect(text()).toContain(note)
  }
  expect(onChange.mock.calls).toEqual([['new-key'], ['copied']])
})

function Keys({ name }: { readonly name: string }) {
  const [saved, setSaved] = useSavedSpeechKeys()
  return (
    <section aria-label={name}>
      <TtsKeyRows savedKeys={saved} onSaved={setSaved} startIndex={1} />
    </section>
  )
}

it('shows a speech key as saved on every screen, and says when it is not', async () => {
  const keys = new Map([['typecast', 'handle']])
  const service = createDesktopDouble({
    getTtsApiKey: (id) => keys.get(id) ?? null,
    setTtsApiKey: (id, key) => {
      if (key === 'refused') throw new Error('no')
      keys.set(id, key ?? '')
    },
  })
  const both = (
    <>
      <Keys name="a" />
      <Keys name="b" />
    </>
  )
  mounted = await mountForTest(both, service.desktop)
  const dots = (name: string) =>
    [...findByText('section', name).querySelectorAll('li')].map((row) => row.textContent?.charAt(0))
  expect(dots('a')).toEqual(['1', '2', '✓', '4'])

  const save = async (key: string) => {
    await typeInto(findByText('input', 'Fish Audio API 키'), key)
    await press(findByText('button', '저장'))
  }
  await save('refused')
  expect(text()).toContain('저장에 실패했어요. 다시 시도해 주세요.')
  await save(' key ')
  expect(keys.get('fishaudio')).toBe('key')
  expect([dots('a'), dots('b')]).toEqual([
    ['✓', '2', '✓', '4'],
    ['✓', '2', '✓', '4'],
  ])
  await press(findByText('button', '키 다시 등록'))
  expect([dots('a')[0], keys.get('fishaudio')]).toEqual(['1', 'key'])
})
