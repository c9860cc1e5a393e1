/*
 * Works out where the texts, the logo and the stickers of a thumbnail lie, as boxes in canvas
 * pixels, and how texts break and how large they get. layoutTextBlocks asks a TextMeasure for the
 * lines and width of each text and turns them into a box; the measure goes through the canvas
 * context it was given and keeps its results until they are forgotten. A stored position is a
 * fraction of the canvas, and an element without one goes to its usual place.
 */
import { canvasFont } from './fonts.ts'
import {
  canvasHeight,
  canvasMargin,
  canvasWidth,
  clamp,
  type ElementBox,
  logoWidthRange,
  normalizeCrop,
  type Point,
  type SceneLogo,
  type SceneSticker,
  type Size,
  stickerElementId,
  stickerWidthRange,
  type ThumbImage,
  type ThumbScene,
  type ThumbTextBlock,
  textElementId,
} from './scene.ts'

/** How wide a text is at a size. */
export type Measure = (text: string, size: number) => number

export interface TextLayout {
  readonly lines: readonly string[]
  readonly fontSize: number
}

export const lineAdvance = 1.14
const blockWidth = canvasWidth - 2 * canvasMargin
const besideLogo = 32
const extraLineGap = 12

type TextRole = 'top' | 'bottom' | 'extra'

/**
 * The two ends of a range lie an even number apart, as fitText goes down in steps of 2 and would
 * otherwise end one below minSize.
 */
const fitRanges: Readonly<Record<TextRole, { readonly maxSize: number; readonly minSize: number }>> = {
  top: { maxSize: 96, minSize: 54 },
  bottom: { maxSize: 84, minSize: 48 },
  extra: { maxSize: 84, minSize: 48 },
}

/** Breaks where neither line is too wide and both are about as long. */
function balancedTwoLineSplit(text: string, measure: Measure, size: number, maxWidth: number): readonly string[] {
  const words = text.trim().split(/\s+/).filter(Boolean)
  if (words.length < 2) return [text.trim()]
  let best: { readonly lines: readonly string[]; readonly score: number } | null = null
  for (let first = 1; first < words.length; first += 1) {
    const lines = [words.slice(0, first).join(' '), words.slice(first).join(' ')]
    const [one = 0, other = 0] = lines.map((line) => measure(line, size))
    // A pixel beyond maxWidth weighs ten times a pixel of difference. With a maxWidth of 100,
    // halves of 60 and 110 score 100 + 50 = 150, halves of 95 and 75 only 20. The first of equal
    // scores wins.
    const score = (Math.max(0, one - maxWidth) + Math.max(0, other - maxWidth)) * 10 + Math.abs(one - other)
    if (!best || score < best.score) best = { lines, score }
  }
  return best?.lines ?? []
}

/** One line as long as some size lets it fit, then two. */
export function fitText(
  text: string,
  measure: Measure,
  limits: { readonly maxWidth: number; readonly maxSize: number; readonly minSize: number },
): TextLayout {
  const { maxWidth, maxSize, minSize } = limits
  const line = text.trim()
  if (!line) return { lines: [], fontSize: maxSize }
  let size = maxSize
  while (size > minSize && measure(line, size) > maxWidth) size -= 2
  if (measure(line, size) <= maxWidth) return { lines: [line], fontSize: size }
  // Two lines start over from the largest size, since each is shorter than the whole. minSize
  // isn't tried here: the return below takes it even when a line is still too wide.
  for (size = maxSize; size > minSize; size -= 2) {
    const lines = balancedTwoLineSplit(line, measure, size, maxWidth)
    if (lines.every((half) => measure(half, size) <= maxWidth)) return { lines, fontSize: size }
  }
  return { lines: balancedTwoLineSplit(line, measure, minSize, maxWidth), fontSize: minSize }
}

function fixedSizeText(text: string, measure: Measure, size: number, maxWidth: number): TextLayout {
  const line = text.trim()
  if (!line) return { lines: [], fontSize: size }
  // A chosen size is kept whatever the width: the text may break once, but its halves can still be
  // wider than maxWidth.
  const lines = measure(line, size) <= maxWidth ? [line] : balancedTwoLineSplit(line, measure, size, maxWidth)
  return { lines, fontSize: size }
}

const layoutsKept = 400

/** Lays texts out as the canvas measures them, and remembers it: a picture that moves changes no text. */
export class TextMeasure {
  readonly #context: Pick<CanvasRenderingContext2D, 'font' | 'measureText'>
  readonly #layouts = new Map<string, TextLayout & { readonly width: number }>()

  constructor(context: Pick<CanvasRenderingContext2D, 'font' | 'measureText'>) {
    this.#context = context
  }

  /** After a font has arrived: what was measured with another one is void. */
  forget(): void {
    this.#layouts.clear()
  }

