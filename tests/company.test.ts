import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningAccountService, startAccountService } from '../stand-ins/account-service/account-service.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-company-'))
const owner = 'haneul@tallowin.example'
let service: RunningAccountService
let application: RunningApplication
let page: Page

beforeAll(async () => {
  service = await startAccountService()
  const lesson = { id: 'a', title: '열쇠란 무엇인가', owner: 'Hadric', points: ['하나'], youtube_id: 'abcdefghijk' }
  const section = { id: 's', title: '열쇠', lessons: [lesson] }
  Object.assign(service.account(owner), { lessons: [{ id: 'hadric', name: 'Hadric', sections: [section] }] })
  // A computer on which the free voice was half downloaded before.
  const runnerData = path.join(home, '.kestrelby', 'stand-in')
  mkdirSync(runnerData, { recursive: true })
  writeFileSync(
    path.join(runnerData, 'speech.json'),
    JSON.stringify({ localModel: 'absent', localModelBytes: 1_200_000_000, localModelStepMs: 400 }),
  )
  const names = ['ACCOUNT', 'SUPPORT', 'KEY_CHECK']
  const env = Object.fromEntries(names.map((name) => [`KESTRELBY_${name}_URL`, service.url]))
  application = await startApplication({ home, env, watchesRequests: true })
  page = application.page
})
afterAll(async () => {
  await application?.dispose()
  await service?.close()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
})

const text = () => page.evaluate(() => document.body.innerText)
const shows = (words: string) => until(async () => expect(await text()).toContain(words))
const press = async (name: string, role = 'button') => {
  const element = await page.waitForSelector(`::-p-aria([name="${name}"][role="${role}"])`)
  await element?.click()
}

test('the office opens by itself once the free voice is there, and its download goes on where it stopped', async () => {
  await shows('지난번에 받던 곳(1.1GB)부터 이어서 받고 있어요.')
  await shows('하늘 스튜디오')
})

test('a key is stored out of everybody’s sight, and the disk is cleared after a question', async () => {
  await (await page.waitForSelector('::-p-text(Hadric 개발자)'))?.click()
  const row = '::-p-aria([name="YouTube Data API 키"][role="region"])'
  const field = await page.waitForSelector('::-p-aria([name="YouTube Data API 키 키"])')
  const save = await page.waitForSelector(`${row} >>> ::-p-aria([name="저장"])`)
  await field?.type('wrong-key')
  await save?.click()
  await shows('✗ 유효하지 않은 키예요.')
  await field?.click({ count: 3 })
  await field?.type('a-real-key')
  await save?.click()
  await shows('✓ 사용 가능한 키예요.')
  const settings = readFileSync(path.join(application.userData, 'settings.json'), 'utf8')
  expect(settings).toContain('youtubeDataApiKey')
  expect(settings).not.toContain('a-real-key')
  expect(await page.evaluate('desktop.getYoutubeDataApiKey()')).toBe('tlw-saved-key:youtube')

  const clear = await page.waitForSelector(
    '::-p-aria([name="임시 파일"][role="region"]) >>> ::-p-aria([name="지우기"])',
  )
  await clear?.click()
  await shows('임시 파일을 지울까요?')
  await (await page.waitForSelector('[role=alertdialog] button:last-child'))?.click()
  await until(async () => expect(await text()).toMatch(/(B|KB|MB) 비웠어요\./))
})

test('a lesson plays in a page that says where it comes from', async () => {
  await page.setRequestInterception(true)
  const answer = (request: Parameters<Parameters<typeof page.on<'request'>>[1]>[0]) =>
    /youtube|ytimg/.test(request.url())
      ? void request.respond({ contentType: 'text/html', body: '<script>document.write(document.referrer)</script>' })
      : void request.continue()
  page.on('request', answer)
  await press('TLW클래스')
  await (await page.waitForSelector('::-p-text(열쇠란 무엇인가)'))?.click()
  await until(async () => {
    const player = page.frames().find((frame) => frame.url().startsWith('https://www.youtube-nocookie.com/embed/'))
    expect(await player?.evaluate(() => document.body.innerText)).toBe('http://tallowin.localhost/')
  })
  page.off('request', answer)
  await page.setRequestInterception(false)
  await page.keyboard.press('Escape')
})

test('the makers get an inquiry with what the user has seen of it', async () => {
  await press('고객지원')
  await shows('함께 보낼 정보')
  await page.keyboard.type('소리가 안 나요')
  await page.keyboard.press('Tab')
  await page.keyboard.type('녹음실에서요')
  // A press on the words beside a box is one on the box.
  const withPicture = () => page.$eval('input[type=checkbox]', (box) => box.checked)
  for (const isChosen of [false, true]) {
    await (await page.waitForSelector('label ::-p-text(지금 앱 화면 사진)'))?.click()
    expect(await withPicture()).toBe(isChosen)
  }
  await press('보내기')
  await shows('문의를 보냈어요 · #1')
  const [inquiry] = service.account(owner).inquiries
  expect(inquiry).toMatchObject({ kind: 'bug', title: '소리가 안 나요', extras: { appVersion: '1.0.0' } })
  expect(String(inquiry?.extras?.screenshot)).toMatch(/^data:image\/jpeg/)
  await page.keyboard.press('Escape')
})

test('a new name that the server refuses is still there after other rooms and a reload, and stands in the header then', async () => {
  const misbehave = (faults: object) =>
    fetch(`${service.url}/stand-in/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(faults),
    })
  await misbehave({ '/api/subscription/profile': { fail: { status: 503 }, delayMs: 1_000 } })
  await press('대표 페이지 열기')
  const field = await page.waitForSelector('::-p-aria([name="회사 이름"])')
  await field?.type(' 서울')
  await page.keyboard.press('Enter')
  await press('영화·드라마')
  await shows('회사 정보 — 서버가 잠깐 말썽이에요')
  await misbehave({})
  await page.reload()
  await press('대표 페이지 열기')
  await shows('바뀐 내용 있음')
  await press('저장')
  await until(async () =>
    expect(await page.$eval('header', (header) => header.innerText)).toContain('하늘 스튜디오 서울'),
  )
})
