// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { VoiceOptionSpec } from '../../../common/speech/voice-catalogue.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { addVoiceFavorite, voiceFavorites } from '../../voice/favorites/voice-favorites.ts'
import { service, voice } from '../../voice/voices-for-tests.ts'
import { RecordingStudio } from './recording-studio.tsx'

const voices = [voice('clone:A', 'A — 차분한 여성'), voice('clone:B', 'B — 밝은 남성')]
const speedOption: VoiceOptionSpec = {
  key: 'speed',
  label: '속도',
  kind: 'number',
  default: 1,
  min: 0.7,
  max: 1.2,
  step: 0.05,
  choices: [],
  hint: '',
  requires: null,
  disabled_when: null,
  disabled_hint: '',
}
const providers = [
  service('local', 'free', voices, { chunk_chars: 20 }),
  service('typecast', 'byok', [voice('tc', 'T — 힘찬 여성')], { account_check: true, options: [speedOption] }),
]
interface VoicesRequest {
  readonly providers?: readonly string[]
}
const voicesOf = (request?: VoicesRequest) => ({
  providers: providers.filter(({ name }) => request?.providers?.includes(name)),
  default_provider: null,
})
const answers = {
  getTtsApiKey: vi.fn((id: string): string | null => (id === 'typecast' ? 'handle' : null)),
  setTtsApiKey: vi.fn(),
  ttsLocalStatus: () => ({ state: 'ready', engine: true, platform_unsupported: false }),
  ttsVoices: vi.fn<(request?: VoicesRequest) => unknown>(voicesOf),
  ttsCheckAccount: vi.fn(() => ({ ok: false, error: { kind: 'timeout', message: '느려요' } })),
  ttsStudioRenderLines: vi.fn<(request: object) => unknown>(),
  ttsEstimateCost: vi.fn<() => unknown>(),
}
const { desktop } = createDesktopDouble(answers)

let mounted: MountedForTest
beforeEach(() => {
  answers.ttsStudioRenderLines.mockReset()
})
afterEach(async () => {
  await mounted.unmount()
  runAccountResets()
})

const open = async (tab?: string) => {
  mounted = await mountForTest(<RecordingStudio onGoClass={() => {}} />, desktop)
  if (tab) await press(tabButton(tab))
}
const tabButton = (name: string) => {
  const found = [...document.querySelectorAll<HTMLElement>('nav button')].find((tab) => tab.textContent?.includes(name))
  if (!found) throw new Error(`no tab ${name}`)
  return found
}
const shown = () => document.body.textContent ?? ''
const paragraph = (number: number) => {
  const field = document.querySelector<HTMLTextAreaElement>(`textarea[aria-label="단락 ${number} 대본"]`)
  if (!field) throw new Error(`no paragraph ${number}`)
  return field
}
const speed = () => document.querySelector<HTMLInputElement>('input[aria-label="속도"]')

it('shows a newcomer around once, and nobody who has stars', async () => {
  await open()
  expect(shown()).toContain('녹음실은 이렇게 써요')
  await mounted.unmount()
  await open()
  expect(shown()).toContain('🔌 목소리 서비스')
  await mounted.unmount()
  addVoiceFavorite({ key: 'local|clone:B', cost: 'free' }, '비')
  await open()
  expect(shown()).toContain('🔌 목소리 서비스')
})

it('asks for a key where none is stored, and opens the workshop with it', async () => {
  await open('미니맥스')
  expect(shown()).toContain('대표님, 미니맥스 성우들을 부르려면 계정 연결이 필요해요')
  answers.getTtsApiKey.mockReturnValue('handle')
  const field = document.querySelector<HTMLElement>('input[aria-label="미니맥스 API 키"]')
  if (field) await typeInto(field, ' secret ')
  await press(findByText('button', '미니맥스 연결하기'))
  expect(answers.setTtsApiKey).toHaveBeenCalledWith('minimax', 'secret')
  expect(shown()).toContain('🎚 목소리 튜닝')
})

