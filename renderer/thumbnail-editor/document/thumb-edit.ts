import { isThumbFont, type ThumbFontId } from '../scene/fonts.ts'
import type { RingStyle } from '../scene/rings.ts'
import {
  type FeatherSides,
  isTextElement,
  noFeather,
  type PictureFrame,
  type Point,
  type StickerShape,
  stickerElementId,
  stickerIdOf,
  type ThumbTextBlock,
  textElementId,
  textLineIdOf,
} from '../scene/scene.ts'

/** What the user has made of a thumbnail, apart from everything that is only shown while they do. */

/** A null stands for what the editor would choose. */
export interface TextOverrides {
  readonly text: string | null
  readonly font: ThumbFontId | null
  readonly color: string | null
  readonly size: number | null
  readonly pos: Point | null
  readonly rotate: number | null
}

export const noOverrides: TextOverrides = { text: null, font: null, color: null, size: null, pos: null, rotate: null }
export const hasOverrides = (line: TextOverrides): boolean =>
  Object.keys(noOverrides).some((name) => line[name as keyof TextOverrides] !== null)

export interface ExtraLine extends TextOverrides {
  readonly id: string
}

/** A picture or a ring over the canvas; the background is the one named "base". */
export interface EditorSticker extends PictureFrame {
  readonly id: string
  /** What is shown; empty while it can't be had. */
  readonly dataUrl: string
  /** The picture that it was made from; empty for rings. */
  readonly sourcePath: string
  /** Where that picture lies in the project; null when it can't be kept. */
  readonly src: string | null
  readonly cutAsset: string | null
  /** The person without what is behind them. */
  readonly cut: boolean
  readonly busy: boolean
  readonly unavailable: boolean
  readonly feather: FeatherSides
  readonly shape: StickerShape
  readonly rotate: number
  readonly shade: boolean
  readonly ring?: RingStyle
}

export interface LogoEdit {
  readonly on: boolean
  readonly size: number | null
  readonly pos: Point | null
  readonly rotate: number
}

export interface ThumbEdit {
  /** Which of the script's proposals. */
  readonly cand: number
  /** The scene that the user chose as background; null follows the proposal. */
  readonly pick: number | null
  readonly top: TextOverrides
  readonly bottom: TextOverrides
  readonly extras: readonly ExtraLine[]
  readonly logo: LogoEdit
  readonly stickers: readonly EditorSticker[]
  /** As last arranged, back to front. */
  readonly order: readonly string[]
  readonly hidden: readonly string[]
  readonly locked: readonly string[]
}

export const untouchedEdit: ThumbEdit = {
  cand: 0,
  pick: null,
  top: noOverrides,
  bottom: noOverrides,
  extras: [],
  logo: { on: true, size: null, pos: null, rotate: 0 },
  stickers: [],
  order: [],
  hidden: [],
  locked: [],
}

export const baseStickerId = 'base'
export const newPictureWidth = 0.42

export interface PictureSource {
  readonly dataUrl: string
  readonly path: string
  readonly rel: string | null
}

const plainPicture = {
  cutAsset: null,
  cut: false,
  busy: false,
  unavailable: false,
  pos: null,
  crop: null,
  feather: noFeather,
  shape: 'rect',
  rotate: 0,
} as const

const fromSource = ({ dataUrl, path, rel }: PictureSource) => ({ dataUrl, sourcePath: path, src: rel })

export const backgroundOf = (source: PictureSource): EditorSticker => ({
  id: baseStickerId,
  ...fromSource(source),
  ...plainPicture,
  size: 1,
  shade: true,
})

export const pictureOf = (id: string, source: PictureSource): EditorSticker => ({
  id,
  ...fromSource(source),
  ...plainPicture,
  size: newPictureWidth,
  shade: false,
})

export const ringOf = (id: string, ring: RingStyle, dataUrl: string, pos: Point, width: number): EditorSticker => ({
  id,
  dataUrl,
  sourcePath: '',
  src: null,
  ...plainPicture,
  pos,
  size: width,
  shade: false,
  ring,
})

