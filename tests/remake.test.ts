import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { listOf, recordOf } from '../common/json-fields.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

/** A remake as a person makes it, from the link to the draft in CapCut, and what may come in between. */

const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-remake-'))
const faults = path.join(home, 'faults.json')
const drafts = path.join(home, 'capcut')
const film = path.join(home, 'night-market.mp4')

let application: RunningApplication
let page: Page

async function start(): Promise<void> {
  application = await startApplication({
    home,
    env: {
      TALLOWIN_RUNNER_DATA: path.join(home, 'runner'),
      TALLOWIN_RUNNER_FAULTS: faults,
      TALLOWIN_CAPCUT_DRAFTS: drafts,
    },
  })
  page = application.page
}

beforeAll(async () => {
  const [picture, sound] = ['testsrc2=size=320x180:rate=10:duration=90', 'sine=frequency=300:duration=90']
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', sound, film])
  await start()
  await desktop('searchIndex', film)
})
afterAll(async () => {
  await application?.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
})

const desktop = (operation: string, ...args: readonly unknown[]): Promise<unknown> =>
  page.evaluate((name, given) => Reflect.get(window, 'desktop')[name](...given), operation, args)

/** What the runner does wrong from now on. */
const misbehave = (methods: object) => writeFileSync(faults, JSON.stringify(methods))

const text = () => page.$eval('main', (room) => (room as HTMLElement).innerText)
const shows = (words: string) => until(async () => expect(await text()).toContain(words))

/** By keyboard: a notice may lie over a button for a moment. */
async function choose(name: string): Promise<void> {
  const button = await page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
  await button?.focus()
  await page.keyboard.press('Enter')
}

async function typeLink(link: string): Promise<void> {
  const field = await page.waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]')
  await field?.click({ count: 3 })
  await field?.type(link)
}

const finalScript = () =>
  page.$$eval('textarea[aria-label$="최종 대본"]', (lines) => lines.map((line) => (line as HTMLTextAreaElement).value))

const startRun = async (link: string) => {
  await typeLink(link)
  await choose('디테일 제작 →')
}

test('a link that can’t be remade, a cancelled run and a runner that dies all lead back to the link', async () => {
  await choose('영화·드라마')
  await startRun('https://youtu.be/long-film-1?seconds=900')
  await shows('영상이 너무 길어요(900초). 10분 이하만 리메이크할 수 있어요.')

  misbehave({ 'mode_c.extract_subtitles': { stall: true } })
  await startRun('https://youtu.be/night-walk1')
  await choose('취소')
  await page.waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]')

  await startRun('https://youtu.be/night-walk1')
  await shows('레퍼런스 뜯고 원본')
  const { pid } = recordOf(await desktop('ping', '거기 있나요'))
  misbehave({})
  process.kill(Number(pid), 'SIGKILL')
  await shows('문제가 생겨서 멈췄어요')
})

test('a short becomes a script and a draft in CapCut, though the runner dies while looking for its original', async () => {
  misbehave({ 'search.query_url': { stall: true } })
  await startRun('https://youtu.be/night-walk1')
  await page.waitForSelector('::-p-aria([name="✦ 대본 생성"])')
  const { pid } = recordOf(await desktop('ping', '거기 있나요'))
  misbehave({})
  process.kill(Number(pid), 'SIGKILL')
  await shows('원본 찾음')
  await choose('✦ 대본 생성')
  await choose('전부 담기')
  await until(async () => expect(await finalScript()).toHaveLength(5))
  misbehave({ 'mode_c.remake_install': { stall: true } })
  await choose('대본 확정 →')
  await choose('멈추기')
  await shows('캡컷로 보낼 준비가 됐어요')
  misbehave({})
  await choose('캡컷로 내보내기 →')
  await shows('캡컷에 걸어뒀어요')

  const [name = ''] = readdirSync(drafts)
  const content = recordOf(JSON.parse(readFileSync(path.join(drafts, name, 'draft_content.json'), 'utf8')))
  const { audios, videos } = recordOf(content.materials)
  const played = [...listOf(audios), ...listOf(videos)].map(recordOf).filter(({ type }) => type !== 'photo')
  const files = played.map((material) => String(material.path))
  expect(files).toContain(film)
  for (const file of files) expect(secondsOf(file)).toBeGreaterThan(0.5)
})

test('tomorrow the script is where it was left, and a change can still be taken back', async () => {
  await choose('‹ 대본 확인으로')
  const [first = '', ...rest] = await finalScript()
  const line = await page.waitForSelector('textarea[aria-label$="최종 대본"]')
  await line?.click()
  await page.keyboard.press('End')
  await page.keyboard.type(' 그날 밤')
  await shows('✓ 저장됨')
  await application.quit()
  await application.dispose()
  await start()
  await choose('영화·드라마')
  await (await page.waitForSelector('::-p-text(night-walk1 영상)'))?.click()
  await choose('그래도 열기')
  await until(async () => expect(await finalScript()).toEqual([`${first} 그날 밤`, ...rest]))
  await choose('비우기')
  expect(await finalScript()).toEqual([])
  await choose('되돌리기')
  expect(await finalScript()).toEqual([`${first} 그날 밤`, ...rest])
})

const secondsOf = (file: string) =>
  Number(
    execFileSync('ffprobe', ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', file], {
      encoding: 'utf8',
    }),
  )