it('forgets what a service said of a key that was replaced', async () => {
  await open('타입캐스트')
  expect(shown()).toContain('⚠ 느려요')
  await press(document.querySelector('[aria-expanded="false"]') ?? expect.fail())
  await press(document.querySelector('[aria-label="타입캐스트 키 다시 등록"]') ?? expect.fail())
  await typeInto(document.querySelector<HTMLElement>('input[aria-label="타입캐스트 API 키"]') ?? expect.fail(), 'new')
  answers.ttsCheckAccount.mockReturnValueOnce({ ok: false, error: { kind: 'no_credit', message: '다 썼어요' } })
  await press(document.querySelector('[aria-label="타입캐스트 키 저장"]') ?? expect.fail())
  expect(shown()).toContain('⚠ 다 썼어요')
})

it('never asks a service for a speed that it doesn’t know', async () => {
  preferences.write('kestrelby:studio-speed', '1.5')
  await open('타입캐스트')
  expect(shown()).toContain('1.2x')
})

it('opens a star’s tab with its voice and speed, each time anew', async () => {
  addVoiceFavorite({ key: 'local|clone:B', cost: 'free' }, '우리 비', { speed: 1.25 })
  await open()
  for (const changed of ['2', '0.5']) {
    await press(findByText('button', '우리 비'))
    expect([speed()?.value, shown().includes('밝은 남성')]).toEqual(['1.25', true])
    const fader = speed()
    if (fader) await typeInto(fader, changed)
    await press(tabButton('전체 대쉬보드'))
  }
  await press(tabButton('TLW 보이스'))
  expect(speed()?.value).toBe('1.25')
})

it('asks what becomes of a star when the voice now speaks at another speed', async () => {
  addVoiceFavorite({ key: 'local|clone:A', cost: 'free' }, '에이', { speed: 1 })
  await open('TLW 보이스')
  await press(findByText('button', '★ 즐겨찾기'))
  expect(shown()).toContain('이미 이 목소리로 저장되어진 게 있습니다 — 1배.')
  const fader = speed()
  if (fader) await typeInto(fader, '1.1')
  await press(findByText('button', '★ 즐겨찾기'))
  expect(shown()).toContain('「에이」 1배 → 1.1배. 수정해서 저장하시겠습니까?')
  await press(findByText('button', '새 별로 담기'))
  expect(voiceFavorites.get().map(({ tune }) => tune.speed)).toEqual([1, 1.1])
})

it.each([
  [
    { kind: 'invalid_key', message: '키가 맞지 않아요.', help_url: 'https://a' },
    '키가 맞지 않아요.',
    '🔗 키 발급 페이지 열기',
  ],
  [{ kind: 'invalid_key', message: '키가 맞지 않아요.' }, '키가 맞지 않아요.', '키 관리'],
  [{ kind: 'no_credit', message: '402', help_url: 'https://a' }, '남은 크레딧이 없어요', '🔗 충전 페이지 열기'],
  [{ kind: 'text_too_long', message: '글이 너무 길어요.' }, '글이 너무 길어요.', null],
  [{ kind: 'timeout', message: '늦어요', retryable: true }, '늦어요 — 잠시 뒤 다시 눌러 주세요', null],
  [{ kind: 'unknown', message: 'The runner is not available.' }, '서비스가 답하지 않았어요', null],
])('says of %o what it is, and leaves the text alone', async (error, text, button) => {
  answers.ttsStudioRenderLines.mockReturnValue({ ok: false, error })
  await open('타입캐스트')
  await typeInto(paragraph(1), '안녕하세요')
  await press(findByText('button', '음성 만들기'))
  expect(shown()).toContain(`녹음 실패: ${text}`)
  if (button) findByText('button', button)
  expect(paragraph(1).value).toBe('안녕하세요')
  expect(findByText('button', '음성 만들기').matches(':disabled')).toBe(false)
})

