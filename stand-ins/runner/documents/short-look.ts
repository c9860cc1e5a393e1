/*
 * Turns the style parameters of an export into the look of its subtitles and into one PNG of the
 * frame's size, transparent where nothing is drawn. Subtitles come back as data, while the lasting
 * parts are written as SVG strings that lookPicture joins and sharp renders. A part that isn't
 * asked for adds an empty string.
 */
import sharp from 'sharp'
import { type JsonRecord, listOf, recordOf, trimmedText } from '../../../common/json-fields.ts'
import { escaped } from './escaped.ts'
import { arrangedFrame, arrangedSubtitle } from './frame-layout.ts'
import { frameSize } from './timeline.ts'

/** The style that an export asks for. Places and sizes arrive in per cent of the frame, colours from 0 to 1. */

export interface TextLook {
  /** Of the text's centre, from the upper left corner. */
  readonly xPct: number
  readonly yPct: number
  readonly points: number
  readonly color: readonly number[]
}

const { width, height } = frameSize
/**
 * Has to match the 6 that arrangedSubtitle divides by, or the two sources of a look would give
 * different sizes.
 */
const pixelsPerPoint = 6
const across = (pct: number) => (pct * width) / 100
const down = (pct: number) => (pct * height) / 100

/** How subtitles look: of the original's own voices, or of the narration. */
export function subtitleLook(params: JsonRecord, isNarrated: boolean): TextLook | null {
  // Without size_pct the arranged sample decides. Otherwise 3.125 per cent of 1920 is 60 pixels,
  // or 10 points. Here pos_pct counts from the top, but in fixedLine from the bottom.
  const { size_pct, x_pct, pos_pct, color, na_color } = recordOf(params.final_cut_mid)
  if (size_pct === undefined) return arrangedSubtitle(params.layout)
  return {
    xPct: Number(x_pct),
    yPct: Number(pos_pct),
    points: down(Number(size_pct)) / pixelsPerPoint,
    color: listOf((isNarrated && na_color) || color).map(Number),
  }
}

/** What stays from the first second to the last, as one picture: bands, title, fixed line and logo. */
export async function lookPicture(params: JsonRecord): Promise<Buffer> {
  // Later parts lie over earlier ones, so this order is the stacking.
  const parts = [arrangedFrame(params.layout), bands(params), await logo(params), title(params), fixedLine(params)]
  const frame = `width="${width}" height="${height}" font-family="sans-serif" font-weight="800" text-anchor="middle"`
  return sharp(Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${frame}>${parts.join('')}</svg>`))
    .png()
    .toBuffer()
}

/**
 * Parts of 1, 0.5 and 0 give rgb(255,128,0); the list prints with its commas.
 */
const rgb = (unit: unknown) => `rgb(${listOf(unit).map((part) => Math.round(Number(part) * 255))})`
const whole = `width="${width}" height="${height}"`

function bands({ final_cut_letterbox, final_cut_band_rgb, final_cut_corner }: JsonRecord): string {
  const [top, bottom, left, right] = listOf(final_cut_letterbox).map(Number)
  if (top === undefined || bottom === undefined || left === undefined || right === undefined) return ''
  // With 10 per cent above and below and none at the sides, the opening is 1080 by 1536. The
  // corner is a share of the shorter side: 5 gives a radius of 54.
  const [w, h] = [across(100 - left - right), down(100 - top - bottom)]
  const radius = (Math.min(w, h) * Number(final_cut_corner)) / 100
  const opening = `<rect x="${across(left)}" y="${down(top)}" width="${w}" height="${h}" rx="${radius}"/>`
  // White in the mask keeps the band; the opening, black by default, cuts the hole that shows the
  // film. The band's colour goes in unscaled, so it counts to 255 and not to 1.
  return `<mask id="m"><rect ${whole} fill="#fff"/>${opening}</mask>
    <rect ${whole} fill="rgb(${listOf(final_cut_band_rgb)})" mask="url(#m)"/>`
}

async function logo(params: JsonRecord): Promise<string> {
  const file = trimmedText(params.final_cut_logo)
  // Goes on without one that was deleted since, or that it can't read.
  const picture =
    file &&
    (await sharp(file)
      .png()
      .toBuffer()
      .catch(() => null))
  if (!picture) return ''
  // SVG fits a picture into its box without distorting it, so the box only limits the logo's width
  // and height. The position is that of the centre, counted from the bottom.
  const [w, h] = [across(94), down(Number(params.final_cut_logo_scale))]
  const x = across(Number(params.final_cut_logo_x)) - w / 2
  const y = down(100 - Number(params.final_cut_logo_pos)) - h / 2
  const source = `data:image/png;base64,${picture.toString('base64')}`
  return `<image x="${x}" y="${y}" width="${w}" height="${h}" href="${source}"/>`
}

function title(params: JsonRecord): string {
  const { size_pt, x_pct, pos_pct, color1, color2 } = recordOf(params.final_cut_title)
  const words = trimmedText(params.top_text).split(' ')
  // The first line gets the odd word: five words are split into three and two. At 10 points the
  // size is 60 pixels, and the lines stand 36 above and 36 below the given place.
  const half = Math.ceil(words.length / 2)
  const size = Number(size_pt) * pixelsPerPoint
  const line = (text: readonly string[], color: unknown, lines: number) =>
    textAt(text.join(' '), Number(x_pct), down(Number(pos_pct)) + lines * size * 1.2, size, color)
  return size_pt === undefined ? '' : line(words.slice(0, half), color1, -0.5) + line(words.slice(half), color2, 0.5)
}

function fixedLine(params: JsonRecord): string {
  const { text, size_pct, x_pct, pos_pct, color, ...box } = recordOf(params.final_cut_bottom)
  if (!text) return ''
  const size = down(Number(size_pct))
  // Counts code points, so a character outside the basic plane is one letter and not two. Without
  // a box width, 10 letters of 40 pixels get (10 + 1.1) * 40 = 444.
  const letters = [...String(text)].length
  const w = box.box_w_pct === undefined ? (letters + 1.1) * size : across(Number(box.box_w_pct))
  const h = box.box_h_pct === undefined ? size * 1.44 : down(Number(box.box_h_pct))
  const x = across(Number(x_pct)) - w / 2
  // The box follows the text's height unless it has a position of its own.
  const y = down(100 - Number(box.box_pos_pct ?? pos_pct)) - h / 2
  const ground = `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="${rgb(box.box_color)}"/>`
  return (box.box ? ground : '') + textAt(String(text), Number(x_pct), down(100 - Number(pos_pct)), size, color)
}

const textAt = (text: string, xPct: number, y: number, size: number, color: unknown) =>
  `<text x="${across(xPct)}" y="${y}" dy="0.36em" font-size="${size}" fill="${rgb(color)}">${escaped(text)}</text>`
