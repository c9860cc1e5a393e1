import { globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { recordOf } from '../common/json-fields.ts'
import { busyVideoId } from '../stand-ins/account-service/busy-ids.ts'
import { saveBusyMonitor } from '../stand-ins/account-service/busy-monitor.ts'
import { startApplication, until } from '../tests/application.ts'
import { pageWorkFor } from './page-work.ts'

/** All in milliseconds. */
export interface HubSpeed {
  /** From the click to the first videos. */
  readonly open: number
  /** What a key in the search keeps the page from drawing. */
  readonly key: number
  /** The longest time without a picture while scrolling. */
  readonly scroll: number
  /** From the click on an order to the videos in it. */
  readonly sort: number
  /** The page's work for news of one changed video. */
  readonly news: number
  /** The page's work while the day's figures of all videos are read. */
  readonly dailyRun: number
}

const email = 'haneul@tallowin.example'

/** How the hub answers somebody who has watched 300 channels until they brought in 10,000 videos. */
export async function measureHub(): Promise<HubSpeed> {
  const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-hub-'))
  saveBusyMonitor(path.join(home, 'accounts.json'), { email, channels: 300, videos: 10_000, now: Date.now() })
  const application = await startApplication({ home })
  const { page } = application
  const press = async (text: string) => (await page.waitForSelector(`::-p-text(${text})`))?.click()
  /** Runs in the page, where `painted` ends with the next picture and `median` is the middle of some times. */
  const inPage = async (script: string) =>
    Number(
      await page.evaluate(`(async () => {
        const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
        const rest = (ms) => new Promise((resolve) => setTimeout(resolve, ms))
        const median = (times) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]
        const button = (text) => [...document.querySelectorAll('main button')].find((one) => one.textContent === text)
        ${script}
      })()`),
    )
  await press('바이럴 쇼츠')
  await press('Kivra 작가')
  await page.waitForSelector('::-p-text(거리 인터뷰)')
  const open = await inPage(`
    const startedAt = performance.now()
    button('🛰 채널 분석').click()
    while (!document.querySelector('main article')) await new Promise(requestAnimationFrame)
    await painted()
    return performance.now() - startedAt`)
  await press('⚙ 필터')
  await page.waitForSelector('input[type="search"]')
  const key = await inPage(`
    const field = document.querySelector('main input[type="search"]')
    const setText = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set
    const times = []
    for (const text of ['시', '시장', '시장 ', '시장 할', '시장 할머', '시장 할머니', '시장 할', '시', '']) {
      const startedAt = performance.now()
      setText.call(field, text)
      field.dispatchEvent(new Event('input', { bubbles: true }))
      await painted()
      times.push(performance.now() - startedAt)
      await rest(150)
    }
    return median(times)`)
  const sort = await inPage(`
    const times = []
    const shown = () => [...document.querySelectorAll('main article')].map((card) => card.textContent).join()
    for (const order of ['최신순', '조회수순', '최신순', '조회수순', '최신순']) {
      const before = shown()
      const startedAt = performance.now()
      button(order).click()
      while (shown() === before) await new Promise(requestAnimationFrame)
      await painted()
      times.push(performance.now() - startedAt)
      await rest(900)
    }
    return median(times)`)
  const scroll = await inPage(`
    const pane = [...document.querySelectorAll('main div')].find((one) => one.scrollHeight > one.clientHeight + 2000)
    const times = []
    let last = performance.now()
    for (let step = 0; step < 120; step += 1) {
      pane.scrollTop += 60
      await new Promise(requestAnimationFrame)
      times.push(performance.now() - last)
      last = performance.now()
    }
    return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)]`)
  // As a desk does that has made a short out of the video.
  const markRemade = (index: number) => {
    const call = `desktop.monitorMarkRemade('https://youtu.be/${busyVideoId(index)}', '${email}')`
    return page.evaluate(`${call}.then(() => new Promise((resolve) => setTimeout(resolve, 300)))`)
  }
  await markRemade(0)
  const news = await pageWorkFor(page, 5, (done) => markRemade(done + 1))
  await page.evaluate(`desktop.setYoutubeDataApiKey('my-key')`)
  await application.dispose()
  const dailyRun = await measureDailyRun(home)
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  return { open, key, scroll, sort, news, dailyRun }
}

/** Half a minute after the start, the day's figures of all videos are read. */
async function measureDailyRun(home: string): Promise<number> {
  const application = await startApplication({ home })
  const { page, userData } = application
  await (await page.waitForSelector('::-p-text(바이럴 쇼츠)'))?.click()
  await (await page.waitForSelector('::-p-text(Kivra 작가)'))?.click()
  await page.waitForSelector('::-p-text(거리 인터뷰)')
  const work = await pageWorkFor(page, 1, () => until(() => checkRun(userData), 180_000))
  await application.dispose()
  return work
}

/** Fails until the figures of a whole run are on the disk. */
function checkRun(userData: string): void {
  const [file] = globSync('monitor-snapshots/*/video_snapshots.json', { cwd: userData })
  const { lastRun } = recordOf(JSON.parse(readFileSync(path.join(userData, file ?? ''), 'utf8')))
  if (!lastRun) throw new Error('the run goes on')
}
