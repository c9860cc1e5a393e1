/*
 * Carries an arrangement from its stage over to the full frame. The element with the id 'sub' only
 * tells where subtitles stand and how they look; the others, with the skin beneath them, become
 * SVG parts that lookPicture sets into its drawing. When readFrameLayout gives nothing, the
 * results are null and an empty string.
 */
import { type FrameElement, type FrameLayout, readFrameLayout } from '../../../common/production/remake-export.ts'
import { escaped } from './escaped.ts'
import type { TextLook } from './short-look.ts'
import { frameSize } from './timeline.ts'

/** A frame that the user has arranged on a small stage, over the finished picture. */

const { width, height } = frameSize
/**
 * A stage 360 wide gives 1080 / 360 = 3 frame pixels for each of its units.
 */
const scaleOf = ({ stage_w }: FrameLayout) => width / stage_w

/** Subtitles stand where the arrangement has its sample. */
export function arrangedSubtitle(layout: unknown): TextLook | null {
  const frame = readFrameLayout(layout)
  const sample = frame?.elements.find(({ id }) => id === 'sub')
  if (!frame || !sample) return null
  // Unlike places, font sizes are in pixels of the frame already: at 6 pixels to a point, 60 gives
  // 10 points. The colour #ff8000 gives about 1, 0.5 and 0.
  const { x, y, w, h, font_size = 60, color = '#ffffff' } = sample
  return {
    xPct: ((x + w / 2) / frame.stage_w) * 100,
    yPct: ((y + h / 2) / frame.stage_h) * 100,
    points: font_size / 6,
    color: [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16) / 255),
  }
}

/** All but the subtitles, as parts of a drawing. */
export function arrangedFrame(layout: unknown): string {
  const frame = readFrameLayout(layout)
  if (!frame) return ''
  const skin = frame.skin
    ? `<image width="${width}" height="${height}" preserveAspectRatio="none" href="${frame.skin}"/>`
    : ''
  const lasting = frame.elements.filter(({ id }) => id !== 'sub')
  return skin + lasting.map((element) => drawn(element, scaleOf(frame))).join('')
}

function drawn(element: FrameElement, scale: number): string {
  const { kind, src, text, opacity = 1 } = element
  const [x, y, w, h] = [element.x, element.y, element.w, element.h].map((side) => side * scale)
  if (x === undefined || y === undefined || w === undefined || h === undefined) return ''
  if (kind === 'logo') {
    return src ? `<image x="${x}" y="${y}" width="${w}" height="${h}" opacity="${opacity}" href="${src}"/>` : ''
  }
  const { font_size = 60, color = '#ffffff', outline, outline_color = '#000000', outline_width = 4.5 } = element
  // The stroke is painted first, so the fill covers its inner half and the letters keep their
  // weight.
  const stroke = outline ? `stroke="${outline_color}" stroke-width="${outline_width}" paint-order="stroke"` : ''
  const lines = text.split('\n')
  // Centres the lines as a block: two lines of size 60 stand 72 apart, the first 36 above the
  // middle of the box. Their x is a centre only because the surrounding SVG sets text-anchor to
  // middle.
  const top = y + h / 2 - ((lines.length - 1) * font_size * 1.2) / 2
  const look = `font-size="${font_size}" fill="${color}" opacity="${opacity}" ${stroke}`
  return lines
    .map((line, at) => {
      const place = `x="${x + w / 2}" y="${top + at * font_size * 1.2}" dy="0.36em"`
      return `<text ${place} ${look}>${escaped(line)}</text>`
    })
    .join('')
}
