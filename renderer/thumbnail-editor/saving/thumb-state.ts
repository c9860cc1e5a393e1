/*
 * Turns the edited thumbnail into a plain record for the project and reads such a record back.
 * Writing keeps places in the project instead of image data, and drops references that are not of
 * a known form. Reading checks the record field by field and puts a default or null where a value
 * does not fit. The result is not yet a complete edit: stickers come apart from it, without their
 * pictures, and loadThumbAssets fetches those afterwards. A field that is added has to be handled
 * on both sides, or it is lost between saving and loading.
 */
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { numberOrNull, wholeNumberOrNull } from '../../../common/json-shape.ts'
import { isThumbAssetPath, isThumbFramePath } from '../../../common/projects/thumbnail-state.ts'
import {
  baseStickerId,
  type EditorSticker,
  type ExtraLine,
  newPictureWidth,
  noOverrides,
  type TextOverrides,
  type ThumbEdit,
} from '../document/thumb-edit.ts'
import { isThumbFont } from '../scene/fonts.ts'
import { defaultRingStyle, isRingStroke, type RingStyle } from '../scene/rings.ts'
import { noFeather, normalizeCrop, normalizeFeather, type Point } from '../scene/scene.ts'
import { isImageReference } from './image-references.ts'

/** The thumbnail as the project keeps it. Pictures themselves are never part of it. */

/** The scene that the user chose as background. */
export interface PickedFrame {
  /**
   * Null for a picture that has no place in the project; such a pick is not restored, because
   * reading needs a place.
   */
  readonly rel: string | null
  readonly timeSec: number | null
}

export interface SavedThumb {
  readonly edit: ThumbEdit
  readonly picked: PickedFrame | null
  /** Pictures that were added to the scenes, and those that could not be found again. */
  readonly userFrames: readonly string[]
}

/** Equal edits give equal text. */
export function serializeThumbState({ edit, picked, userFrames }: SavedThumb): JsonRecord {
  // The place is written under frame or asset, depending on which check it passes, and the other
  // one is null.
  const rel = picked?.rel ?? null
  const timeSec = picked?.timeSec ?? null
  return {
    base: {
      frame: isThumbFramePath(rel) ? rel : null,
      asset: isThumbAssetPath(rel) ? rel : null,
      timeSec: timeSec !== null && Number.isFinite(timeSec) && timeSec >= 0 ? timeSec : null,
    },
    top: { ...overridesOf(edit.top), cand: edit.cand },
    bottom: overridesOf(edit.bottom),
    extras: edit.extras.map((line) => ({ id: line.id, ...overridesOf(line) })),
    logo: { on: edit.logo.on, w: edit.logo.size, pos: edit.logo.pos, rot: edit.logo.rotate },
    stickers: edit.stickers.map(savedSticker),
    order: edit.order,
    hidden: edit.hidden,
    locked: edit.locked,
    userFrames: userFrames.filter(isImageReference),
  }
}

/**
 * Naming the fields keeps others, such as the id of an added line, out of the record and fixes
 * their order, on which equal text depends.
 */
const overridesOf = ({ text, font, color, size, pos, rotate }: TextOverrides): TextOverrides => ({
  text,
  font,
  color,
  size,
  pos,
  rotate,
})

function savedSticker(sticker: EditorSticker): JsonRecord {
  // A source outside the known places is saved as null, since it could not be found again from the
  // project.
  const src = isImageReference(sticker.src) ? sticker.src : null
  // A cut-out counts as saved once its own file is in the project. If cut is set but cutAsset is
  // still null, the record says cut: false and asset falls back to the source, provided that is an
  // asset.
  const cutOut = sticker.cut && isThumbAssetPath(sticker.cutAsset) ? sticker.cutAsset : null
  const { id, pos, size, feather, shape, rotate, crop, shade, ring } = sticker
  return {
    id,
    asset: cutOut ?? (isThumbAssetPath(src) ? src : null),
    src,
    cut: cutOut !== null,
    pos,
    width: size,
    feather,
    shape,
    rotate,
    crop,
    shade,
    ...(ring && { ring: { color: ring.color, stroke: ring.stroke } }),
  }
}

/** A sticker whose picture has yet to be fetched. */
export interface RestoredSticker extends Omit<EditorSticker, 'dataUrl' | 'sourcePath' | 'busy' | 'unavailable'> {
  /**
   * The picture to show: the cut-out if there is one, else the source. It is null for rings, which
   * are drawn from their style.
   */
  readonly imageRel: string | null
}

export interface ThumbRestore {
  /**
   * Stickers are left out because they still lack their pictures, and the pick because it has to
   * be looked up among the scenes by place or time.
   */
  readonly edit: Omit<ThumbEdit, 'stickers' | 'pick'>
  readonly stickers: readonly RestoredSticker[]
  readonly picked: PickedFrame | null
  readonly userFrames: readonly string[]
  /** New ids count on from here. */
  readonly idSeqFloor: number
}

/**
 * Six digits are required, so "#fff" is refused.
 */
const colorPattern = /^#[0-9a-f]{6}$/i
/**
 * Zero, negative numbers and values that are no number give null, which stands for a size the user
 * has not set.
 */
const positive = (value: unknown): number | null => {
  const number = numberOrNull(value)
  return number !== null && number > 0 ? number : null
}

