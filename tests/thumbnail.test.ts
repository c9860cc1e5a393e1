import { existsSync, readdirSync, readFileSync, renameSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { listOf, parseJson, recordOf } from '../common/json-fields.ts'
import { until } from './application.ts'
import { makeFinishedVideo, openThumbnailEditor } from './finished-video.ts'
import { openOffice } from './open-office.ts'

let office: Awaited<ReturnType<typeof openOffice>>
let dir = ''
beforeAll(async () => {
  office = await openOffice()
  dir = (await makeFinishedVideo(office.desktop)).dir
})
afterAll(() => office?.close())

/** Every hundredth pixel or so, as the canvas has it. */
const shownPixels = () =>
  office.page().evaluate(async () => {
    await document.fonts.ready
    await new Promise(requestAnimationFrame)
    const canvas = document.querySelector('canvas')
    const context = canvas?.getContext('2d')
    if (!canvas || !context) throw new Error('no canvas')
    const places = Array.from({ length: 12 * 7 }, (_, at) => [50 + (at % 12) * 107, 30 + Math.floor(at / 12) * 107])
    return places.map(([x = 0, y = 0]) => [...context.getImageData(x, y, 1, 1).data].join())
  })

/** Each place is a fraction of the canvas. Returns what the canvas shows right before the button is let go. */
async function dragOnCanvas(...places: readonly (readonly [x: number, y: number])[]): Promise<readonly string[]> {
  const { mouse } = office.page()
  const canvas = await office.page().waitForSelector('canvas')
  await canvas?.scrollIntoView()
  const box = await canvas?.boundingBox()
  if (!box) throw new Error('no canvas')
  let shown: readonly string[] = []
  for (const [step, [x, y]] of places.entries()) {
    await mouse.move(box.x + box.width * x, box.y + box.height * y)
    if (step === 0) await mouse.down()
    shown = await shownPixels()
  }
  await mouse.up()
  return shown
}

const brightness = (pixel: string) => pixel.split(',').reduce((sum, channel) => sum + Number(channel), 0)

const stateFile = () => path.join(dir, '.tlw', 'thumb.json')

let composed: readonly string[] = []

test('a thumbnail is composed with mouse and keyboard, and kept as it is made', async () => {
  const { page } = office
  await openThumbnailEditor(office.page(), dir)
  expect(existsSync(stateFile())).toBe(false)
  const untouched = await shownPixels()

  await (await page().waitForSelector('::-p-text(아무도 몰랐던)'))?.click()
  await (await page().waitForSelector('button[title^="이 장면을 사진으로 얹기"]'))?.click()
  await (await page().waitForSelector('button[title^="빨간 동그라미"]'))?.click()
  const held = await dragOnCanvas([0.5, 0.35], [0.6, 0.5], [0.65, 0.55], [0.7, 0.6])
  const released = await shownPixels()
  expect(held.map(brightness)).toEqual(released.map((pixel) => expect.closeTo(brightness(pixel), -1)))
  const field = await page().waitForSelector('#thumb-bottom')
  await field?.click({ count: 3 })
  await field?.type('첫날 새벽')
  await until(() => expect(readFileSync(stateFile(), 'utf8')).toContain('첫날 새벽'))
  await until(async () => expect(await shownPixels()).not.toEqual(untouched))
  composed = await shownPixels()
  const ring = recordOf(listOf(recordOf(parseJson(readFileSync(stateFile(), 'utf8'))).stickers).at(-1))
  expect(recordOf(ring.pos).x).toBeCloseTo(0.59, 1)
})

test('it is the same the next day, and becomes a file that looks just so on any screen', async () => {
  const { page, choose, restart } = office
  const saved = readFileSync(stateFile(), 'utf8')
  await restart()
  await openThumbnailEditor(office.page(), dir)
  await until(async () => expect(await shownPixels()).toEqual(composed))
  await page().setViewport({ width: 1200, height: 800, deviceScaleFactor: 2 })
  await choose('PNG로 저장 (1280×720)')
  await office.shows('✓ 저장했어요 — thumbnail.png')
  const png = readFileSync(path.join(dir, 'thumbnail.png'))
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([1280, 720])
  const canvasOnScreen = await shownPixels()
  await page().evaluate(
    async (address) => {
      const image = new Image()
      image.src = address
      await image.decode()
      const drawn = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 })
      drawn.getContext('2d')?.drawImage(image, 0, 0)
      document.body.prepend(drawn)
    },
    `data:image/png;base64,${png.toString('base64')}`,
  )
  expect(await shownPixels()).toEqual(canvasOnScreen)
  expect(canvasOnScreen).toEqual(composed)
  expect(readFileSync(stateFile(), 'utf8')).toBe(saved)
  expect(readdirSync(dir).filter((name) => name.startsWith('thumbnail'))).toEqual(['thumbnail.png'])
})

test('what the disk does not take is told on every desk, and lands as soon as there is room', async () => {
  const { choose, page } = office
  const away = `${dir} away`
  renameSync(dir, away)
  const field = await page().waitForSelector('#thumb-bottom')
  await field?.click({ count: 3 })
  await field?.type('아직 못 적었어요')
  await page().waitForSelector('aside[aria-label="저장 알림"] ::-p-text(썸네일)')
  await choose('영화·드라마')
  renameSync(away, dir)
  // Whoever leaves the editor has it sent again at once: the notice may be gone by now.
  await (await page().$('::-p-aria([name="지금 다시 저장"][role="button"])'))?.evaluate((button) =>
    (button as HTMLElement).click(),
  )
  await until(() => expect(readFileSync(stateFile(), 'utf8')).toContain('아직 못 적었어요'))
  await until(async () => expect(await page().$('aside[aria-label="저장 알림"]')).toBeNull())
})
