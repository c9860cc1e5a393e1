import type { ThumbFontId } from './fonts.ts'

/** What a thumbnail is made of. All geometry is in the pixels of one canvas; saved places are fractions of it. */

export const canvasWidth = 1280
export const canvasHeight = 720
export const canvasMargin = 64

export interface Point {
  readonly x: number
  readonly y: number
}

export interface Size {
  readonly w: number
  readonly h: number
}

/** The box of a drawn element, before it is turned about its centre. Positive angles turn clockwise. */
export interface ElementBox extends Point, Size {
  readonly id: string
  readonly rotate: number
  /** Texts only. */
  readonly fontSize?: number
}

export interface Range {
  readonly min: number
  readonly max: number
}

export const textSizeRange: Range = { min: 40, max: 240 }
export const logoWidthRange: Range = { min: 0.04, max: 0.5 }
export const stickerWidthRange: Range = { min: 0.05, max: 1.5 }

export const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high)

/** Part of a picture, as fractions of it. */
export interface CropRect extends Point, Size {}

export interface FeatherSides {
  readonly top: number
  readonly right: number
  readonly bottom: number
  readonly left: number
}

export const noFeather: FeatherSides = { top: 0, right: 0, bottom: 0, left: 0 }
export const featherSideNames = ['top', 'right', 'bottom', 'left'] as const

export type StickerShape = 'rect' | 'circle'

export interface ThumbTextBlock {
  /** Added lines only. */
  readonly id?: string
  readonly text: string
  readonly font: ThumbFontId
  /** "#RRGGBB" */
  readonly color: string
  /** Null fits the text to the width. */
  readonly size: number | null
  /** Top left, as fractions of the canvas; null for the usual place. */
  readonly pos: Point | null
  readonly rotate: number | null
}

/** A decoded picture. */
export type ThumbImage = CanvasImageSource & { readonly naturalWidth: number; readonly naturalHeight: number }

/** Where a picture lies, and which part of it shows. */
export interface PictureFrame {
  readonly pos: Point | null
  /** As a fraction of the canvas. */
  readonly size: number
  readonly crop: CropRect | null
}

export interface SceneSticker extends PictureFrame {
  readonly id: string
  readonly image: ThumbImage | null
  readonly feather: FeatherSides
  readonly shape: StickerShape
  readonly rotate: number
  /** Darkens its place at the top and the bottom of the canvas, so that texts stay readable. */
  readonly shade: boolean
}

export interface SceneLogo {
  readonly image: ThumbImage
  readonly size: number
  readonly pos: Point | null
  readonly rotate: number
}

export interface ThumbScene {
  readonly stickers: readonly SceneSticker[]
  readonly top: ThumbTextBlock
  readonly bottom: ThumbTextBlock
  readonly extra: readonly (ThumbTextBlock & { readonly id: string })[]
  readonly logo: SceneLogo | null
  /** Back to front; empty for the natural order. */
  readonly order: readonly string[]
  readonly hidden: readonly string[]
  /** A handle is being dragged, so pictures may be scaled roughly. */
  readonly interactive: boolean
}

export const textElementId = (lineId: string): string => `text:${lineId}`
export const stickerElementId = (stickerId: string): string => `sticker:${stickerId}`
export const isTextElement = (id: string): boolean => id === 'top' || id === 'bottom' || id.startsWith('text:')
/** Null for everything that is no sticker. */
export const stickerIdOf = (id: string): string | null => (id.startsWith('sticker:') ? id.slice(8) : null)
export const textLineIdOf = (id: string): string | null => (id.startsWith('text:') ? id.slice(5) : null)

const fraction = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(value, 0, 1) : 0

/** The crop within the picture; null when it leaves nothing or everything. */
export function normalizeCrop(crop: Readonly<Partial<Record<keyof CropRect, unknown>>> | null): CropRect | null {
  if (!crop) return null
  const [x, y] = [fraction(crop.x), fraction(crop.y)]
  const [w, h] = [Math.min(fraction(crop.w), 1 - x), Math.min(fraction(crop.h), 1 - y)]
  const isWhole = x < 0.001 && y < 0.001 && w > 0.998 && h > 0.998
  return w === 0 || h === 0 || isWhole ? null : { x, y, w, h }
}

export function normalizeFeather(
  feather: Readonly<Partial<Record<keyof FeatherSides, unknown>>> | number,
): FeatherSides {
  const side = (name: keyof FeatherSides) => fraction(typeof feather === 'number' ? feather : feather[name])
  return { top: side('top'), right: side('right'), bottom: side('bottom'), left: side('left') }
}

/** Width of each soft band in pixels. A side of 1 reaches the middle of the box. */
export function featherInsets({ top, right, bottom, left }: FeatherSides, { w, h }: Size): FeatherSides {
  return { top: (top * h) / 2, right: (right * w) / 2, bottom: (bottom * h) / 2, left: (left * w) / 2 }
}

export const largestFeather = (feather: FeatherSides): number =>
  Math.max(...featherSideNames.map((name) => feather[name]))

export const sameFeather = (one: FeatherSides, other: FeatherSides): boolean =>
  featherSideNames.every((name) => one[name] === other[name])

export const samePoint = (one: Point | null, other: Point | null): boolean =>
  one === other || (one !== null && other !== null && one.x === other.x && one.y === other.y)

export const sameCrop = (one: CropRect | null, other: CropRect | null): boolean =>
  samePoint(one, other) && one?.w === other?.w && one?.h === other?.h

/** A place on the canvas as it is saved. */
export const toFractions = ({ x, y }: Point): Point => ({ x: x / canvasWidth, y: y / canvasHeight })
