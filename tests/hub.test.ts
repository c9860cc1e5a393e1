import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningStandIns, startStandIns } from '../scripts/stand-ins.ts'
import { sampleChannels } from '../stand-ins/account-service/sample-videos.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

/** A creator at two computers, who has channels watched and makes a short out of what they bring in. */

const folder = mkdtempSync(path.join(os.tmpdir(), 'tallowin-hub-'))
let services: RunningStandIns
let here: RunningApplication
let there: RunningApplication
beforeAll(async () => {
  services = await startStandIns(process.env, path.join(folder, 'accounts.json'))
  ;[here, there] = await Promise.all([startApplication({ env: services.env }), startApplication({ env: services.env })])
})
afterAll(async () => {
  await Promise.all([here?.dispose(), there?.dispose()])
  services?.stop()
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

const text = (page: Page) => page.$eval('main', (room) => (room as HTMLElement).innerText)
const shows = (page: Page, words: string | RegExp) => until(async () => expect(await text(page)).toMatch(words), 45_000)

/** Whoever comes back to a window finds what has changed on other computers. */
const onReturn = (page: Page, words: RegExp) =>
  until(async () => {
    await page.evaluate(() => window.dispatchEvent(new Event('focus')))
    expect(await text(page)).toMatch(words)
  })

/** By keyboard: a notice may lie over a button for a moment. */
async function choose(page: Page, name: string): Promise<void> {
  const button = await page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
  await button?.focus()
  await page.keyboard.press('Enter')
}

async function openKivra(page: Page): Promise<void> {
  await choose(page, '영화·드라마')
  await (await page.waitForSelector('nav ::-p-text(Kivra 작가)'))?.click()
}

test('a registered channel brings in a new video, which becomes a remake', async () => {
  const { page } = here
  const [, , channel] = sampleChannels
  await fetch(`${services.env.KESTRELBY_VIDEO_PLATFORM_URL}/stand-in/video`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ channelId: channel?.id, title: '방금 올라온 재회', durationSec: 40, views: 6_000_000 }),
  })
  await openKivra(page)
  await (await page.waitForSelector('input[aria-label="유튜브 API 키"]'))?.type('my-key')
  await page.keyboard.press('Enter')
  await shows(page, '등록됨 ✓')
  await (await page.waitForSelector('input[placeholder^="채널 주소"]'))?.type(
    `https://www.youtube.com/channel/${channel?.id}`,
  )
  await page.keyboard.press('Enter')
  await shows(page, /이제 새 영상을 알아서|장면 수집가/)
  await choose(page, '채널분석')
  await (await page.waitForSelector('textarea'))?.type('편집 톤 참고')
  await page.keyboard.press('Escape')
  await page.waitForSelector('button[title="편집 톤 참고"]')
  await choose(page, '🛰 채널 분석')
  await shows(page, '방금 올라온 재회')

  await choose(page, '⚙ 필터')
  await choose(page, '초대박')
  await shows(page, /영상 \d+개가 가려져 있어요/)
  await until(async () => expect(await page.$$('main article')).toHaveLength(1))
  await choose(page, '📺 채널별')
  await page.waitForSelector('section[aria-label="장면 수집가"] article')

  // The other computer has the folder with its channel and its filter.
  await openKivra(there.page)
  await choose(there.page, '🛰 채널 분석')
  await onReturn(there.page, /이 필터는 「영화」 폴더에 저장돼 있어요/)
  await choose(page, '전부 끄고 다 보기')
  await onReturn(there.page, /^(?!.*필터가 켜져 있어요)/s)

  await choose(page, '방금 올라온 재회')
  await choose(page, '🎬 이 영상으로 Zorrow PD에게 시키기')
  const link = await page.waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]')
  expect(await link?.evaluate((field) => (field as HTMLInputElement).value)).toContain('watch?v=')
})

test('what is typed in the hub outlives the page, and a server that is being mended empties no list', async () => {
  const { page } = here
  const typedIn = (selector: string) =>
    until(() => page.$eval(selector, (field) => (field as HTMLInputElement | HTMLTextAreaElement).value))
  const [link, note] = ['input[placeholder^="채널 주소"]', 'textarea[placeholder^="왜 담았는지"]']
  await openKivra(page)
  await (await page.waitForSelector(link))?.type('@half')
  await choose(page, '🛰 채널 분석')
  await choose(page, '방금 올라온 재회')
  await (await page.waitForSelector(note))?.type('첫 3초')
  await page.reload()
  await openKivra(page)
  expect(await typedIn(link)).toBe('@half')
  await choose(page, '🛰 채널 분석')
  await choose(page, '방금 올라온 재회')
  expect(await typedIn(note)).toBe('첫 3초')

  const order = (faults: object) =>
    fetch(`${services.env.KESTRELBY_ACCOUNT_URL}/stand-in/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(faults),
    })
  await order({ '/api/runner/rpc': { instead: '<h1>점검 중입니다</h1>' } })
  await page.evaluate(() =>
    Reflect.get(window, 'desktop')
      .monitorGetHubState('haneul@tallowin.example')
      .catch(() => 0),
  )
  await page.reload()
  await openKivra(page)
  await shows(page, '목록을 불러오지 못했어요')
  await order({})
  await choose(page, '다시 불러오기')
  await shows(page, '장면 수집가')
})
