import type { Page } from 'puppeteer-core'

export interface OfficeSpeed {
  /** From the click on a member to the picture of their desk, in milliseconds. */
  readonly openDesk: number
  /** What one piece of news of a running job costs the page. */
  readonly progressEvent: number
}

const pictures = 200

/**
 * How fast the office answers while its members have work on their desks. Leaves the page on one of them. The runner must
 * take its time over a reference.
 */
export async function measureOffice(page: Page): Promise<OfficeSpeed> {
  await page.evaluateOnNewDocument(`
    const Socket = WebSocket
    WebSocket = class extends Socket { constructor(...address) { super(...address); window.benchSocket = this } }`)
  await page.reload()
  await page.waitForSelector('nav button:has(img)')
  await page.evaluate(`(async () => {
    for (const member of ['zorrow', 'quenna']) {
      const { openToken: t } = await desktop.remakeNewProject({ member })
      const extract = { title: member, segments: [{ timecode: '00:01', text: '안녕', kind: 'subtitle' }], raw: '' }
      const state = { srcUrl: 'https://youtu.be/aaaaaaaaaaa', extract, match: { status: 'skipped' }, exports: [] }
      await desktop.projectsPatchState({ t, patch: { kind: 'remake', stage: 'compose', title: member, state } })
      await desktop.projectsClose({ t })
    }
  })()`)
  const press = async (text: string) => (await page.waitForSelector(`::-p-text(${text})`))?.click()
  await press('영화·드라마')
  await press('Zorrow PD')
  await (await page.waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]'))?.type('https://youtu.be/night-walk1')
  await press('디테일 제작 →')
  const devtools = await page.createCDPSession()
  await devtools.send('Performance.enable')
  /** Work of the page for each of many pictures, with a piece of news before each or without. */
  const workForPicture = async (send: string) => {
    const workedSeconds = async () => {
      const { metrics } = await devtools.send('Performance.getMetrics')
      return metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN
    }
    const before = await workedSeconds()
    await page.evaluate(`(async () => {
      for (let count = 1; count <= ${pictures}; count += 1) {
        const payload = { job_id: 'mode_c_extract', percent: count / 4, stage: 'extract', detail: count + '번째 줄' }
        const data = JSON.stringify({ kind: 'event', event: 'onProgress', payload })
        ${send}
        await new Promise(requestAnimationFrame)
      }
    })()`)
    return ((await workedSeconds()) - before) * (1000 / pictures)
  }
  const idle = await workForPicture('')
  const busy = await workForPicture(`benchSocket.dispatchEvent(new MessageEvent('message', { data }))`)
  // News that no desk shows costs nothing, and says nothing.
  await page.waitForSelector(`::-p-text(${pictures}번째 줄)`)
  await press('취소')

  await press('zorrow')
  await press('그래도 열기')
  await page.waitForSelector('nav [aria-current="page"]:has(img[src])')

  const openDesk = await page.evaluate(`(async () => {
    const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const times = []
    for (let round = 0; round < 5; round += 1) {
      for (const member of document.querySelectorAll('nav button:not([aria-expanded]):has(img)')) {
        await new Promise((resolve) => setTimeout(resolve, 150))
        const startedAt = performance.now()
        member.click()
        await painted()
        times.push(performance.now() - startedAt)
      }
    }
    return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]
  })()`)
  await press('Zorrow PD')
  return { openDesk: Number(openDesk), progressEvent: busy - idle }
}
