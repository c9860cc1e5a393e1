import { readFileSync } from 'node:fs'
import path from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { listOf, recordOf } from '../common/json-fields.ts'
import { until } from './application.ts'
import { openOffice } from './open-office.ts'

/** A short about a person as somebody makes it, from the link of another one to the draft in CapCut. */

let desk: Awaited<ReturnType<typeof openOffice>>
const own = { picked: '', dropped: '' }
beforeAll(async () => {
  desk = await openOffice()
  for (const name of ['picked', 'dropped'] as const) {
    own[name] = path.join(desk.home, `${name}.png`)
    await sharp({ create: { width: 300, height: 300, channels: 3, background: '#836' } }).toFile(own[name])
  }
})
afterAll(() => desk?.close())

async function confirmScript(): Promise<void> {
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  await desk.choose('대본 확정 →')
}

/** Copies a picture of that size, and pastes it where nothing is being typed. */
async function pastePicture(width: number, height: number): Promise<void> {
  await desk.page().evaluate(
    async (size) => {
      const canvas = Object.assign(document.createElement('canvas'), size)
      canvas.getContext('2d')?.fillRect(0, 0, size.width, size.height)
      const picture = new Promise<Blob>((resolve) => canvas.toBlob((blob) => blob && resolve(blob)))
      await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })])
    },
    { width, height },
  )
  await desk.page().keyboard.down('Control')
  await desk.page().keyboard.press('KeyV')
  await desk.page().keyboard.up('Control')
}

const boxOf = async (selector: string) => {
  const element = await desk.page().waitForSelector(selector)
  await element?.scrollIntoView()
  const box = await element?.boundingBox()
  if (!box) throw new Error(`no ${selector}`)
  return box
}

async function dropFile(selector: string, file: string): Promise<void> {
  const { x, y } = await boxOf(selector)
  const session = await desk.page().createCDPSession()
  const data = { items: [], files: [file], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: x + 20, y: y + 20, data })
  }
}

const photos = '[data-pick-zone="photos"]'
const countPhotos = async () => Number((await desk.text()).match(/인물 사진 (\d+)/)?.[1] ?? 0)

test('a short is researched and made while its creator is elsewhere, with pictures of their own', async () => {
  await desk.choose('인물이슈')
  await desk.typeInto('잘된 인물 이슈 쇼츠 링크', 'https://youtu.be/person-1?seconds=12')
  await desk.choose('제작 시작 →')
  await confirmScript()
  await desk.choose('예능')
  await desk.choose('인물이슈')
  await desk.shows('2단계 · 제작하러 편집실로 갈게요~')

  // Everything that was found is marked with a rectangle and left out.
  const { x, y } = await boxOf(`${photos} li`)
  const { mouse } = desk.page()
  await mouse.move(x - 4, y - 4)
  await mouse.down()
  await mouse.move(x + 600, y + 360, { steps: 4 })
  await mouse.up()
  await desk.shows('고른 사진')
  await desk.choose('빼기')
  await until(async () => expect(await countPhotos()).toBe(0))

  desk.pickInDialogs(own.picked)
  await desk.choose('폴더에 사진넣기')
  await until(async () => expect(await countPhotos()).toBe(1))
  await dropFile(photos, own.dropped)
  await until(async () => expect(await countPhotos()).toBe(2))
  await pastePicture(400, 400)
  await until(async () => expect(await countPhotos()).toBe(3))
  // The capture of a caption names the source of the picture before it.
  await pastePicture(300, 40)
  await desk.shows('연습뉴스 캡처')
  expect(await countPhotos()).toBe(3)

  await desk.choose('제작하기 →')
  await desk.choose('예능')
  await until(() => expect(desk.draftFolders()).toHaveLength(1))
  await desk.choose('인물이슈')
  await desk.shows('캡컷에 걸어뒀어요')
  const [draft = ''] = desk.draftFolders()
  const { materials } = recordOf(JSON.parse(readFileSync(path.join(draft, 'draft_content.json'), 'utf8')))
  const files = listOf(recordOf(materials).videos).map((video) => path.basename(String(recordOf(video).path)))
  expect(files).toEqual(expect.arrayContaining([own.picked, own.dropped].map((file) => path.basename(file))))
})

test('what was broken off is taken up again, and nothing is paid for without a question', async () => {
  const restart = async () => {
    await desk.restart()
    await desk.choose('인물이슈')
  }
  await desk.choose('← 대본 다시')
  const line = await desk.page().waitForSelector('textarea[aria-label$="최종 대본"]')
  await line?.type('새로 쓴 말 ')
  desk.misbehave({ 'issue.photos': { stall: true }, 'issue.export': { stall: true } })
  await desk.choose('대본 확정 →')
  await desk.shows('인물 사진 찾는 중이에요')
  await restart()
  await desk.shows('자료조사가 멈췄어요')
  desk.misbehave({ 'issue.export': { stall: true } })
  await desk.choose('다시 찾기 →')
  await desk.choose('제작하기 →')
  await desk.choose('제작하기')
  await desk.shows('캡컷으로 내보내는 중이에요')
  await restart()
  await desk.shows('제작이 끊겼어요')
  // Their own pictures have outlived it all.
  expect(await desk.text()).toContain('연습뉴스 캡처')
  desk.misbehave({})
  await desk.choose('제작하기 →')
  await desk.choose('제작하기')
  await desk.shows('캡컷에 걸어뒀어요')
  expect(desk.draftFolders()).toHaveLength(2)
})
