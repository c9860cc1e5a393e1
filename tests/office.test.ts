import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

let application: RunningApplication
let page: Page
beforeAll(async () => {
  application = await startApplication()
  page = application.page
})
afterAll(() => application?.dispose())

const text = (element = 'body') => page.$eval(element, (found) => (found as HTMLElement).innerText)
const focused = () =>
  page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent)
const button = (name: string) => `::-p-aria([name="${name}"][role="button"])`

async function press(...keys: readonly ('ArrowRight' | 'ArrowDown' | 'Enter' | 'Escape' | 'Tab')[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key)
}

async function focus(name: string): Promise<void> {
  await (await page.waitForSelector(button(name)))?.focus()
}

async function choose(name: string): Promise<void> {
  await focus(name)
  await press('Enter')
}

const openDesk = (title: string) => until(async () => expect(await text('main h1')).toBe(title))

test('every department opens with its own people, and each of them is a key away', async () => {
  await openDesk('회사 소개 및 안내')
  await focus('🏢 경영지원')
  await press('ArrowRight', 'ArrowRight', 'Enter')
  await openDesk('영화·드라마 쇼츠')
  expect(await text('body')).toContain('영드 제작 인원 · 7명')
  await focus('Zorrow PD 영화·드라마 쇼츠')
  await press('ArrowDown', 'Enter')
  await openDesk('해외 미드폼 한국화')
  await choose('예능')
  await openDesk('예능 쇼츠')
  // Whoever the user last met on a tab is there again.
  await choose('영화·드라마')
  await openDesk('해외 미드폼 한국화')
})

test('where nobody works nothing moves for ever: such a window keeps the computer awake all day', async () => {
  const restless = () =>
    page.evaluate(() =>
      document
        .getAnimations()
        .filter(({ effect, playState }) => playState === 'running' && effect?.getComputedTiming().endTime === Infinity)
        .map((animation) => (animation as CSSAnimation).animationName),
    )
  for (const room of ['🏢 경영지원', '바이럴 쇼츠', '영화·드라마', '인물이슈', '롱폼 해외반응']) {
    await choose(room)
    await until(async () => expect(await restless()).toEqual([]))
  }
})

test('a résumé opens over the office, and Escape closes one layer at a time', async () => {
  await choose('🏢 경영지원')
  await choose('📇 Orrin 이력서 보기')
  await until(async () => expect(await focused()).toBe('이력서 닫기'))
  await press('Tab', 'Enter')
  await until(async () => expect(await focused()).toBe('확대 사진 닫기'))
  await press('Escape')
  expect(await focused()).toMatch(/ 크게 보기$/)
  await press('Escape')
  expect(await focused()).toBe('📇 Orrin 이력서 보기')
})

/** What a remake desk saves once it has read the reference. */
async function saveRemake(member: string, title: string): Promise<void> {
  const extract = { title, segments: [{ timecode: '00:01', text: '안녕하세요', kind: 'subtitle' }], raw: '' }
  const state = { srcUrl: 'https://youtu.be/aaaaaaaaaaa', extract, match: { status: 'skipped' }, exports: [] }
  await page.evaluate(
    async (request, patch) => {
      const desktop = Reflect.get(window, 'desktop')
      const { openToken: t } = await desktop.remakeNewProject(request)
      await desktop.projectsPatchState({ t, patch })
      await desktop.projectsClose({ t })
    },
    { member },
    { kind: 'remake', stage: 'compose', title, state },
  )
}

test('what was made last waits beside the staff, and opens on the desk where it was made', async () => {
  await choose('영화·드라마')
  await openDesk('해외 미드폼 한국화')
  await saveRemake('zorrow', '첫 장면의 비밀')
  await saveRemake('quenna', '바다 건너 온 식당')
  await page.waitForSelector('::-p-text(바다 건너 온 식당)')
  await (await page.waitForSelector('::-p-text(첫 장면의 비밀)'))?.click()
  await choose('그래도 열기')
  await until(async () => expect(await text('nav [aria-current="page"]:has(img)')).toContain('Zorrow PD'))
  expect(await page.$$(button('프로젝트 메뉴'))).toHaveLength(2)
  await choose('프로젝트 메뉴')
  await (await page.waitForSelector('::-p-text(목록에서만 빼요)'))?.click()
  await until(async () => expect(await page.$$(button('프로젝트 메뉴'))).toHaveLength(1))
})

test('the user gives themself a title, and nothing of them is left for the next account', async () => {
  await choose('대표 페이지 열기')
  await choose('조회수 사냥꾼')
  await choose('저장')
  await page.reload()
  await until(async () => expect(await text()).toContain('하늘 대표\n\n조회수 사냥꾼'))
  await choose('대표 페이지 열기')
  await choose('로그아웃')
  await until(async () => expect(await text()).toContain('대표님\n\n콘텐츠 제국의 오너'))
  await choose('영화·드라마')
  await until(async () => expect(await text()).toContain('최근에 만든 영상이 여기 보여요.'))
  expect(await page.$eval('[aria-label="대표 페이지 열기"]', (page) => page.matches(':disabled'))).toBe(true)
})
