import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Desktop } from '../bridge/desktop.ts'
import { recordOf } from '../common/json-fields.ts'
import { styleRenderParams } from '../renderer/style-editor/render-params.ts'
import { defaultStyleProfile, readStyleProfile, styleProfileKey } from '../renderer/style-editor/style-profile.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

let application: RunningApplication
let page: Page
beforeAll(async () => {
  application = await startApplication()
  page = application.page
})
afterAll(() => application?.dispose())

const find = async (selector: string) => {
  const element = await page.waitForSelector(selector)
  if (!element) throw new Error(`no ${selector}`)
  return element
}

async function choose(name: string): Promise<void> {
  await (await find(`::-p-aria([name="${name}"][role="button"])`)).focus()
  await page.keyboard.press('Enter')
}

async function openEditor(layer: string): Promise<void> {
  await page.reload()
  await choose('영화·드라마')
  await choose('바꾸기')
  await (await find(`[aria-label="스타일 층"] ::-p-text(${layer})`)).click()
}

/** What an export of the desk would ask for now. */
async function sent() {
  const stored = await page.evaluate(async (key) => {
    const { desktop } = window as unknown as { readonly desktop: Desktop }
    // What waits for its second goes out now.
    window.dispatchEvent(new Event('pagehide'))
    return String((await desktop.pageMemoryRead()).texts[key] ?? '{}')
  }, styleProfileKey('zorrow'))
  return styleRenderParams(readStyleProfile(recordOf(JSON.parse(stored)), defaultStyleProfile))
}

/** Centre and height of a part as it is drawn, in per cent of the frame from its upper left corner. */
const drawn = (name: string) =>
  page.evaluate((label) => {
    const part = document.querySelector(`[aria-label^="${label}"]`)
    const frame = part?.parentElement?.getBoundingClientRect()
    const box = part?.getBoundingClientRect()
    if (!frame || !box) throw new Error(`no ${label}`)
    return {
      x: ((box.x + box.width / 2 - frame.x) / frame.width) * 100,
      y: ((box.y + box.height / 2 - frame.y) / frame.height) * 100,
      height: (box.height / frame.height) * 100,
    }
  }, name)

test('a style made by mouse and keyboard is drawn where an export will put it, and still there tomorrow', async () => {
  await openEditor('로고 및 이미지')
  await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 200, height: 100 })
    canvas.getContext('2d')?.fillRect(0, 0, 200, 100)
    const logo = new Promise<Blob>((resolve) => canvas.toBlob((picture) => picture && resolve(picture)))
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': logo })])
  })
  await page.keyboard.down('Control')
  await page.keyboard.press('KeyV')
  await page.keyboard.up('Control')
  await find('[aria-label^="로고"] img')

  const logo = await find('[aria-label^="로고"]')
  const box = await logo.boundingBox()
  if (!box) throw new Error('the logo is not drawn')
  await page.mouse.move(box.x + 9, box.y + 9)
  await page.mouse.down()
  await page.mouse.move(box.x + 60, box.y - 100, { steps: 5 })
  await page.mouse.up()
  await (await find('[aria-label^="상단문구"]')).focus()
  await page.keyboard.down('Shift')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.up('Shift')

  const { final_cut_title: title, ...params } = await sent()
  expect(title).toMatchObject({ x_pct: 45, pos_pct: 14 })
  expect(params.final_cut_logo).toContain(application.userData)
  const [logoDrawn, titleDrawn] = [await drawn('로고'), await drawn('상단문구')]
  expect(logoDrawn.x).toBeCloseTo(params.final_cut_logo_x ?? 0, 0)
  expect(100 - logoDrawn.y).toBeCloseTo(params.final_cut_logo_pos ?? 0, 0)
  expect(logoDrawn.height).toBeCloseTo(params.final_cut_logo_scale ?? 0, 0)
  expect([titleDrawn.x, titleDrawn.y]).toEqual([expect.closeTo(title.x_pct, 0), expect.closeTo(title.pos_pct, 0)])

  await openEditor('로고 및 이미지')
  await until(async () => expect(await drawn('로고')).toEqual(logoDrawn))
})

test('the smallest window has room for the preview and every slider, also at 150 %', async () => {
  await page.setViewport({ width: 640, height: 427, deviceScaleFactor: 1.5 })
  await openEditor('레터박스')
  await find('[aria-label="위"]')
  const cramped = await page.evaluate(() => {
    const dialog = document.querySelector('[role="dialog"]')?.getBoundingClientRect()
    const frame = document.querySelector('[aria-label^="상단문구"]')?.parentElement?.getBoundingClientRect()
    if (!dialog || !frame) throw new Error('no preview')
    const sliders = [...document.querySelectorAll<HTMLElement>('[role="dialog"] input[type="range"]')]
    return [
      ...(frame.top < dialog.top + 52 || frame.bottom > dialog.bottom ? ['preview'] : []),
      ...sliders.filter((slider) => slider.clientWidth < 100).map((slider) => slider.ariaLabel),
    ]
  })
  expect(cramped).toEqual([])
})
