import { recordOf } from '../json-fields.ts'
import { numberOrNull } from '../json-shape.ts'

/** Sizes and places on the 16:9 frame, in fractions of its width and height. */

export interface LogoPosition {
  readonly x: number
  readonly y: number
}

const defaultLogoWidth = 0.14
export const minLogoWidth = 0.04
export const maxLogoWidth = 0.5
export const defaultLogoPos: LogoPosition = { x: 0.09, y: 0.11 }

export const defaultSubtitleSize = 7.2
export const minSubtitleSize = 3
export const maxSubtitleSize = 16
/** A subtitle of this size would be as large as the frame is wide. */
const subtitleSizeDivisor = 180

export const longformRecommendedZoomPct = 135
export const longformMinZoomPct = 100
export const longformMaxZoomPct = 150

export const held = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))

export function rounded(value: number, decimals: number): number {
  const scale = 10 ** decimals
  return Math.round(value * scale) / scale
}

const finiteOr = (value: unknown, fallback: number) => numberOrNull(value) ?? fallback

export function clampSubtitleSize(size: unknown): number {
  return held(rounded(finiteOr(size, defaultSubtitleSize), 1), minSubtitleSize, maxSubtitleSize)
}

/** In percent of the frame's width. */
export function previewFontSize(size: unknown): number {
  return rounded((clampSubtitleSize(size) * 100) / subtitleSizeDivisor, 2)
}

export function clampLogoWidth(width: unknown): number {
  return held(rounded(finiteOr(width, defaultLogoWidth), 3), minLogoWidth, maxLogoWidth)
}

/** As long as the picture has not been measured it counts as twice as wide as high. */
export function logoHeightFraction(width: number, pixels: { readonly width: number; readonly height: number }): number {
  const shape = pixels.width > 0 && pixels.height > 0 ? pixels.height / pixels.width : 0.5
  return (width * shape * 16) / 9
}

/** Keeps the whole logo inside the frame. */
export function clampLogoPos(
  position: Partial<LogoPosition> | null | undefined,
  width: number,
  height: number,
): LogoPosition {
  const [halfWidth, halfHeight] = [held(width / 2, 0, 0.5), held(height / 2, 0, 0.5)]
  return {
    x: rounded(held(finiteOr(position?.x, defaultLogoPos.x), halfWidth, 1 - halfWidth), 3),
    y: rounded(held(finiteOr(position?.y, defaultLogoPos.y), halfHeight, 1 - halfHeight), 3),
  }
}

export function readLogoPosition(value: unknown): LogoPosition | null {
  const { x, y } = recordOf(value)
  const [across, down] = [numberOrNull(x), numberOrNull(y)]
  return across === null || down === null ? null : { x: across, y: down }
}