/** Never fails: what can't be read is as if the user had not touched it. */
export function parseThumbState(body: unknown): ThumbRestore {
  const state = recordOf(body)
  const top = recordOf(state.top)
  const base = recordOf(state.base)
  const logo = recordOf(state.logo)
  // The frame is tried before the asset, and the first valid reference wins. With neither, the
  // pick is null even if a time was saved.
  const rel = [base.frame, base.asset].find(isImageReference) ?? null
  const stickers = withOwnIds(state.stickers).map(restoredSticker)
  const extras = withOwnIds(state.extras).map((line): ExtraLine => ({ id: line.id, ...readOverrides(line) }))
  // A missing or negative number leads to the first proposal, 0.
  const cand = wholeNumberOrNull(top.cand)
  return {
    edit: {
      cand: cand !== null && cand >= 0 ? cand : 0,
      top: readOverrides(top),
      bottom: readOverrides(recordOf(state.bottom)),
      extras,
      logo: {
        on: logo.on !== false,
        size: positive(logo.w),
        pos: readPoint(logo.pos),
        rotate: numberOrNull(logo.rot) ?? 0,
      },
      order: names(state.order),
      hidden: names(state.hidden),
      locked: names(state.locked),
    },
    stickers,
    picked: rel === null ? null : { rel, timeSec: numberOrNull(base.timeSec) },
    userFrames: names(state.userFrames).filter(isImageReference),
    idSeqFloor: [...stickers, ...extras].reduce((floor, { id }) => Math.max(floor, idNumber(id)), 0),
  }
}

const names = (value: unknown): readonly string[] => textsOf(value).filter((name) => name !== '')
/**
 * Reads the digits at the end of an id: "x12" gives 12, and an id without them gives 0. Taking the
 * last nine keeps a very long number within exact integers. The highest result among stickers and
 * added lines becomes the floor for new ids.
 */
const idNumber = (id: string): number => Number(/\d+$/.exec(id)?.[0].slice(-9) ?? 0)

/** The first of those that share a name. */
function withOwnIds(value: unknown): readonly (JsonRecord & { readonly id: string })[] {
  // A Map keeps the order of insertion, so the entries stay in their saved order. Ids a, a, none,
  // b give a and b, with the fields of the first a.
  const found = new Map<string, JsonRecord & { readonly id: string }>()
  for (const entry of listOf(value)) {
    const id = isRecord(entry) ? textOrNull(entry.id) : null
    if (isRecord(entry) && id && !found.has(id)) found.set(id, { ...entry, id })
  }
  return [...found.values()]
}

function readPoint(value: unknown): Point | null {
  const { x, y } = recordOf(value)
  // Half a point is of no use, so one unreadable coordinate discards both.
  const [left, top] = [numberOrNull(x), numberOrNull(y)]
  return left === null || top === null ? null : { x: left, y: top }
}

function readOverrides(line: JsonRecord): TextOverrides {
  const { text, font, color } = line
  // Each field is judged by itself, so a bad color does not cost the line its text. Colors are put
  // in capitals, the form in which the text rows compare them with the presets. An unreadable
  // angle stays null here, while logo and stickers get 0.
  return {
    ...noOverrides,
    text: typeof text === 'string' ? text : null,
    font: isThumbFont(font) ? font : null,
    color: typeof color === 'string' && colorPattern.test(color) ? color.toUpperCase() : null,
    size: positive(line.size),
    pos: readPoint(line.pos),
    rotate: numberOrNull(line.rotate),
  }
}

function readRing(value: unknown): RingStyle {
  const { color, stroke } = recordOf(value)
  // Color and stroke fall back separately: a ring with an unreadable color keeps its valid stroke.
  return {
    color: typeof color === 'string' && colorPattern.test(color) ? color : defaultRingStyle.color,
    stroke: isRingStroke(stroke) ? stroke : defaultRingStyle.stroke,
  }
}

function restoredSticker(entry: JsonRecord & { readonly id: string }): RestoredSticker {
  // A ring overrides the picture fields: source and cut-out become null and cut becomes false,
  // whatever the entry says.
  const ring = entry.ring ? readRing(entry.ring) : null
  const asset = isThumbAssetPath(entry.asset) ? entry.asset : null
  const isCut = entry.cut === true
  // Without a valid source the asset takes its place, but not for a cut-out, where the asset is
  // the cut picture and not the original. An entry with cut false, no src and a valid asset thus
  // gets that asset as its source; with cut true the source stays null.
  const src = ring ? null : isImageReference(entry.src) ? entry.src : isCut ? null : asset
  const cutAsset = ring || !isCut ? null : asset
  // An unusable width becomes 1 for the base picture and the usual starting width for others.
  return {
    id: entry.id,
    src,
    cutAsset,
    cut: isCut && ring === null,
    pos: readPoint(entry.pos),
    size: positive(entry.width) ?? (entry.id === baseStickerId ? 1 : newPictureWidth),
    feather: isRecord(entry.feather) ? normalizeFeather(entry.feather) : noFeather,
    shape: entry.shape === 'circle' ? 'circle' : 'rect',
    rotate: numberOrNull(entry.rotate) ?? 0,
    crop: isRecord(entry.crop) ? normalizeCrop(entry.crop) : null,
    shade: entry.shade === true,
    ...(ring && { ring }),
    imageRel: cutAsset ?? src,
  }
}
