/*
 * Checks text layout, cropping, hit testing, clamping and ring sizes with plain numbers, without a
 * real canvas. Text widths follow a made-up rule, half the font size for each letter, so the
 * expected sizes can be worked out by hand.
 */
import { describe, expect, it } from 'vitest'
import { alphaNear } from './alpha-hits.ts'
import { clampOnCanvas, normalizeAngle, topmostAt } from './geometry.ts'
import { ringGeometry } from './rings.ts'
import { type ElementBox, normalizeCrop, type SceneLogo, type ThumbTextBlock } from './scene.ts'
import { fitText, layoutTextBlocks, logoBox, TextMeasure, textOutlineColor } from './text-layout.ts'

/** Every letter is half as wide as it is high. */
const context = {
  font: '',
  // Reads the size back out of the font string, so the font must be set before measuring: two
  // letters at `96px` are 96 wide.
  measureText: (text: string) =>
    ({ width: [...text].length * Number(/(\d+(\.\d+)?)px/.exec(context.font)?.[1]) * 0.5 }) as TextMetrics,
}
const half = (text: string, size: number) => [...text].length * size * 0.5
const line = (text: string, changes: Partial<ThumbTextBlock> = {}): ThumbTextBlock => ({
  text,
  font: 'blackhan',
  color: '#FFFFFF',
  size: null,
  pos: null,
  rotate: null,
  ...changes,
})

describe('a text', () => {
  // At 90 px, 22 letters are 990 wide; at 91 they would be 1001, over the limit. Sixty letters
  // without a space are 1620 wide even at 54, yet stay on one line.
  const limits = { maxWidth: 1_000, maxSize: 96, minSize: 54 }
  it.each([
    ['짧은 말', 96, ['짧은 말']],
    // Twenty-two letters fit on one line at 90 px.
    ['가나다라마바사아자차 카타파하가나다라마바사', 90, 1],
    ['가나다라마바사아자차 카타파하가나다라마바사 아자차카타파하가나다라마 바사아자차카타', 0, 2],
    ['가'.repeat(60), 54, 1],
    ['  ', 96, []],
  ])('%s takes the size at which it fits', (text, size, lines) => {
    const layout = fitText(text, half, limits)
    // A size of 0 in the table leaves the size unchecked; a number for the lines checks only their
    // count.
    if (size > 0) expect(layout.fontSize).toBe(size)
    if (Array.isArray(lines)) expect(layout.lines).toEqual(lines)
    else expect(layout.lines).toHaveLength(lines)
  })

  it('leaves room for a logo that stands in its usual place', () => {
    const measure = new TextMeasure(context)
    const image = { naturalWidth: 100, naturalHeight: 100 } as SceneLogo['image']
    const box = logoBox({ image, size: 0.14, pos: null, rotate: 0 })
    if (!box) throw new Error('no logo')
    const sizeWith = (isPlaced: boolean, pos: ThumbTextBlock['pos'] = null) => {
      const scene = { top: line('가'.repeat(23), { pos }), bottom: line(''), extra: [] }
      return layoutTextBlocks(measure, scene, { box, isPlaced })[0]?.layout.fontSize
    }
    // Twenty-three letters are 1104 wide at 96 px and 920 at 80. The text shrinks only when
    // neither the logo nor the text has a place of its own.
    expect([sizeWith(false), sizeWith(true), sizeWith(false, { x: 0, y: 0 })]).toEqual([80, 96, 96])
  })

  it('stacks added lines from the middle, inside the margins', () => {
    const extra = ['a', 'b', 'c', 'd', 'e', 'f'].map((id) => ({ ...line('글'), id }))
    const placed = layoutTextBlocks(new TextMeasure(context), { top: line(''), bottom: line(''), extra }, null)
    // The first two results are the empty `top` and `bottom`. In steps of 108 the sixth line would
    // start at 852, below the canvas, so it is held at 560.
    const [first, second, ...rest] = placed.slice(2).map(({ box }) => Math.round(box.y))
    expect([first, second, rest.at(-1)]).toEqual([312, 420, 560])
  })

  it.each([
    ['#FFE14A', '#000000'],
    ['#101014', '#FFFFFF'],
    ['yellow', '#000000'],
  ])('of %s is outlined in %s', (color, outline) => expect(textOutlineColor(color)).toBe(outline))
})

it.each([
  [{ x: 0, y: 0, w: 1, h: 1 }, null],
  [{ x: 0.5, y: 0, w: 0, h: 1 }, null],
  [
    { x: 0.5, y: Number.NaN, w: 2, h: 0.5 },
    { x: 0.5, y: 0, w: 0.5, h: 0.5 },
  ],
])('a crop of %j keeps %j', (crop, kept) => expect(normalizeCrop(crop)).toEqual(kept))

const box = (id: string, x: number, rotate = 0): ElementBox => ({ id, x, y: 100, w: 200, h: 20, rotate })

it('finds the front-most element that may be hit, within its turned box', () => {
  // Turned about (100, 110), the second box covers x 90 to 110 and y 10 to 210, so it alone
  // reaches (100, 190).
  const boxes = [box('back', 0), box('turned', 0, 90), box('front', 10)]
  const at = (x: number, y: number, accept?: (found: ElementBox) => boolean) =>
    topmostAt(boxes, { x, y }, accept)?.id ?? null
  expect([at(100, 110), at(100, 190), at(5, 130), at(100, 110, ({ id }) => id !== 'front')]).toEqual([
    'front',
    'turned',
    null,
    'turned',
  ])
})

it('keeps texts whole and pictures within reach', () => {
  const wide = { x: 1_270, y: -50, w: 200, h: 100, rotate: 0 }
  // Inside, x ends at 1280 - 200; with bleed, 48 pixels must stay visible, so x may go up to 1232.
  // A box wider than the canvas is centred.
  expect(clampOnCanvas(wide, 'inside')).toEqual({ x: 1_080, y: 0 })
  expect(clampOnCanvas(wide, 'bleed')).toEqual({ x: 1_232, y: -50 })
  expect(clampOnCanvas({ ...wide, w: 2_000 }, 'inside').x).toBe(-360)
  expect([181, -180, 540].map(normalizeAngle)).toEqual([-179, 180, 180])
})

it('finds a picture near the pointer, not beyond', () => {
  // The pointer falls on column 0 and the only opaque pixel is in column 3, so a radius of 3 is
  // the first to reach it.
  const mask = { w: 4, h: 1, alpha: Uint8Array.from([0, 0, 0, 255]) }
  expect([0, 1, 2, 3].map((radius) => alphaNear(mask, { x: 0.1, y: 0 }, radius))).toEqual([false, false, false, true])
})

it('draws rings that stay inside their picture', () => {
  const { stroke, halo, centre, radius } = ringGeometry({ color: '#FF2D2D', stroke: 'thick' }, 1024)
  expect([stroke, halo]).toEqual([118, 4.096])
  // The outer edge of the halo lies at 512 + 427.904 + 59 + 4.096 = 1003.
  expect(centre + radius + stroke / 2 + halo).toBeLessThanOrEqual(1024 - 20)
})
