import { type Rgb, type StyleRenderParams, styleRenderParams } from '../render-params.ts'
import { clamp } from '../span.ts'
import type { StyleProfile } from '../style-profile.ts'

/** Everything in per cent of the frame's height, so that the preview may be as large as there is room. */

const titlePixelsPerPoint = 6
const widthPct = (9 / 16) * 100

/** From pixels of the frame that an export renders. */
const renderedPct = (pixels: number) => (pixels / 1920) * 100
export const titleLinePct = (points: number) => renderedPct(points * titlePixelsPerPoint)

/** What an export would render, and something to see where the user has not put anything yet. */
export function previewParams(style: StyleProfile): StyleRenderParams {
  return styleRenderParams({
    ...style,
    logoPath: style.logoPath ?? 'none',
    bottomText: style.bottomText.trim() || '하단문구 자리',
  })
}

export const cssColor = (unit: Rgb) => `rgb(${unit.map((part) => Math.round(part * 255)).join(' ')})`

type Bands = NonNullable<StyleRenderParams['final_cut_letterbox']>

/** Rounded by a share of the window's shorter side. */
export function cornerRadius([top, bottom, left, right]: Bands, cornerPct: number): number {
  const width = (widthPct * (100 - left - right)) / 100
  const height = 100 - top - bottom
  return (Math.max(0, Math.min(width, height)) * clamp(cornerPct, [0, 50])) / 100
}

const articleScale = 1.15

/** Heights in an article's head, from the top; it follows the title. */
export function articleHead(
  { final_cut_title: title, final_cut_logo_scale: scale = 0 }: StyleRenderParams,
  logo: boolean,
) {
  const line = titleLinePct(title.size_pt) * articleScale
  const ruleTop = title.pos_pct - line / 2 - 1
  const byline = title.pos_pct + line / 2 + 2
  const logoHeight = logo ? Math.min(scale, ruleTop - 2) : renderedPct(66 * articleScale)
  return {
    ruleTop,
    byline,
    ruleBottom: byline + 2.7,
    logoHeight,
    head: Math.max(logoHeight / 2 + 0.5, ruleTop - 1 - logoHeight / 2),
  }
}