/** Nothing but the scene differs from the background that the editor makes by itself. */
export function isPlainBackground(sticker: Omit<EditorSticker, 'dataUrl' | 'sourcePath' | 'busy' | 'unavailable'>) {
  const { id, cut, pos, size, rotate, crop, shape, shade, feather } = sticker
  return (
    id === baseStickerId &&
    !cut &&
    pos === null &&
    size === 1 &&
    rotate === 0 &&
    crop === null &&
    shape === 'rect' &&
    shade &&
    Object.values(feather).every((side) => side === 0)
  )
}

export const isUntouchedBackground = (sticker: EditorSticker, scenePath: string): boolean =>
  sticker.sourcePath === scenePath && isPlainBackground(sticker)

export interface ProposedTexts {
  readonly top: string
  readonly bottom: string
}

const usualLooks = {
  top: { font: 'myeongjo', color: '#FFE14A' },
  bottom: { font: 'blackhan', color: '#FFFFFF' },
  extra: { font: 'blackhan', color: '#FFFFFF' },
} as const

export function resolvedText(line: TextOverrides, role: keyof typeof usualLooks, proposed = ''): ThumbTextBlock {
  const usual = usualLooks[role]
  return {
    // No font of the editor has letters that come in pieces, as from names of files on a Mac.
    text: (line.text ?? proposed).normalize('NFC'),
    font: line.font !== null && isThumbFont(line.font) ? line.font : usual.font,
    color: line.color ?? usual.color,
    size: line.size,
    pos: line.pos,
    rotate: line.rotate,
  }
}

/** The line under an element's id. */
export function textLineOf(edit: ThumbEdit, elementId: string): TextOverrides | null {
  if (elementId === 'top' || elementId === 'bottom') return edit[elementId]
  return edit.extras.find((line) => textElementId(line.id) === elementId) ?? null
}

export function withTextLine(edit: ThumbEdit, elementId: string, changes: Partial<TextOverrides>): ThumbEdit {
  if (elementId === 'top' || elementId === 'bottom') {
    return { ...edit, [elementId]: { ...edit[elementId], ...changes } }
  }
  const id = textLineIdOf(elementId)
  return { ...edit, extras: edit.extras.map((line) => (line.id === id ? { ...line, ...changes } : line)) }
}

export const stickerOf = (edit: ThumbEdit, elementId: string): EditorSticker | null =>
  edit.stickers.find((sticker) => stickerElementId(sticker.id) === elementId) ?? null

export const withSticker = (edit: ThumbEdit, id: string, changes: Partial<EditorSticker>): ThumbEdit => ({
  ...edit,
  stickers: edit.stickers.map((sticker) => (sticker.id === id ? { ...sticker, ...changes } : sticker)),
})

/** Place, size and angle of any element. The size is that of a text's letters, else a share of the canvas. */
export interface Geometry {
  readonly pos: Point | null
  readonly size: number | null
  readonly rotate: number | null
}

export function geometryOf(edit: ThumbEdit, elementId: string): Geometry | null {
  const text = textLineOf(edit, elementId)
  if (text) return { pos: text.pos, size: text.size, rotate: text.rotate }
  const picture = elementId === 'logo' ? edit.logo : stickerOf(edit, elementId)
  return picture && { pos: picture.pos, size: picture.size, rotate: picture.rotate || null }
}

export function withGeometry(edit: ThumbEdit, elementId: string, changes: Partial<Geometry>): ThumbEdit {
  if (isTextElement(elementId)) return withTextLine(edit, elementId, changes)
  // Only texts have a usual size and angle of their own.
  const { size, rotate, ...place } = changes
  const turned = rotate === undefined ? place : { ...place, rotate: rotate ?? 0 }
  if (elementId === 'logo') {
    return { ...edit, logo: { ...edit.logo, ...turned, ...(size !== undefined && { size }) } }
  }
  return withSticker(edit, stickerIdOf(elementId) ?? '', { ...turned, ...(typeof size === 'number' && { size }) })
}
