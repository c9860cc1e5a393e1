import { mkdtempSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { saveBusyMonitor } from '../stand-ins/account-service/busy-monitor.ts'
import { startApplication } from '../tests/application.ts'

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
  /** The page's work for news of the monitor in which nothing is new. */
  readonly news: number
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
  const devtools = await page.createCDPSession()
  await devtools.send('Performance.enable')
  const workedSeconds = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN
  }
  const hearNews = () =>
    inPage(`
      const arrived = new Promise((resolve) => { const leave = desktop.onMonitorUpdate(() => { leave(); resolve() }) })
      await desktop.monitorCheckNow(${JSON.stringify(email)})
      await arrived
      await rest(300)
      return 0`)
  await hearNews()
  const before = await workedSeconds()
  for (let round = 0; round < 5; round += 1) await hearNews()
  const news = ((await workedSeconds()) - before) * (1_000 / 5)
  await application.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  return { open, key, scroll, sort, news }
}