  layoutBlock(block: ThumbTextBlock, role: TextRole, maxWidth: number): TextLayout & { readonly width: number } {
    const { text, font, size } = block
    // Whatever changes the outcome has to be in the key; the role is there because it picks the
    // fit range. Position and rotation are left out, so moving a text measures nothing.
    const key = JSON.stringify([role, font, size, maxWidth, text])
    const known = this.#layouts.get(key)
    if (known) return known
    const measure: Measure = (line, atSize) => {
      this.#context.font = canvasFont(atSize, font)
      return this.#context.measureText(line).width
    }
    const layout =
      size === null
        ? fitText(text, measure, { maxWidth, ...fitRanges[role] })
        : fixedSizeText(text, measure, size, maxWidth)
    const width = Math.max(1, ...layout.lines.map((line) => measure(line, layout.fontSize)))
    // At 400 entries the whole store is emptied, not just its oldest entry; later calls simply
    // measure again.
    if (this.#layouts.size >= layoutsKept) this.#layouts.clear()
    this.#layouts.set(key, { ...layout, width })
    return { ...layout, width }
  }
}

export interface PlacedText {
  readonly block: ThumbTextBlock
  readonly layout: TextLayout
  readonly box: ElementBox
}

/** The top line, the bottom line and the added ones. An empty text has no lines and is to be skipped. */
export function layoutTextBlocks(
  measure: TextMeasure,
  { top, bottom, extra }: Pick<ThumbScene, 'top' | 'bottom' | 'extra'>,
  logo: { readonly box: ElementBox; readonly isPlaced: boolean } | null,
): readonly PlacedText[] {
  const place = (
    block: ThumbTextBlock,
    role: TextRole,
    id: string,
    maxWidth: number,
    usualY: (height: number) => number,
  ): PlacedText => {
    const layout = measure.layoutBlock(block, role, maxWidth)
    // An empty text still takes the height of one line. Two lines at 84 give 2 * 84 * 1.14 =
    // 191.52.
    const h = Math.max(1, layout.lines.length) * layout.fontSize * lineAdvance
    const at: Point = block.pos
      ? { x: block.pos.x * canvasWidth, y: block.pos.y * canvasHeight }
      : { x: canvasMargin, y: usualY(h) }
    return {
      block,
      layout,
      box: { id, ...at, w: layout.width, h, rotate: block.rotate ?? 0, fontSize: layout.fontSize },
    }
  }
  const lowest = (height: number) => canvasHeight - canvasMargin - height
  // The top line makes room only while both it and the logo are in their usual places; a logo 200
  // wide then takes 232 off the line.
  const shared = logo && !logo.isPlaced && top.pos === null ? logo.box.w + besideLogo : 0
  // An extra line without a position starts from the vertical middle and goes down by its index
  // times its own height plus 12, held between the top margin and the lowest place.
  return [
    place(top, 'top', 'top', blockWidth - shared, () => canvasMargin),
    place(bottom, 'bottom', 'bottom', blockWidth, lowest),
    ...extra.map((line, index) =>
      place(line, 'extra', textElementId(line.id), blockWidth, (height) =>
        Math.min(lowest(height), Math.max(canvasMargin, (canvasHeight - height) / 2 + index * (height + extraLineGap))),
      ),
    ),
  ]
}

export function logoBox(logo: SceneLogo | null): ElementBox | null {
  if (!logo) return null
  const w = canvasWidth * clamp(logo.size, logoWidthRange.min, logoWidthRange.max)
  const h = w * ((logo.image.naturalHeight || 1) / (logo.image.naturalWidth || 1))
  const usual = { x: canvasWidth - canvasMargin - w, y: canvasMargin }
  return { id: 'logo', ...placeOr(logo.pos, usual), w, h, rotate: logo.rotate }
}

export function stickerBox(sticker: SceneSticker): ElementBox | null {
  if (!sticker.image) return null
  const { w, h } = stickerSize(sticker, sticker.image)
  const usual = { x: (canvasWidth - w) / 2, y: canvasHeight - h }
  return { id: stickerElementId(sticker.id), ...placeOr(sticker.pos, usual), w, h, rotate: sticker.rotate }
}

function stickerSize({ size, crop }: SceneSticker, image: ThumbImage): Size {
  const part = normalizeCrop(crop) ?? { w: 1, h: 1 }
  const w = canvasWidth * clamp(size, stickerWidthRange.min, stickerWidthRange.max)
  // The shape is that of the cropped part: half the width of a 1000 by 500 image is 500 by 500, so
  // h equals w. A natural width of 0 gives no finite number, and the box becomes square.
  const h = (w * (image.naturalHeight * part.h)) / (image.naturalWidth * part.w)
  return { w, h: Number.isFinite(h) ? h : w }
}

const placeOr = (pos: Point | null, usual: Point): Point =>
  pos ? { x: pos.x * canvasWidth, y: pos.y * canvasHeight } : usual

/** White around dark letters, black around the others. */
export function textOutlineColor(color: string): '#FFFFFF' | '#000000' {
  // Only six hex digits after a # are read; any other notation gets the black outline.
  const code = /^#([0-9a-f]{6})$/i.exec(color.trim())?.[1]
  if (!code) return '#000000'
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map((at) => {
    const channel = Number.parseInt(code.slice(at, at + 2), 16) / 255
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  })
  // This is the relative luminance, from 0 for black to 1 for white. Pure blue has 0.0722 and gets
  // a white outline, pure red 0.2126 and gets a black one.
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue < 0.18 ? '#FFFFFF' : '#000000'
}
