/*
 * Checks the image preparation method with two drawn pictures: a ring on a white ground and a
 * square of two colours. The tests share one temporary folder and one picture file, which each
 * test writes anew before it calls the method, so they must run one after the other. The result is
 * read back from the saved file as raw pixels.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import sharp from 'sharp'
import { afterAll, expect, test, vi } from 'vitest'
import { recordOf } from '../../../common/json-fields.ts'
import { Work } from '../work.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'pictures-'))
vi.stubEnv('TALLOWIN_RUNNER_DATA', folder)
/**
 * Loaded only after the variable is stubbed; a static import would be hoisted above the stub and
 * run the module's own code first.
 */
const { pictureMethods } = await import('./pictures.ts')
afterAll(() => rmSync(folder, { recursive: true }))

const file = path.join(folder, 'logo.png')
const ring = () =>
  sharp(
    Buffer.from(
      `<svg width="80" height="60"><rect width="80" height="60" fill="#fff"/><circle cx="40" cy="30" r="20" fill="#fff" stroke="#d33" stroke-width="8"/></svg>`,
    ),
  )
    .png()
    .toFile(file)

async function prepare(op?: string) {
  const answer = await pictureMethods['style.prepare_image']?.({ path: file, op }, new Work('', null, () => {}))
  const { data, info } = await sharp(String(recordOf(answer).path))
    .raw()
    .toBuffer({ resolveWithObject: true })
  // Raw pixels lie row by row with four bytes each, and the fourth is the alpha value.
  return { ...info, alphaAt: (x: number, y: number) => data[(y * info.width + x) * 4 + 3] }
}

test('the ground around a logo goes, the same colour inside it stays', async () => {
  await ring()
  const { alphaAt } = await prepare('cutout')
  // Two corners of the ground, then the white centre closed in by the ring, then a point on the
  // stroke itself, 20 above the centre.
  expect([alphaAt(0, 0), alphaAt(79, 59), alphaAt(40, 30), alphaAt(40, 10)]).toEqual([0, 0, 255, 255])
  const circle = await prepare('circle')
  expect([circle.width, circle.height, circle.alphaAt(0, 0), circle.alphaAt(30, 30)]).toEqual([60, 60, 0, 255])
})

test('a picture without one ground is refused in words for the user', async () => {
  // The blue part covers columns 4 to 8, so both right corners differ from the top left one.
  await sharp({ create: { width: 9, height: 9, channels: 3, background: '#fff' } })
    .composite([{ input: { create: { width: 5, height: 9, channels: 3, background: '#06c' } }, left: 4, top: 0 }])
    .png()
    .toFile(file)
  await expect(prepare()).rejects.toThrow('배경이 한 가지 색이 아니라서')
})
