import {
  boxCentre,
  type Corner,
  cornerDirections,
  cornerPoint,
  corners,
  distance,
  type Frame,
  oppositeCorner,
  rotatePoint,
} from '../scene/geometry.ts'
import { canvasHeight, canvasWidth, type Point, type Size } from '../scene/scene.ts'

/** The handles of the selected element. What the user feels is fixed in pixels of the screen and divided by its scale. */

export const handleRadiusPx = 11
export const rotateDistancePx = 26
const smallestScale = 0.02

export interface RotateHandle {
  readonly at: Point
  readonly stem: Point
}

/** Above the box, or below it where the canvas ends. */
export function rotateHandle(box: Frame, reach: number): RotateHandle {
  const centre = boxCentre(box)
  const onSide = (side: -1 | 1): RotateHandle => {
    const point = (away: number) =>
      rotatePoint({ x: centre.x, y: centre.y + side * (box.h / 2 + away) }, centre, box.rotate)
    return { stem: point(0), at: point(reach) }
  }
  const [above, below] = [onSide(-1), onSide(1)]
  return !isOnCanvas(above.at) && isOnCanvas(below.at) ? below : above
}

const isOnCanvas = ({ x, y }: Point): boolean => x >= 0 && x <= canvasWidth && y >= 0 && y <= canvasHeight

export type Handle = 'rotate' | Corner

export function handleAt(box: Frame, point: Point, radius: number, reach: number): Handle | null {
  if (distance(rotateHandle(box, reach).at, point) <= radius) return 'rotate'
  return corners.find((corner) => distance(cornerPoint(box, corner), point) <= radius) ?? null
}

/** Small elements keep a middle that can be dragged. */
export const handleRadius = ({ w, h }: Size, scale: number): number =>
  Math.min(handleRadiusPx, (Math.min(w, h) * scale) / 3) / scale

const cursors = ['ew-resize', 'nwse-resize', 'ns-resize', 'nesw-resize'] as const

/** For something that is dragged in the direction of the angle. */
export function directionCursor(degrees: number): string {
  const index = Math.round(degrees / 45) % 4
  return cursors[(index + 4) % 4] ?? 'ew-resize'
}

const cornerAngles: Readonly<Record<Corner, number>> = { se: 45, sw: 135, nw: 225, ne: 315 }
export const cornerCursor = (box: Frame, corner: Corner): string => directionCursor(cornerAngles[corner] + box.rotate)

export const resizeAnchor = (box: Frame, corner: Corner): Point => cornerPoint(box, oppositeCorner[corner])

/** The pointer, seen along the diagonal of the box. */
export function resizeScale(box: Frame, corner: Corner, point: Point): number {
  const anchor = resizeAnchor(box, corner)
  const dragged = cornerPoint(box, corner)
  const [dx, dy] = [dragged.x - anchor.x, dragged.y - anchor.y]
  const length = dx * dx + dy * dy
  if (length <= 0) return 1
  return Math.max(smallestScale, ((point.x - anchor.x) * dx + (point.y - anchor.y) * dy) / length)
}

/** Top left of a box of that size whose corner opposite the dragged one stays where it is. */
export function placeAtAnchor({ w, h }: Size, degrees: number, corner: Corner, anchor: Point): Point {
  const direction = cornerDirections[oppositeCorner[corner]]
  const toAnchor = rotatePoint({ x: (direction.x * w) / 2, y: (direction.y * h) / 2 }, { x: 0, y: 0 }, degrees)
  return { x: anchor.x - toAnchor.x - w / 2, y: anchor.y - toAnchor.y - h / 2 }
}
