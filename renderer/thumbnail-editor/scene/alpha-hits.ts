import { boxCentre, rotatePoint } from './geometry.ts'
import { clamp, type ElementBox, type Point, type SceneSticker } from './scene.ts'
import { softPictureOf } from './soft-pictures.ts'

/** A click goes through the transparent parts of a picture. */

interface AlphaMask {
  readonly w: number
  readonly h: number
  readonly alpha: Uint8Array
}

const longestSide = 256
const opaqueFrom = 24
const masks = new WeakMap<HTMLCanvasElement, AlphaMask>()

/** Null while its pixels can't be read. */
function alphaMask(canvas: HTMLCanvasElement): AlphaMask | null {
  const known = masks.get(canvas)
  if (known) return known
  const scale = Math.min(1, longestSide / Math.max(1, canvas.width, canvas.height))
  const w = Math.max(1, Math.round(canvas.width * scale))
  const h = Math.max(1, Math.round(canvas.height * scale))
  const small = document.createElement('canvas')
  small.width = w
  small.height = h
  try {
    const context = small.getContext('2d', { willReadFrequently: true })
    if (!context) return null
    context.drawImage(canvas, 0, 0, w, h)
    const { data } = context.getImageData(0, 0, w, h)
    const mask = { w, h, alpha: Uint8Array.from({ length: w * h }, (_, pixel) => data[pixel * 4 + 3] ?? 0) }
    masks.set(canvas, mask)
    return mask
  } catch {
    return null
  }
}

/** Is there something to be seen within the radius, counted in the mask's own pixels? */
export function alphaNear({ w, h, alpha }: AlphaMask, at: Point, radius: number, threshold = opaqueFrom): boolean {
  const [x, y] = [clamp(Math.floor(at.x * w), 0, w - 1), clamp(Math.floor(at.y * h), 0, h - 1)]
  const reach = Math.max(0, Math.round(radius))
  for (let row = Math.max(0, y - reach); row <= Math.min(h - 1, y + reach); row += 1) {
    for (let column = Math.max(0, x - reach); column <= Math.min(w - 1, x + reach); column += 1) {
      if ((alpha[row * w + column] ?? 0) >= threshold) return true
    }
  }
  return false
}

/** A picture that was never drawn in its present look counts as hit everywhere. */
export function pictureHitByAlpha(sticker: SceneSticker, box: ElementBox, point: Point, tolerance: number): boolean {
  const canvas = softPictureOf(sticker)
  const mask = canvas && alphaMask(canvas)
  if (!mask) return true
  const { x, y } = rotatePoint(point, boxCentre(box), -box.rotate)
  const at = { x: (x - box.x) / Math.max(1, box.w), y: (y - box.y) / Math.max(1, box.h) }
  return alphaNear(mask, at, (tolerance * mask.w) / Math.max(1, box.w))
}
