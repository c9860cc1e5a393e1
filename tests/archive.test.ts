import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-archive-'))
const films = path.join(home, '바다일기')
const clip = path.join(home, 'clip.mp4')
/** Whatever file dialog opens, the user picks what this file names. */
const dialogAnswer = path.join(home, 'dialog-answer')
const dialogs = path.join(home, 'dialogs')

let application: RunningApplication
const page = (): Page => application.page
const start = async () => {
  const env = { KESTRELBY_ZENITY: dialogs, TALLOWIN_RUNNER_DATA: path.join(home, 'runner') }
  application = await startApplication({ home, env })
}

beforeAll(async () => {
  mkdirSync(films)
  writeFileSync(dialogs, `#!/bin/sh\ncat '${dialogAnswer}'\n`, { mode: 0o755 })
  for (const [episode, tone] of [300, 500].entries()) {
    const sources = [`testsrc2=size=160x90:rate=10:duration=60`, `sine=frequency=${tone}:duration=60`]
    const inputs = sources.flatMap((source) => ['-f', 'lavfi', '-i', source])
    execFileSync('ffmpeg', ['-v', 'error', ...inputs, path.join(films, `바다일기 ${episode + 1}화.mp4`)])
  }
  execFileSync('ffmpeg', ['-v', 'error', '-ss', '20', '-t', '8', '-i', path.join(films, '바다일기 1화.mp4'), clip])
  await start()
})
afterAll(async () => {
  await application?.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
})

const shows = (words: string) =>
  until(async () => expect(await page().evaluate(() => document.body.innerText)).toContain(words))
/** By keyboard: a notice may lie over a button for a moment. */
const choose = async (name: string) => {
  await (await page().waitForSelector(`::-p-aria([name="${name}"][role="button"])`))?.focus()
  await page().keyboard.press('Enter')
}
const openClassicScreens = async () => {
  await page().waitForSelector('main h1')
  await page().keyboard.down('Control')
  await page().keyboard.down('Alt')
  await page().keyboard.press('KeyL')
  await page().keyboard.up('Alt')
  await page().keyboard.up('Control')
}

test('a folder of films is taken in while the user is elsewhere, and the others can work with it', async () => {
  writeFileSync(dialogAnswer, films)
  await choose('영화·드라마')
  await choose('Nolwen 팀장 출처 찾기 · 원본 보관')
  await choose('폴더째 맡기기')
  await shows('받은 원본을 정리하는 중이에요')
  await choose('Quenna PD 해외 미드폼 한국화')
  await shows('＋ Nolwen한테 맡긴 원본 영상 고르기')
  await choose('Nolwen 팀장 출처 찾기 · 원본 보관')
  await shows('분석 완료 — 2편')
  await choose('폴더째 맡기기')
  await shows('선택한 2개 파일은 이미 인덱싱됐거나 진행 중입니다.')
  await choose('Quenna PD 해외 미드폼 한국화')
  await until(() => page().locator('::-p-text(＋ Nolwen한테 맡긴 원본 영상 고르기)').setTimeout(1_000).click())
  await shows('바다일기 · 2편')
  await page().keyboard.press('Escape')
})

test('a clip is traced to its film, which plays from there', async () => {
  await openClassicScreens()
  await choose('라이브러리 검색 내 라이브러리에서 영상 검색')
  writeFileSync(dialogAnswer, clip)
  await choose('클립을 여기에 끌어다 놓으세요 또는 클릭해서 파일 선택 · 쇼츠·편집 클립 (MP4, MOV, 음원) 지원')
  await shows('원본을 찾았어요')
  await choose('매치 재생')
  const playing = () => page().$eval('video', (film) => (film as HTMLVideoElement).currentTime)
  const from = await page().$eval('main', (found) => /원본 0:(\d+) –/.exec((found as HTMLElement).innerText)?.[1])
  await until(async () => expect(await playing()).toBeGreaterThanOrEqual(Number(from)))
})

test('the archive is filled from a chat, found again by its values, and keeps what the user changed', async () => {
  await choose('레퍼런스 탐색 참고할 레퍼런스를 탐색·선별')
  await choose('레퍼런스 링크등록')
  const chat = `[민수] [오후 2:10] 첫 3초 반전 - https://www.youtube.com/shorts/abcdefghij1
[민수] [오후 2:10] 영화·한국
[지우] [오후 2:31] 시장 골목 - https://www.youtube.com/shorts/abcdefghij2
[지우] [오후 2:31] 예능·일본`
  await page().waitForSelector('textarea')
  // However long a dialog is, its last buttons are in the window.
  expect(await (await page().$('[role="dialog"] [type="submit"]'))?.isIntersectingViewport()).toBe(true)
  await page().focus('textarea')
  await page().keyboard.sendCharacter(chat)
  await choose('대량 저장')
  await shows('2개 저장, 0개 건너뜀(중복)')
  await page().keyboard.press('Escape')
  const search = async (words: string) =>
    (await page().waitForSelector('[aria-label="제목·코멘트·태그 검색"]'))?.type(words)
  const titles = () =>
    page().$$eval('article', (cards) => cards.map((card) => card.querySelector('[title]')?.textContent))
  await search('예능')
  await until(async () => expect(await titles()).toEqual(['시장 골목']))
  await choose('시장 골목')
  await choose('중분류: 예능')
  await choose('정치')
  await choose('상세페이지 저장')
  await until(async () => expect(await page().$eval('article', (card) => card.textContent)).toContain('정치'))

  await application.quit()
  await application.dispose()
  await start()
  await openClassicScreens()
  await search('정치')
  await until(async () => expect(await titles()).toEqual(['시장 골목']))
})
