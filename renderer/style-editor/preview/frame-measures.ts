import type { StyleProfile } from '../../office/state/style-profile.ts'
import { type Rgb, type StyleRenderParams, styleRenderParams } from '../render-params.ts'

/** The preview's frame, in pixels. */
export const frame = { width: 270, height: 480 } as const

/** Of the frame that an export renders. */
const renderedHeight = 1920
const titlePixelsPerPoint = 6

export const emptyCaption = '하단문구 자리'

/** What an export would render, and something to see where the user has not put anything yet. */
export function previewParams(style: StyleProfile): StyleRenderParams {
  return styleRenderParams({
    ...style,
    logoPath: style.logoPath ?? 'none',
    bottomText: style.bottomText.trim() || emptyCaption,
  })
}

export const cssColor = (unit: Rgb) => `rgb(${unit.map((part) => Math.round(part * 255)).join(' ')})`

export const titleFontPx = (points: number) =>
  Math.max(6, (points * titlePixelsPerPoint * frame.height) / renderedHeight)
export const textFontPx = (sizePct: number) => Math.max(5, (frame.height * sizePct) / 100)

type Bands = NonNullable<StyleRenderParams['final_cut_letterbox']>

/** Rounded by a share of the window's shorter side. */
export function cornerRadiusPx([top, bottom, left, right]: Bands, cornerPct: number): number {
  const width = frame.width * (1 - (left + right) / 100)
  const height = frame.height * (1 - (top + bottom) / 100)
  return (Math.max(0, Math.min(width, height)) * Math.min(50, Math.max(0, cornerPct))) / 100
}

const articleScale = 1.15
const articleLogoPct = ((66 * articleScale) / renderedHeight) * 100

/** Heights in an article's head, in per cent from the top; it follows the title. */
export function articleHead(
  { final_cut_title: title, final_cut_logo_scale: scale = 0 }: StyleRenderParams,
  logo: boolean,
) {
  const line = ((title.size_pt * titlePixelsPerPoint * articleScale) / renderedHeight) * 100
  const ruleTop = title.pos_pct - line / 2 - 1
  const byline = title.pos_pct + line / 2 + 2
  const logoHeight = logo ? Math.min(scale, ruleTop - 2) : articleLogoPct
  return {
    ruleTop,
    byline,
    ruleBottom: byline + 2.7,
    logoHeight,
    head: Math.max(logoHeight / 2 + 0.5, ruleTop - 1 - logoHeight / 2),
  }
}
