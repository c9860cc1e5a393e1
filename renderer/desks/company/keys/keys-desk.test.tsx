// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { KeyCheckResult } from '../../../../common/settings/key-check-result.ts'
import {
  findByText,
  type MountedForTest,
  mountForTest,
  press,
  pressKey,
  typeInto,
} from '../../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { apiKeyGuides } from './api-key-guides.ts'
import { ApiKeyRow } from './api-key-row.tsx'

let mounted: MountedForTest | undefined
afterEach(() => mounted?.unmount())

const valid: KeyCheckResult = { ok: true, status: 'valid', message: '사용 가능한 키예요.' }
const oldKey = `AI${'za'}Sy-old-form`

/** A service process that keeps keys, and rows for some of them. */
async function openRows(
  ids: readonly string[],
  stored = new Map<string, string>(),
  legacy = false,
  locked: readonly string[] = [],
  verify: () => KeyCheckResult | Promise<KeyCheckResult> = () => valid,
) {
  const read = (id: string) => (stored.has(id) ? `tlw-saved-key:${id}` : null)
  const write = (id: string, key: string | null) => {
    if (key === 'no room') throw new Error('settings.json 저장 실패(ENOSPC)')
    if (key === 'refused') throw new Error('x: Error: 키 보관함을 열지 못했어요.')
    if (key === null) stored.delete(id)
    else stored.set(id, key)
  }
  const double = createDesktopDouble({
    getLongformGeminiKey: () => read('gemini'),
    setLongformGeminiKey: (key) => write('gemini', key),
    getYoutubeDataApiKey: () => read('youtube'),
    setYoutubeDataApiKey: (key) => write('youtube', key),
    getTtsApiKey: read,
    setTtsApiKey: write,
    isLongformGeminiKeyLegacy: () => legacy,
    isSavedKeyLocked: (kind) => locked.includes(kind),
    verifyApiKey: verify,
    searchOpenExternal: () => undefined,
  })
  const guides = apiKeyGuides.filter(({ id }) => ids.includes(id))
  mounted = await mountForTest(
    guides.map((guide) => <ApiKeyRow key={guide.id} guide={guide} />),
    double.desktop,
  )
  const row = (name: string) => findByText('section', name)
  return {
    ...double,
    stored,
    row,
    text: (name: string) => row(name).textContent,
    field: (name: string) => findByText('input', `${name} 키`) as HTMLInputElement,
    button: (name: string, label: string) => {
      const found = [...row(name).querySelectorAll('button')].find((button) => button.textContent === label)
      if (!found) throw new Error(`no button ${label}`)
      return found
    },
  }
}

it('names only members whom the user can meet', () => {
  expect(apiKeyGuides.map(({ id, usedBy }) => [id, usedBy])).toEqual([
    ['youtube', 'Kivra 작가'],
    ['gemini', 'Marlo PD 롱폼 대본'],
    ['anthropic', 'Zorrow PD'],
    ['typecast', '내레이션(TTS)'],
    ['fishaudio', '내레이션(TTS) · 클론 프리셋'],
    ['elevenlabs', '녹음실 일레븐랩스 탭 (준비중)'],
    ['minimax', '녹음실 미니맥스 탭 (준비중)'],
  ])
})

it('stores a key and checks it then, and never says so of one that was not stored', async () => {
  const name = 'YouTube Data API 키'
  const { field, button, text, calls, stored } = await openRows(['youtube'])
  await typeInto(field(name), 'refused')
  await press(button(name, '저장'))
  expect(text(name)).toContain('✗ 키 보관함을 열지 못했어요.')
  expect(text(name)).not.toContain('저장됐어요')
  expect(field(name).value).toBe('refused')

  await typeInto(field(name), 'no room')
  await press(button(name, '저장'))
  expect(text(name)).toContain('✗ 디스크 공간이 부족해서 저장하지 못했어요.')

  await typeInto(field(name), ' good ')
  await press(button(name, '저장'))
  expect(stored.get('youtube')).toBe('good')
  expect(calls.at(-1)).toEqual(['verifyApiKey', 'youtube', ' good '])
  for (const said of ['저장됐어요', '등록됨 ✓', '✓ 사용 가능한 키예요.']) expect(text(name)).toContain(said)
  expect(text(name)).not.toContain('✗')

  await press(button(name, '지우기'))
  expect(text(name)).toContain('키를 지웠어요')
  expect(stored.size).toBe(0)
})

it('says nothing of a key that is gone by the time its check is answered', async () => {
  const name = 'YouTube Data API 키'
  const answer = Promise.withResolvers<KeyCheckResult>()
  const { button, text } = await openRows(['youtube'], new Map([['youtube', 'old']]), false, [], () => answer.promise)
  await press(button(name, '확인'))
  expect(text(name)).toContain('확인 중…')
  await press(button(name, '지우기'))
  expect(text(name)).not.toContain('확인 중…')
  await act(async () => answer.resolve(valid))
  expect(text(name)).not.toContain('사용 가능한 키예요.')
})

it('keeps what is being typed when another key is stored', async () => {
  const { field, button } = await openRows(['typecast', 'fishaudio'])
  await typeInto(field('Typecast API 키'), 'half a key')
  await typeInto(field('Fish Audio API 키'), 'whole')
  await press(button('Fish Audio API 키', '저장'))
  expect(field('Fish Audio API 키').value).toBe('tlw-saved-key:fishaudio')
  expect(field('Typecast API 키').value).toBe('half a key')
})

it('never takes a key for gone that the keychain doesn’t open now', async () => {
  const name = 'Typecast API 키'
  const { text, field, calls } = await openRows(['youtube', 'typecast'], new Map(), false, ['tts-typecast'])
  expect(text(name)).toContain('✗ 저장된 키를 지금 열 수 없어요.')
  expect(text('YouTube Data API 키')).not.toContain('✗')
  field(name).focus()
  await pressKey('Enter')
  expect(calls.some(([operation]) => operation === 'setTtsApiKey')).toBe(false)
  expect(text(name)).toContain('✗ 저장된 키를 지금 열 수 없어요.')
})

it('warns of keys in the form that Google stops taking, and stores no new one', async () => {
  const name = 'Gemini API 키'
  const { field, button, text, calls } = await openRows(['gemini'], new Map([['gemini', oldKey]]), true)
  expect(text(name)).toContain('새 키 필요')
  expect(text(name)).toContain('✗ 저장된 키가 지원이 끝난 예전 형식')
  expect(button(name, '확인').disabled).toBe(true)
  await typeInto(field(name), 'new')
  expect(text(name)).not.toContain('✗')

  await typeInto(field(name), oldKey)
  expect(text(name)).toContain('✗ 지원이 끝난 예전 형식')
  expect(button(name, '저장').disabled).toBe(true)
  field(name).focus()
  await pressKey('Enter')
  expect(calls.some(([operation]) => operation === 'setLongformGeminiKey')).toBe(false)
})
