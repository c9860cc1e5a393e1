import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { openOffice } from './open-office.ts'

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
})
afterAll(() => office?.close())

const page = (): Page => office.page()
const choose = (name: string) => office.choose(name)
const shows = (words: string) => office.shows(words)
const find = async (name: string) => {
  const button = await page().waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
  if (!button) throw new Error(`no ${name}`)
  return button
}
const write = async (paragraph: number, words: string) =>
  (await page().waitForSelector(`textarea[aria-label="단락 ${paragraph} 대본"]`))?.type(words)
const isDisabled = async (name: string) =>
  (await find(name)).evaluate((button) => (button as HTMLButtonElement).disabled)
/** The button of that kind in one of the paragraphs. */
const pressAt = async (selector: string, paragraph: number) => {
  await (await page().$$(selector))[paragraph - 1]?.focus()
  await page().keyboard.press('Enter')
}
const chooseVoice = async (paragraph: number, title: string) => {
  await pressAt('button[title^="눌러서 성우 고르기"]', paragraph)
  await choose(title)
  await choose('이 목소리로')
}
const speedFader = 'input[type="range"][aria-label="속도"]'
const speed = () => page().$eval(speedFader, (fader) => (fader as HTMLInputElement).value)

test('a script is written, heard, and recorded though its author looks away and the page is loaded anew', async () => {
  const narration = path.join(office.home, 'Documents', 'Tallowin', 'narration')
  await choose('🎙 녹음실')
  await shows('녹음실은 이렇게 써요')
  await choose('TLW 보이스 우리 소속 성우')
  await write(1, '첫 단락이에요.\n두 번째 줄이에요.')
  await choose('＋ 단락 추가 — 단락마다 파일이 따로 나와요')
  await write(2, '둘째 단락이에요.')
  await chooseVoice(2, '밝은 젊은 여성')
  await shows('밝은 젊은 여성')

  await choose('단락 1 들어보기')
  await find('단락 1 멈추기')
  await find('단락 1 들어보기')

  office.misbehave({ 'tts.render_lines': { delayMs: 2_000 } })
  await choose('🔊 전체 음성 다운로드')
  await shows('녹음 준비 중')
  await choose('영화·드라마')
  await choose('🎙 녹음실')
  await choose('TLW 보이스 우리 소속 성우')
  await find('■ 중단')
  expect(await isDisabled('📄 SRT 자막 다운로드')).toBe(true)
  await page().reload()
  await until(() => expect(readdirSync(narration, { recursive: true })).toHaveLength(3))
  await choose('🎙 녹음실')
  await choose('TLW 보이스 우리 소속 성우')
  await shows('✓ 전체 음성 — 파일 2개 저장했어요')

  const sounds = readdirSync(narration, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.wav'))
  for (const sound of sounds) {
    const address = `data:audio/wav;base64,${readFileSync(path.join(narration, sound), 'base64')}`
    const seconds = await page().evaluate(async (source) => {
      const audio = new Audio(source)
      await audio.play()
      audio.pause()
      return audio.duration
    }, address)
    expect(seconds).toBeGreaterThan(0.3)
  }

  office.misbehave({ 'tts.render_lines': { stall: true } })
  await choose('📄 SRT 자막 다운로드')
  await choose('■ 중단')
  await shows('녹음을 중단했어요.')

  office.misbehave({})
  await choose('📄 SRT 자막 다운로드')
  await shows('✓ SRT 자막 — 자막.srt 저장했어요 · 저장본 재사용 2개')
  const subtitles = readdirSync(narration, { recursive: true, encoding: 'utf8' }).find((file) => file.endsWith('.srt'))
  const written = readFileSync(path.join(narration, subtitles ?? ''), 'utf8')
  expect(written.indexOf('첫 단락이에요.')).toBeGreaterThan(0)
  expect(written.indexOf('둘째 단락이에요.')).toBeGreaterThan(written.indexOf('두 번째 줄이에요.'))
})

test('script, dials and stars are there again the next day', async () => {
  await (await page().waitForSelector(speedFader))?.focus()
  await page().keyboard.press('ArrowUp')
  await page().keyboard.press('ArrowUp')
  expect(await speed()).toBe('1.1')
  await pressAt('button[title="즐겨찾기에 저장"]', 2)
  await (await page().waitForSelector(speedFader))?.focus()
  await page().keyboard.press('ArrowUp')
  await office.restart()

  await choose('🎙 녹음실')
  await shows('밝은 젊은 여성 · TLW 보이스 · 1.1배')
  await choose('TLW 보이스 우리 소속 성우')
  await shows('단락 2개')
  expect(await speed()).toBe('1.15')
  await choose('전체 대쉬보드 한눈에 파악')
  await choose('밝은 젊은 여성')
  await shows('단락 2개')
  expect(await speed()).toBe('1.1')
  const voices = (await office.text()).match(/밝은 젊은 여성/g)
  expect(voices).toHaveLength(2)
})

test('a key that the service refuses is answered with a way to a better one, and no word is lost', async () => {
  await choose('타입캐스트 1만 5천 자까지 무료 · 자연스러움')
  await (await page().waitForSelector('input[aria-label="타입캐스트 API 키"]'))?.type('wrong-key')
  await choose('타입캐스트 연결하기')
  await write(1, '이 글은 남아야 해요.')
  await choose('음성 만들기')
  await shows('녹음 실패: 키가 맞지 않아요 — 새 키를 받아 주세요.')
  await find('🔗 키 발급 페이지 열기')
  await choose('키 관리')
  await shows('타입캐스트 계정이 연결돼 있어요')
  await choose('← 작업실로 돌아가기')
  const kept = await page().waitForSelector('textarea')
  expect(await kept?.evaluate((field) => (field as HTMLTextAreaElement).value)).toBe('이 글은 남아야 해요.')
})
