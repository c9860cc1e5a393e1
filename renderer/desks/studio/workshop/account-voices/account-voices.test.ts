// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { RemoteVoicesRequest } from '../../../../../common/speech/narration.ts'
import { preferences } from '../../../../kit/saving/preferences.ts'
import { keepText, unfinishedText } from '../../../../kit/saving/unfinished-texts.ts'
import { createDesktopDouble } from '../../../../kit/service/desktop-double.ts'
import { service, voice } from '../../../../voice/voices-for-tests.ts'
import { AccountVoices, mergeRemoteVoices, pastedVoice } from './account-voices.ts'
import { addPickedVoice, pickedVoices } from './picked-voices.ts'

const [first, second] = ['0123456789abcdef0123456789abcdef', 'fedcba9876543210fedcba9876543210'] as const
const picked = (id: string, rate = 1) => voice(id, '고른 목소리', { category: 'picked', rate })
const own = voice('own', '내 목소리', { category: 'own' })

let answer: (request: RemoteVoicesRequest) => unknown
let voices: AccountVoices
let stop = () => {}
const asked = vi.fn((request: RemoteVoicesRequest) => answer(request))

beforeEach(() => {
  asked.mockClear()
  answer = ({ voice_ids = [] }) => ({ ok: true, voices: [own, ...voice_ids.map((id) => picked(id))], missing: [] })
  voices = new AccountVoices(createDesktopDouble({ ttsRemoteVoices: asked }).desktop, 'fishaudio')
  stop = voices.follow(null)
})
afterEach(() => stop())

const state = () => voices.state.get()
const saysAfterAdding = async (pasted: string, text: string) => {
  voices.add(pasted)
  await vi.waitFor(() => expect(state().message?.text).toContain(text))
}

it.each([
  ['fishaudio', `https://fish.audio/m/${first.toUpperCase()}/?a=1`, first],
  ['elevenlabs', 'https://e.io/library?voiceId=AbCdEfGhIjKlMnOpQrSt&x=aaaaaaaaaabbbbbbbbbb', 'AbCdEfGhIjKlMnOpQrSt'],
  ['elevenlabs', 'aaaaaaaaaabbbbbbbbbb 또는 AAAAAAAAAABBBBBBBBBB', 'AAAAAAAAAABBBBBBBBBB'],
  ['elevenlabs', 'aaaaaaaaaabbbbbbbbbbc', null],
] as const)('finds the voice of %s in %s', (provider, pasted, id) => {
  expect(addPickedVoice(provider, pasted).id).toBe(id)
  expect(pickedVoices[provider].get()).toEqual(id ? [id] : [])
})

it('adds a voice once the service has shown that it is there', async () => {
  answer = () => ({ ok: true, voices: [own, picked(first, 2)], missing: [] })
  const pasted = pastedVoice('fishaudio')
  keepText(pasted, first)
  await saysAfterAdding(
    first,
    '추가했어요 — 「📌 내가 고른 목소리」 구역에 있어요. 이 목소리는 글자당 크레딧이 2배 들어요.',
  )
  expect([pickedVoices.fishaudio.get(), state().focus]).toEqual([[first], { key: `fishaudio|${first}` }])
  expect(unfinishedText(pasted)).toBe('')
  await saysAfterAdding(first, '이미 담겨 있어요.')
})

it('empties the field of whoever left while their voice was looked up', async () => {
  keepText(pastedVoice('fishaudio'), first)
  voices.add(first)
  stop()
  expect(unfinishedText(pastedVoice('fishaudio'))).toBe(first)
  stop = voices.follow(null)
  await vi.waitFor(() => expect(unfinishedText(pastedVoice('fishaudio'))).toBe(''))
})

it.each([
  ['is gone', () => ({ ok: true, voices: [own], missing: [first] }), '그 목소리를 불러오지 못했어요', first],
  ['is the user’s own', () => ({ ok: true, voices: [{ ...own, id: first }], missing: [] }), '이미 내 계정 목록에', ''],
  [
    'can’t be checked',
    () => ({ ok: false, error: { message: '연결이 끊겼어요' } }),
    '담지 않았어요 — 연결이 끊겼어요',
    first,
  ],
])('keeps no voice that %s', async (_case, told, text, left) => {
  answer = told
  keepText(pastedVoice('fishaudio'), first)
  await saysAfterAdding(first, text)
  expect([pickedVoices.fishaudio.get(), unfinishedText(pastedVoice('fishaudio'))]).toEqual([[], left])
})

it('refuses more than fifty', () => {
  const many = Array.from({ length: 50 }, (_, index) => index.toString(16).padStart(32, '0'))
  preferences.write('kestrelby:fish-picked-voices', JSON.stringify(many))
  voices.add(first)
  expect(state().message).toEqual({
    ok: false,
    text: '최대 50개까지 담을 수 있어요 — 안 쓰는 목소리를 먼저 빼 주세요.',
  })
})

it('shows what is asked for last, and hides what was taken out at once', async () => {
  const late: ((voices: unknown) => void)[] = []
  answer = () => new Promise((resolve) => late.push(resolve))
  addPickedVoice('fishaudio', first)
  addPickedVoice('fishaudio', second)
  await vi.waitFor(() => expect(late).toHaveLength(2))
  late[1]?.({ ok: true, voices: [own, picked(second), picked(first)], missing: [] })
  await vi.waitFor(() => expect(state().remote).toHaveLength(3))
  late[0]?.({ ok: true, voices: [], missing: [] })
  voices.remove([second])
  await Promise.resolve()
  const merged = mergeRemoteVoices([service('fishaudio', 'byok', [voice('template'), voice(first)])], voices, state())
  expect(merged[0]?.voices.map(({ id }) => id)).toEqual(['own', first, 'template'])
})

it('begins anew for another region, but not for another voice', async () => {
  await vi.waitFor(() => expect(state().remote).not.toBeNull())
  addPickedVoice('fishaudio', first)
  expect(state().remote).not.toBeNull()
  stop()
  stop = voices.follow('cn')
  expect(state().remote).toBeNull()
  expect(asked).toHaveBeenLastCalledWith({ provider: 'fishaudio', options: { region: 'cn' }, voice_ids: [first] })
})