it('names the new price once a script has been recorded, or has failed on the way', async () => {
  const price = { ok: true, billable_total: 5, units_total: 2, usd_total: null, unit_label: 'characters' }
  answers.ttsEstimateCost.mockReturnValueOnce({ ...price, units_cached: 0 })
  await open('타입캐스트')
  await typeInto(paragraph(1), '안녕하세요')
  await expect.poll(shown).toContain('예상 5자')
  for (const units_cached of [1, 2]) {
    answers.ttsEstimateCost.mockReturnValueOnce({ ...price, units_cached })
    const usage = { local_units: 5, unit_label: 'characters', local_usd: null }
    answers.ttsStudioRenderLines.mockReturnValueOnce(
      units_cached === 1
        ? { ok: false, error: { kind: 'timeout', message: '늦어요' } }
        : { ok: true, dir: '/n', files: [], srt: null, srt_error: null, cached_units: 0, usage },
    )
    await press(findByText('button', '음성 만들기'))
    await expect.poll(shown).toContain(`저장본 재사용 ${units_cached}/2`)
  }
})

it('doesn’t call subtitles saved that were never written', async () => {
  const made = {
    ok: true,
    dir: '/n',
    files: [],
    srt: null,
    srt_error: '길이를 못 쟀어요',
    cached_units: 0,
    usage: null,
  }
  answers.ttsStudioRenderLines.mockReturnValue(made)
  await open('TLW 보이스')
  await typeInto(paragraph(1), '안녕하세요')
  await press(findByText('button', '📄 SRT 자막 다운로드'))
  expect(shown()).toContain('⚠ 자막을 못 만들었어요')
  expect(shown()).toContain('길이를 못 쟀어요')
  expect(shown()).not.toContain('저장했어요')
})

it('records nothing before it knows who speaks', async () => {
  const catalogue = Promise.withResolvers<void>()
  answers.ttsVoices.mockImplementationOnce(() => catalogue.promise.then(() => voicesOf({ providers: ['local'] })))
  await open('TLW 보이스')
  await typeInto(paragraph(1), '안녕하세요')
  const isOff = () =>
    ['음성 만들기', '🔊 전체 음성 다운로드'].map((name) => findByText('button', name).matches(':disabled'))
  expect(isOff()).toEqual([true, true])
  await act(async () => catalogue.resolve())
  expect(isOff()).toEqual([false, false])
})

it('gives back a paragraph that was deleted with its words', async () => {
  await open('TLW 보이스')
  await typeInto(paragraph(1), '하나')
  await press(findByText('button', '＋ 단락 추가 — 단락마다 파일이 따로 나와요'))
  await press(findByText('button', '단락 1 삭제'))
  expect(paragraph(1).value).toBe('')
  const wayBack = findByText('button', '↩ 단락 되살리기')
  // Below a long script nobody would see it in time.
  expect(wayBack.compareDocumentPosition(paragraph(1)) & Node.DOCUMENT_POSITION_FOLLOWING).toBeTruthy()
  await press(wayBack)
  expect([paragraph(1).value, paragraph(2).value]).toEqual(['하나', ''])
})

it('gives a cleared text back to its own paragraph, and never over new words', async () => {
  await open('TLW 보이스')
  await typeInto(paragraph(1), '하나')
  await press(findByText('button', '＋ 단락 추가 — 단락마다 파일이 따로 나와요'))
  await typeInto(paragraph(2), '둘')
  const clear = [...document.querySelectorAll('button')].filter((button) => button.textContent === '🧹 글 지우기')
  await act(async () => clear[1]?.click())
  await press(findByText('button', '단락 1 삭제'))
  await press(findByText('button', '↩ 되돌리기'))
  expect(paragraph(1).value).toBe('둘')
  await press(findByText('button', '🧹 글 지우기'))
  await typeInto(paragraph(1), '새 글')
  expect(shown()).not.toContain('되돌리기')
  await typeInto(paragraph(1), '가'.repeat(21))
  expect(shown()).toContain('20자를 넘었어요 — 단락을 나눠 주세요.')
})
