// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import type { ListedLibraryVideo } from '../../../../common/search/library-video.ts'
import { findByText, press, pressKey, typeInto } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import { chosenOriginal } from '../run/choose-original.ts'
import { beginProduction } from '../run/production.ts'
import { matchProblem } from './match-problem.ts'
import RemakeStart from './remake-start.tsx'

const film = (name: string): ListedLibraryVideo => ({
  local_video_id: name,
  file_name: `${name}.mp4`,
  file_path: `/films/${name}.mp4`,
  status: 'completed',
  chunks: 1,
  indexed_at: '2026-12-01',
  error: null,
  file_missing: false,
})
const link = 'https://youtu.be/abcdefghijk'
const extract: ReferenceExtract = {
  style_id: 'variety',
  title: '웃긴 장면',
  top_text: '',
  raw: '',
  analysis: '',
  screen_texts: [],
  segments: [{ timecode: '00:01', text: '안녕', kind: 'subtitle' }],
}

type Desk = Awaited<ReturnType<typeof openDeskForTests>>
let desk: Desk
beforeEach(() => {
  // Pictures of the page's own server, which no test has.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
})
afterEach(async () => {
  await desk?.close()
  vi.unstubAllGlobals()
})

async function open(
  member: string,
  films: readonly ListedLibraryVideo[] = [film('120회'), film('121회')],
  kinds: Parameters<typeof openDeskForTests>[3] = {},
) {
  const answers = {
    searchListLibrary: () => films,
    ttsVoices: () => ({ providers: [], default_provider: null }),
    getTtsApiKey: () => null,
    remakePickSrtFile: () => '/subtitles/봄.srt',
    modeCProbeSource: () => new Promise(() => undefined),
    modeCMatchOriginal: () => new Promise(() => undefined),
  }
  desk = await openDeskForTests(member, RemakeStart, answers, kinds)
  return desk
}

const work = (member: string) => desk.context.member(member)
const starts = (label: string) => !findByText('button', label).matches(':disabled')

it('starts a film remake from a link alone, by hand or by itself', async () => {
  await open('zorrow')
  const field = findByText('input', '레퍼런스 쇼츠 링크')
  for (const wrong of ['', 'https://', 'youtu.be/abc', `보세요 ${link}`]) {
    await typeInto(field, wrong)
    expect(starts('프리패스 제작 →')).toBe(false)
  }
  await typeInto(field, ` ${link} `)
  expect(desk.text()).toContain('작품을 안 고르면 맡긴 원본 전체를 뒤져요')
  await press(findByText('button', '＋ 원본 자막 파일 고르기 (SRT·SMI)자막이 있으면 훨씬 퀄리티가 좋아집니다.선택'))
  expect(chosenOriginal('zorrow')).toEqual({ work: null, srtPath: '/subtitles/봄.srt' })
  await press(findByText('button', '프리패스 제작 →'))
  expect(work('zorrow')).toMatchObject({ stage: 'analyzing', autoPilot: true, srcUrl: link })
  expect(desk.text()).toContain('레퍼런스 뜯고 원본 맞추는 중0%')

  // Enter leaves the choice as it was; only the button for it works by hand again.
  await act(async () => desk.context.patch('zorrow', { stage: 'input' }))
  findByText('input', '레퍼런스 쇼츠 링크').focus()
  await pressKey('Enter')
  expect(work('zorrow')).toMatchObject({ stage: 'analyzing', autoPilot: true })
  await act(async () => desk.context.patch('zorrow', { stage: 'input' }))
  await press(findByText('button', '디테일 제작 →'))
  expect(work('zorrow')).toMatchObject({ stage: 'analyzing', autoPilot: false })
})

it('sends the user to the archive while it is empty', async () => {
  await open('quenna', [], { search: {} })
  expect(desk.text()).toContain('Quenna가 알아서 만들어요')
  // As long as nobody there can help, no button leads there.
  expect(desk.text()).not.toContain('Nolwen 팀장에게 가기')
  await desk.close()
  await open('quenna', [], { search: { Screen: () => null } })
  await press(findByText('button', 'Nolwen 팀장에게 가기 →'))
  expect(desk.store.get().member).toBe('nolwen')
})

it('starts a variety remake only with a broadcast, and searches another one as soon as it is picked', async () => {
  await open('vadivuv')
  await typeInto(findByText('input', '레퍼런스 예능 쇼츠 영상 링크 넣기'), link)
  expect(findByText('button', '제작 시작 →').title).toBe('먼저 맡긴 원본 방송을 골라주세요')
  await press(findByText('button', '＋ Nolwen한테 맡긴 원본 영상 고르기'))
  await press(findByText('li button', '🎬120회분석 끝남'))
  expect(chosenOriginal('vadivuv').work).toMatchObject({ title: '120회', fileCount: 1 })
  expect(starts('제작 시작 →')).toBe(true)

  const missed = { video_id: '120회', file_name: '120회.mp4', file_path: '/films/120회.mp4' }
  await act(async () => {
    desk.context.patch('vadivuv', { stage: 'compose', extract, srcUrl: link, origPickMiss: missed })
    beginProduction(desk.context, 'vadivuv')
  })
  expect(desk.text()).toContain('고른 방송과 매칭되지 않았어요')
  await press(findByText('button', '다른 방송 고르기 →'))
  await press(findByText('li button', '🎬121회분석 끝남'))
  expect(desk.text()).toContain('‘121회.mp4’에서 이 쇼츠의 소리를 맞춰 보고 있어요…')
  const [, request] = desk.calls.find(([name]) => name === 'modeCMatchOriginal') ?? []
  expect(request).toMatchObject({ url: link, video_id: '121회', file_path: '/films/121회.mp4' })

  await act(async () => desk.context.patch('vadivuv', { origRematch: false }))
  await press(findByText('button', '원본 없이 진행 →'))
  expect(desk.text()).toContain('최종 대본')
})

const missed = { video_id: 'v', file_name: '120회.mp4', file_path: '/120회.mp4' }
it.each([
  [{ stalled: true, error: null, missed: null }, '원본 찾기가 끊겼어요', '다시 찾기', 'auto', true],
  [{ stalled: false, error: 'HTTP Error 429', missed: null }, '레퍼런스 영상을 못 읽었어요', '다시 찾기', 'auto', true],
  [{ stalled: false, error: '색인이 깨졌어요', missed }, '원본 대조가 실패했어요', '다시 찾기', missed, true],
  [{ stalled: false, error: null, missed }, '고른 방송과 매칭되지 않았어요', '자동으로 찾아보기', 'auto', false],
  [{ stalled: false, error: null, missed: null }, '원본을 못 찾았어요', '다시 찾아보기', 'auto', false],
])('says of %o: %s', (search, title, retryLabel, retryIn, retryFirst) => {
  const problem = matchProblem(search)
  expect(problem).toMatchObject({ title, retryLabel, retryIn, retryFirst })
  expect(problem.ways.findIndex(([, name]) => name === retryLabel)).toBe(retryFirst ? 0 : 1)
})
