/*
 * Measures four gestures on a deliberately crowded thumbnail: hovering, dragging, cropping and
 * turning. It makes a finished video, saves a state built from its frames, opens the editor and
 * moves a real pointer over the canvas. Places are fractions of the canvas until goTo turns them
 * into pixels. The gestures share one picture, so each has to leave it where the next one expects
 * it.
 */
import path from 'node:path'
import { listOf, recordOf } from '../common/json-fields.ts'
import { makeFinishedVideo, openThumbnailEditor } from '../tests/finished-video.ts'
import { openOffice } from '../tests/open-office.ts'
import { pageWorkFor } from './page-work.ts'

/** What the page works for one move of the pointer, in milliseconds. A picture of the screen lasts 16.7. */
export interface ThumbnailSpeed {
  readonly hover: number
  readonly drag: number
  readonly crop: number
  readonly turn: number
}

type Place = readonly [x: number, y: number]

const moves = 90
const noFeather = { top: 0, right: 0, bottom: 0, left: 0 }
const soft = { top: 0.3, right: 0.3, bottom: 0.3, left: 0.3 }
/** Of the picture in front, as fractions of the canvas. */
const front = { x: 0.4, y: 0.4, width: 0.25 }

/** Thirty-six pictures, a ring, and three lines of text; every third picture has soft edges. */
function crowdedThumbnail(scenes: readonly string[]) {
  const plain = { asset: null, cut: false, feather: noFeather, shape: 'rect', rotate: 0, crop: null, shade: false }
  // Multiplying by 7 and 11 scatters the pictures without chance, so runs stay comparable: number
  // 7 lies at 19/40 and 17/40. The left edge is at most 29/40 = 0.725, which with a width of 0.25
  // ends at 0.975, inside the canvas. Places repeat after 30, so 31 to 35 lie over 1 to 5.
  const pictures = Array.from({ length: 36 }, (_, index) => ({
    ...plain,
    id: index === 0 ? 'base' : `p${index}`,
    src: scenes[index % scenes.length],
    pos: index === 0 ? null : { x: ((index * 7) % 30) / 40, y: ((index * 11) % 30) / 40 },
    width: index === 0 ? 1 : front.width,
    feather: index % 3 === 0 ? soft : noFeather,
    rotate: index % 5 === 0 ? 12 : 0,
    shade: index === 0,
  }))
  const ring = { ...plain, id: 'ring1', src: null, pos: { x: 0.1, y: 0.6 }, width: 0.2 }
  const top = { text: '마흔 겹의 썸네일', font: null, color: null, size: null, pos: null, rotate: null }
  return {
    base: { frame: null, asset: null, timeSec: null },
    top: { ...top, cand: 0 },
    bottom: { ...top, text: '그래도 부드럽게' },
    extras: [{ ...top, id: 't1', text: '한 줄 더', pos: { x: 0.6, y: 0.1 } }],
    logo: { on: true, w: null, pos: null, rot: 0 },
    stickers: [
      ...pictures,
      { ...ring, ring: { color: '#FF2D2D', stroke: 'normal' } },
      { ...plain, id: 'front', src: scenes[0], pos: { x: front.x, y: front.y }, width: front.width },
    ],
    order: [],
    hidden: [],
    locked: [],
    userFrames: [],
  }
}

/** How smoothly a thumbnail of some forty layers follows the pointer. */
export async function measureThumbnail(): Promise<ThumbnailSpeed> {
  const office = await openOffice()
  const page = office.page()
  const { dir, openToken: t } = await makeFinishedVideo(office.desktop)
  const { frames } = recordOf(await office.desktop('longformThumbFrames', { dir }))
  // Just the file name of each frame is kept, below thumbframes/.
  const scenes = listOf(frames).map((frame) => `thumbframes/${path.basename(String(recordOf(frame).path))}`)
  const saved = recordOf(await office.desktop('projectsThumbStateSave', { t, state: crowdedThumbnail(scenes) }))
  if (saved.ok !== true) throw new Error(`the thumbnail was refused: ${saved.reason}`)
  await openThumbnailEditor(page, dir)

  const canvas = await page.waitForSelector('canvas')
  await canvas?.scrollIntoView()
  // Taken after the scrolling, for the mouse works in coordinates of the visible page and an
  // earlier box would point elsewhere.
  const box = await canvas?.boundingBox()
  if (!box) throw new Error('no canvas')
  const goTo = ([x, y]: Place) => page.mouse.move(box.x + box.width * x, box.y + box.height * y)
  // Moves in equal parts and ends exactly on the target: the first step goes 1/90 of the way, the
  // 45th half, the 90th all of it.
  const sweep = (from: Place, to: Place) =>
    pageWorkFor(page, moves, (done) => {
      const part = (done + 1) / moves
      return goTo([from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part])
    })
  // The press and the release stay outside the measured work.
  const drag = async (from: Place, to: Place) => {
    await goTo(from)
    await page.mouse.down()
    const work = await sweep(from, to)
    await page.mouse.up()
    return work
  }
  // The width serves for the height too, as a picture with the canvas's proportions takes the same
  // fraction of both. That puts the middle at 0.525 and the corner at 0.65.
  const middle: Place = [front.x + front.width / 2, front.y + front.width / 2]
  const corner: Place = [front.x + front.width, front.y + front.width]
  const speed = {
    hover: await sweep([0.1, 0.2], [0.9, 0.8]),
    drag: await drag(middle, [middle[0] + 0.1, middle[1] + 0.1]),
  }
  // Takes back the drag, because middle, corner and handle are all worked out from where the
  // picture stood before it.
  await page.keyboard.down('Control')
  await page.keyboard.press('KeyZ')
  await page.keyboard.up('Control')
  await goTo(middle)
  await page.mouse.click(box.x + box.width * middle[0], box.y + box.height * middle[1], { count: 2 })
  const crop = await drag(corner, middle)
  await page.keyboard.press('Escape')
  // The handle sits 26 pixels above the picture's top edge, whatever the canvas's size: on one 520
  // high that is 0.05, so y is 0.35. From above the middle to its right makes a quarter turn.
  const handle: Place = [middle[0], front.y - 26 / box.height]
  const turn = await drag(handle, [middle[0] + 0.2, middle[1]])
  await office.close()
  return { ...speed, crop, turn }
}
