/*
 * Turns a scene into a list of elements, back to front, and paints them on a canvas. `drawOrder`
 * measures and filters the pictures, texts and logo, and gives each a closure that draws it in
 * canvas pixels. `renderThumb` builds that list and hands it to `drawElements`, while
 * `elementBoxes` takes only the boxes, so what is hit and what is painted share one order.
 */
import { canvasFont } from './fonts.ts'
import { boxCentre, boxCorners } from './geometry.ts'
import { canvasHeight, canvasWidth, type ElementBox, type ThumbScene, type ThumbTextBlock } from './scene.ts'
import { drawSticker, lookOf } from './soft-pictures.ts'
import {
  layoutTextBlocks,
  lineAdvance,
  logoBox,
  stickerBox,
  type TextLayout,
  type TextMeasure,
  textOutlineColor,
} from './text-layout.ts'

export interface DrawnElement {
  readonly box: ElementBox
  /** Everything that its drawing depends on: where all of it is the same, so is the drawing. */
  readonly look: readonly unknown[]
  /** It darkens what lies below it. */
  readonly hasShade?: boolean
  readonly draw: (context: CanvasRenderingContext2D) => void
}

/** Everything that shows, back to front. */
export function drawOrder(measure: TextMeasure, scene: ThumbScene): readonly DrawnElement[] {
  const { stickers, logo, order, hidden, interactive } = scene
  const shows = (id: string) => !hidden.includes(id)
  const pictures = stickers.flatMap((sticker): readonly DrawnElement[] => {
    const box = stickerBox(sticker)
    if (!box || !shows(box.id)) return []
    return [
      {
        box,
        look: [...placeOf(box), sticker.image, lookOf(sticker), sticker.shade],
        hasShade: sticker.shade,
        // The shade comes after `withRotation` has put the context back, since `drawTextShade`
        // clips to corners that are already turned. Inside the callback they would be turned
        // twice.
        draw: (context) => {
          withRotation(context, box, () => drawSticker(context, sticker, box, interactive))
          if (sticker.shade) drawTextShade(context, box)
        },
      },
    ]
  })
  const placedLogo = logoBox(logo)
  // A logo without a saved place counts as not placed, which lets the text layout leave room for
  // it.
  const besideLogo = placedLogo && { box: placedLogo, isPlaced: logo?.pos !== null }
  const texts = layoutTextBlocks(measure, scene, besideLogo)
    .filter(({ layout, box }) => layout.lines.length > 0 && shows(box.id))
    .map(
      ({ block, layout, box }): DrawnElement => ({
        box,
        look: [...placeOf(box), ...layout.lines, layout.fontSize, block.font, block.color],
        draw: (context) => {
          // Keeps the shadow and the font settings from reaching the elements drawn next.
          context.save()
          context.shadowColor = 'rgba(0,0,0,0.5)'
          context.shadowBlur = 16
          context.shadowOffsetY = 5
          drawTextBlock(context, block, layout, box)
          context.restore()
        },
      }),
    )
  const logos: readonly DrawnElement[] =
    logo && placedLogo && shows('logo')
      ? [
          {
            box: placedLogo,
            look: [...placeOf(placedLogo), logo.image],
            draw: (context) => {
              const { x, y, w, h } = placedLogo
              withRotation(context, placedLogo, () => context.drawImage(logo.image, x, y, w, h))
            },
          },
        ]
      : []
  const natural = [...pictures, ...texts, ...logos]
  if (order.length === 0) return natural
  // Elements named in `order` come first, by their place in it; the others follow in natural
  // order, in front. With `order` as logo, top and natural as sticker, top, logo, the keys are 2,
  // 1 and 0, which gives logo, top, sticker.
  const places = new Map(order.map((id, place) => [id, place]))
  const keyed = natural.map((element, index) => ({
    element,
    key: places.get(element.box.id) ?? order.length + index,
  }))
  return keyed.sort((one, other) => one.key - other.key).map(({ element }) => element)
}

const placeOf = ({ id, x, y, w, h, rotate }: ElementBox) => [id, x, y, w, h, rotate]

export const elementBoxes = (measure: TextMeasure, scene: ThumbScene): readonly ElementBox[] =>
  drawOrder(measure, scene).map(({ box }) => box)

/** What nothing covers stays transparent. */
export function renderThumb(context: CanvasRenderingContext2D, measure: TextMeasure, scene: ThumbScene): void {
  drawElements(context, drawOrder(measure, scene))
}

export function drawElements(context: CanvasRenderingContext2D, elements: readonly DrawnElement[]): void {
  context.save()
  // Starts from a transparent canvas, because the shade darkens whatever pixels it finds there.
  context.clearRect(0, 0, canvasWidth, canvasHeight)
  for (const { draw } of elements) draw(context)
  context.restore()
}

function withRotation(context: CanvasRenderingContext2D, box: ElementBox, paint: () => void): void {
  if (!box.rotate) {
    paint()
    return
  }
  const { x, y } = boxCentre(box)
  context.save()
  // Moves the origin to the centre, turns, and moves it back, so `paint` can use the coordinates
  // of the unturned box.
  context.translate(x, y)
  context.rotate((box.rotate * Math.PI) / 180)
  context.translate(-x, -y)
  paint()
  context.restore()
}

/** Darkens what is drawn in the box, most at the top and the bottom of the canvas, where the texts usually stand. */
function drawTextShade(context: CanvasRenderingContext2D, box: ElementBox): void {
  context.save()
  context.beginPath()
  // The first `lineTo` of an empty path only sets its start, and `clip` closes the shape by
  // itself.
  for (const { x, y } of boxCorners(box)) context.lineTo(x, y)
  context.clip()
  // Paints only where there are pixels already, so transparent parts stay transparent.
  context.globalCompositeOperation = 'source-atop'
  // Runs over the canvas, not the box: a picture across the middle, at y 360, is darkened by about
  // 0.07, one at the top edge by 0.34.
  const shade = context.createLinearGradient(0, 0, 0, canvasHeight)
  for (const [at, alpha] of [
    [0, 0.34],
    [0.42, 0.05],
    [0.62, 0.09],
    [1, 0.42],
  ] as const) {
    shade.addColorStop(at, `rgba(0,0,0,${alpha})`)
  }
  context.fillStyle = shade
  context.fillRect(0, 0, canvasWidth, canvasHeight)
  context.restore()
}

/** The outline lies under the letters, so that it never thins them. */
function drawTextBlock(
  context: CanvasRenderingContext2D,
  block: ThumbTextBlock,
  { lines, fontSize }: TextLayout,
  box: ElementBox,
): void {
  context.font = canvasFont(fontSize, block.font)
  context.textAlign = 'left'
  context.textBaseline = 'top'
  context.fillStyle = block.color
  context.strokeStyle = textOutlineColor(block.color)
  // Half of the stroke falls outside the letters: at 96 px it is 13.44 wide, so 6.72 shows.
  context.lineWidth = Math.max(5, fontSize * 0.14)
  context.lineJoin = 'round'
  context.miterLimit = 2
  withRotation(context, box, () => {
    for (const [index, line] of lines.entries()) {
      const y = box.y + index * fontSize * lineAdvance
      context.strokeText(line, box.x, y)
      context.fillText(line, box.x, y)
    }
  })
}
