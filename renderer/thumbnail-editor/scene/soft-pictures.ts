/*
 * Draws a sticker's picture cropped and faded at its edges, and keeps the finished canvas so that
 * later frames only copy it. drawSticker looks for a kept canvas of the same size and look, then,
 * while interactive, for one of the same look, and otherwise has soften make a new one. Each image
 * holds one entry, so a new size or look replaces the one before.
 */
import {
  type ElementBox,
  featherInsets,
  largestFeather,
  normalizeCrop,
  type SceneSticker,
  type ThumbImage,
} from './scene.ts'

/** How much of a soft edge shows, from its outer end to its inner one. */
const featherCurve = [
  [0, 0],
  [0.2, 0.104],
  [0.4, 0.352],
  [0.6, 0.648],
  [0.8, 0.896],
  [1, 1],
] as const

interface SoftPicture {
  readonly look: string
  readonly sizeAndLook: string
  readonly canvas: HTMLCanvasElement
}

type Drawing = Pick<SceneSticker, 'image' | 'crop' | 'feather' | 'shape'>

/** Pictures as they are cut and softened, one for each image, made anew only when size or look change. */
const softPictures = new WeakMap<object, SoftPicture>()

/**
 * The crop is normalized first, so crops that come out alike share one look. The size isn't part
 * of it, which lets drawSticker recognize a picture that has merely changed its size.
 */
export function lookOf({ feather, shape, crop }: Drawing): string {
  const { top, right, bottom, left } = feather
  const part = normalizeCrop(crop)
  return [top, right, bottom, left, shape, part ? [part.x, part.y, part.w, part.h].join(' ') : 'whole'].join('|')
}

/** The picture as it was last drawn in this look; null when it never was. */
export function softPictureOf(sticker: Drawing): HTMLCanvasElement | null {
  const known = sticker.image && softPictures.get(sticker.image)
  return known && known.look === lookOf(sticker) ? known.canvas : null
}

/** The caller has turned the context already. */
export function drawSticker(
  context: CanvasRenderingContext2D,
  sticker: Drawing,
  box: ElementBox,
  interactive: boolean,
): void {
  const { image } = sticker
  if (!image) return
  // A canvas without width or height can't be drawn from, hence at least 1. A box of 300.4 by
  // 169.7 gives 300x170.
  const width = Math.max(1, Math.round(box.w))
  const height = Math.max(1, Math.round(box.h))
  const look = lookOf(sticker)
  const sizeAndLook = `${width}x${height}|${look}`
  const known = softPictures.get(image)
  if (known?.sizeAndLook === sizeAndLook) {
    context.drawImage(known.canvas, box.x, box.y)
    return
  }
  // A picture that is being resized is only scaled; its exact size follows when the handle is let go.
  if (interactive && known?.look === look) {
    context.drawImage(known.canvas, box.x, box.y, box.w, box.h)
    return
  }
  const canvas = soften(image, sticker, width, height)
  // Without a context nothing is kept, so the next call tries again.
  if (!canvas) return
  softPictures.set(image, { look, sizeAndLook, canvas })
  context.drawImage(canvas, box.x, box.y)
}

function soften(image: ThumbImage, sticker: Drawing, width: number, height: number): HTMLCanvasElement | null {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) return null
  const part = normalizeCrop(sticker.crop)
  const { naturalWidth: across, naturalHeight: down } = image
  if (part && across && down) {
    context.drawImage(image, part.x * across, part.y * down, part.w * across, part.h * down, 0, 0, width, height)
  } else {
    context.drawImage(image, 0, 0, width, height)
  }
  // From here on a fill only scales the alpha of what is there, so the picture has to be drawn
  // before its masks.
  context.globalCompositeOperation = 'destination-in'
  if (sticker.shape === 'circle') keepEllipse(context, largestFeather(sticker.feather), width, height)
  else softenSides(context, sticker, width, height)
  return canvas
}

function keepEllipse(context: CanvasRenderingContext2D, feather: number, width: number, height: number): void {
  // Measured in half widths and half heights: a feather of 0.4 starts to fade at 0.8, and with 0
  // the whole curve falls on 1, a hard edge.
  const inner = 1 - feather / 2
  context.translate(width / 2, height / 2)
  context.scale(width / 2, height / 2)
  const mask = context.createRadialGradient(0, 0, 0, 0, 0, 1)
  mask.addColorStop(0, 'rgba(0,0,0,1)')
  for (const [at, alpha] of featherCurve) {
    mask.addColorStop(Math.min(1, inner + (1 - inner) * at), `rgba(0,0,0,${1 - alpha})`)
  }
  context.fillStyle = mask
  context.fillRect(-1, -1, 2, 2)
}

function softenSides(context: CanvasRenderingContext2D, { feather }: Drawing, width: number, height: number): void {
  const { left, right, top, bottom } = featherInsets(feather, { w: width, h: height })
  const bands = [
    [left, 0, 0, left, 0],
    [right, width, 0, width - right, 0],
    [top, 0, 0, 0, top],
    [bottom, 0, height, 0, height - bottom],
  ] as const
  for (const [band, fromX, fromY, toX, toY] of bands) {
    // A gradient of no length paints nothing, and under destination-in that would wipe the whole
    // picture.
    if (band <= 0) continue
    const mask = context.createLinearGradient(fromX, fromY, toX, toY)
    for (const [at, alpha] of featherCurve) mask.addColorStop(at, `rgba(0,0,0,${alpha})`)
    context.fillStyle = mask
    // Beyond its band a gradient stays opaque, so filling the whole canvas leaves the rest as it
    // was. Where two bands cross, their alphas multiply: 0.352 of both leaves about 0.124.
    context.fillRect(0, 0, width, height)
  }
}
