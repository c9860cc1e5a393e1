/*
 * Converts between a picture's visible box and the box of the whole picture, and works out what a
 * drag on a grip does to the crop. Crops are fractions of the whole picture, boxes are pixels of
 * the canvas and may be turned. An editing session goes from fullImageBox through cropHandleAt and
 * cropDrag to croppedBox and cropResult. The functions keep no state; null stands for an uncropped
 * picture.
 */
import {
  boxCentre,
  clampBetween,
  clampOnCanvas,
  clampWidthAroundCentre,
  distance,
  type Frame,
  fromBoxFraction,
  rotatePoint,
  toBoxFraction,
} from '../scene/geometry.ts'
import { type CropRect, canvasWidth, type PictureFrame, type Point, type Size, toFractions } from '../scene/scene.ts'
import { directionCursor } from './handles.ts'

/** A crop hides parts of a picture; what is left stays where it is on the canvas. */

export const wholePicture: CropRect = { x: 0, y: 0, w: 1, h: 1 }
/**
 * Both limits are widths in pixels of the canvas.
 */
export const smallestPicturePx = 64
export const largestPicturePx = 1920

/** In the order in which they are tried; each acts on the sides whose letters it holds. */
export const grips = ['nw', 'ne', 'se', 'sw', 'n', 'e', 's', 'w'] as const
export type Grip = (typeof grips)[number]

/**
 * Fractions of the crop, not of the whole picture; gripPoint converts them.
 */
export const gripPlaces: Readonly<Record<Grip, Point>> = {
  nw: { x: 0, y: 0 },
  n: { x: 0.5, y: 0 },
  ne: { x: 1, y: 0 },
  e: { x: 1, y: 0.5 },
  se: { x: 1, y: 1 },
  s: { x: 0.5, y: 1 },
  sw: { x: 0, y: 1 },
  w: { x: 0, y: 0.5 },
}

/** Where the whole picture would lie. */
export function fullImageBox(box: Frame, crop: CropRect | null): Frame {
  const part = crop ?? wholePicture
  // A box 300 wide that shows the left half belongs to a picture 600 wide, whose middle lies 300 -
  // 0.25 * 600 = 150 to the right of the box's.
  const [w, h] = [box.w / part.w, box.h / part.h]
  return placed(box, { w, h }, { x: w / 2 - (part.x + part.w / 2) * w, y: h / 2 - (part.y + part.h / 2) * h })
}

/**
 * The inverse of fullImageBox: the same crop must lead back to the same box, so change both
 * offsets together.
 */
export function croppedBox(full: Frame, crop: CropRect | null): Frame {
  const part = crop ?? wholePicture
  const { w, h } = full
  const offset = { x: (part.x + part.w / 2) * w - w / 2, y: (part.y + part.h / 2) * h - h / 2 }
  return placed(full, { w: w * part.w, h: h * part.h }, offset)
}

/** A box of another size whose middle lies off the given one's, in its turned frame. */
function placed(box: Frame, { w, h }: Size, offset: Point): Frame {
  const centre = boxCentre(box)
  // The offset is measured along the picture's own sides, so it has to be turned with the picture
  // before it is added.
  const turned = rotatePoint(offset, { x: 0, y: 0 }, box.rotate)
  return { x: centre.x + turned.x - w / 2, y: centre.y + turned.y - h / 2, w, h, rotate: box.rotate }
}

const gripPoint = (full: Frame, crop: CropRect, grip: Grip): Point =>
  fromBoxFraction(full, {
    x: crop.x + gripPlaces[grip].x * crop.w,
    y: crop.y + gripPlaces[grip].y * crop.h,
  })

export type CropGrip = Grip | 'move'

export function cropHandleAt(full: Frame, crop: CropRect, point: Point, radius: number): CropGrip | null {
  // Grips come before the inside, as their circles reach into the crop and 'move' would otherwise
  // cover them.
  const grip = grips.find((name) => distance(gripPoint(full, crop, name), point) <= radius)
  if (grip) return grip
  const { x, y } = toBoxFraction(full, point)
  const isInside = x >= crop.x && x <= crop.x + crop.w && y >= crop.y && y <= crop.y + crop.h
  return isInside ? 'move' : null
}

/** Points and sizes are fractions of the whole picture. */
export function cropDrag(
  start: CropRect,
  grip: CropGrip,
  from: Point,
  to: Point,
  smallest: Size,
  largest: Size = { w: 1, h: 1 },
): CropRect {
  const [dx, dy] = [to.x - from.x, to.y - from.y]
  if (grip === 'move') {
    return {
      ...start,
      x: clampBetween(start.x + dx, 0, 1 - start.w),
      y: clampBetween(start.y + dy, 0, 1 - start.h),
    }
  }
  // A picture smaller than the minimum would need a fraction above 1; it then has to stay whole.
  const least = { w: Math.min(1, smallest.w), h: Math.min(1, smallest.h) }
  // The starting size always counts as allowed, so a crop that is already too large doesn't jump
  // when it is grabbed.
  const most = { w: Math.max(least.w, largest.w, start.w), h: Math.max(least.h, largest.h, start.h) }
  let [left, top, right, bottom] = [start.x, start.y, start.x + start.w, start.y + start.h]
  // The opposite side stays fixed. With left 0.2, right 0.8 and a pull of -0.5, left stops at 0
  // and the width becomes 0.8.
  if (grip.includes('w')) left = clampBetween(left + dx, Math.max(0, right - most.w), right - least.w)
  if (grip.includes('e')) right = clampBetween(right + dx, left + least.w, Math.min(1, left + most.w))
  if (grip.includes('n')) top = clampBetween(top + dy, Math.max(0, bottom - most.h), bottom - least.h)
  if (grip.includes('s')) bottom = clampBetween(bottom + dy, top + least.h, Math.min(1, top + most.h))
  return { x: left, y: top, w: right - left, h: bottom - top }
}

const gripAngles: Readonly<Record<Grip, number>> = {
  e: 0,
  se: 45,
  s: 90,
  sw: 135,
  w: 180,
  nw: 225,
  n: 270,
  ne: 315,
}
/**
 * The box's rotation is added, so the cursor points along the side as it is seen.
 */
export const gripCursor = (box: Frame, grip: Grip): string => directionCursor(gripAngles[grip] + box.rotate)
export const cropCursor = (full: Frame, grip: CropGrip): string => (grip === 'move' ? 'move' : gripCursor(full, grip))

/** What becomes of the picture when that part of it takes up the box. */
export function cropResult(box: Frame, crop: CropRect | null): PictureFrame {
  // The width is limited first, since the place on the canvas depends on the final size.
  const sized = clampWidthAroundCentre(box, smallestPicturePx, largestPicturePx)
  return { pos: toFractions(clampOnCanvas(sized, 'bleed')), size: sized.w / canvasWidth, crop }
}
