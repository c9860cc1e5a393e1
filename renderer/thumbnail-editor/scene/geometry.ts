import { canvasHeight, canvasWidth, type ElementBox, type Point, type Size } from './scene.ts'

/** Turned boxes, and what keeps them on the canvas. */

export type Frame = Point & Size & { readonly rotate: number }

export const corners = ['nw', 'ne', 'se', 'sw'] as const
export type Corner = (typeof corners)[number]

/** From the middle of a box to its corner. */
export const cornerDirections: Readonly<Record<Corner, Point>> = {
  nw: { x: -1, y: -1 },
  ne: { x: 1, y: -1 },
  se: { x: 1, y: 1 },
  sw: { x: -1, y: 1 },
}
export const oppositeCorner: Readonly<Record<Corner, Corner>> = { nw: 'se', ne: 'sw', se: 'nw', sw: 'ne' }

export function rotatePoint({ x, y }: Point, centre: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180
  const [dx, dy] = [x - centre.x, y - centre.y]
  return {
    x: centre.x + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: centre.y + dx * Math.sin(angle) + dy * Math.cos(angle),
  }
}

export const boxCentre = ({ x, y, w, h }: Point & Size): Point => ({ x: x + w / 2, y: y + h / 2 })

export function cornerPoint(box: Frame, corner: Corner): Point {
  const centre = boxCentre(box)
  const { x, y } = cornerDirections[corner]
  return rotatePoint({ x: centre.x + (x * box.w) / 2, y: centre.y + (y * box.h) / 2 }, centre, box.rotate)
}

export const boxCorners = (box: Frame): readonly Point[] => corners.map((corner) => cornerPoint(box, corner))

/** The upright rectangle around the turned box. */
export function rotatedBounds(box: Frame): Point & Size {
  const points = boxCorners(box)
  const [xs, ys] = [points.map((point) => point.x), points.map((point) => point.y)]
  const [x, y] = [Math.min(...xs), Math.min(...ys)]
  return { x, y, w: Math.max(...xs) - x, h: Math.max(...ys) - y }
}

/** Where the point lies in the box's own frame: from 0 to 1 inside. */
export function toBoxFraction(box: Frame, point: Point): Point {
  const { x, y } = rotatePoint(point, boxCentre(box), -box.rotate)
  return { x: (x - box.x) / box.w, y: (y - box.y) / box.h }
}

export function fromBoxFraction(box: Frame, { x, y }: Point): Point {
  return rotatePoint({ x: box.x + x * box.w, y: box.y + y * box.h }, boxCentre(box), box.rotate)
}

/** The angle as one above -180 and up to 180. */
export function normalizeAngle(degrees: number): number {
  const turned = ((degrees % 360) + 360) % 360
  return turned > 180 ? turned - 360 : turned
}

export const angleTo = (centre: Point, point: Point): number =>
  (Math.atan2(point.y - centre.y, point.x - centre.x) * 180) / Math.PI

export const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y)

/** A range that is empty gives its low end. */
export const clampBetween = (value: number, low: number, high: number): number =>
  Math.min(Math.max(value, low), Math.max(low, high))

/** Texts and the logo stay whole; pictures may bleed off the canvas as long as some of them can be grabbed. */
export type ClampMode = 'inside' | 'bleed'

export function clampOnCanvas(box: Frame, mode: ClampMode, visible = 48): Point {
  const bounds = rotatedBounds(box)
  const held = (start: number, extent: number, size: number) => {
    if (mode === 'inside') return extent >= size ? (size - extent) / 2 : clampBetween(start, 0, size - extent)
    const shown = Math.min(visible, extent)
    return clampBetween(start, shown - extent, size - shown)
  }
  return {
    x: box.x + held(bounds.x, bounds.w, canvasWidth) - bounds.x,
    y: box.y + held(bounds.y, bounds.h, canvasHeight) - bounds.y,
  }
}

export function clampWidthAroundCentre<Box extends Frame>(box: Box, smallest: number, largest: number): Box {
  const w = clampBetween(box.w, smallest, largest)
  if (w === box.w) return box
  const h = (box.h * w) / box.w
  const centre = boxCentre(box)
  return { ...box, x: centre.x - w / 2, y: centre.y - h / 2, w, h }
}

const hitSlack = 8

export function boxContains(box: Frame, point: Point): boolean {
  const { x, y } = rotatePoint(point, boxCentre(box), -box.rotate)
  return (
    x >= box.x - hitSlack && x <= box.x + box.w + hitSlack && y >= box.y - hitSlack && y <= box.y + box.h + hitSlack
  )
}

/** The front-most box under the point that may be hit. */
export function topmostAt(
  boxes: readonly ElementBox[],
  point: Point,
  accept: (box: ElementBox) => boolean = () => true,
): ElementBox | null {
  return boxes.findLast((box) => boxContains(box, point) && accept(box)) ?? null
}

/** Every box under the point, the front-most first. */
export const allAt = (boxes: readonly ElementBox[], point: Point): readonly ElementBox[] =>
  boxes.filter((box) => boxContains(box, point)).reverse()
