import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

let application: RunningApplication
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application?.dispose())

const text = () => application.page.$eval('body', (body) => body.innerText)
const shows = (words: string) => until(async () => expect(await text()).toContain(words))

async function choose(name: string): Promise<void> {
  const button = await application.page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
  await button?.focus()
  await application.page.keyboard.press('Enter')
}

test('the name of a film becomes eight planned shorts, which stay when another work begins', async () => {
  const { page } = application
  await choose('영화·드라마')
  await (await page.waitForSelector('::-p-text(작품명으로 쇼츠 8편 기획)'))?.click()
  await (await page.waitForSelector('input[aria-label="작품 이름"]'))?.type('괴물')
  await page.keyboard.press('Enter')
  await shows('📜 괴물 · 영화 줄거리')
  expect(await text()).toContain('나무위키 · 괴물')
  await choose('명장면형으로 쇼츠 8편 뽑기 →')
  await shows('나레이션 8/8')
  await choose('새 작품')
  await choose('새로 시작')
  await shows('① 에서 줄거리를 받으면 열려요.')
  // The work waits among the recent projects, and comes back with its narrations.
  await (await page.waitForSelector('::-p-text(괴물)'))?.click()
  await choose('그래도 열기')
  await shows('나레이션 8/8')
})
