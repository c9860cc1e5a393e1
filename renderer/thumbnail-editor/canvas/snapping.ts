import {
  type ClampMode,
  type Corner,
  clampOnCanvas,
  cornerDirections,
  type Frame,
  normalizeAngle,
  rotatedBounds,
} from '../scene/geometry.ts'
import type { Point } from '../scene/scene.ts'
import { resizeAnchor } from './handles.ts'

/** What elements are drawn to while they are moved, resized and turned. */

export interface Guides {
  /** Places of upright lines. */
  readonly v: readonly number[]
  readonly h: readonly number[]
}

export const noGuides: Guides = { v: [], h: [] }
const fixedGuides: Guides = { v: [0, 64, 640, 1216, 1280], h: [0, 64, 360, 656, 720] }

export function guideLines(boxes: readonly Frame[]): Guides {
  const bounds = boxes.map(rotatedBounds)
  return {
    v: [...fixedGuides.v, ...bounds.flatMap(({ x, w }) => [x, x + w / 2, x + w])],
    h: [...fixedGuides.h, ...bounds.flatMap(({ y, h }) => [y, y + h / 2, y + h])],
  }
}

export interface Shift {
  readonly shift: number
  readonly line: number
}

/** The smallest shift that puts the start, the middle or the end on a line. */
function nearestGuide(start: number, extent: number, lines: readonly number[], threshold: number): Shift | null {
  let nearest: Shift | null = null
  for (const point of [start, start + extent / 2, start + extent]) {
    for (const line of lines) {
      const shift = line - point
      const isNearer = !nearest || Math.abs(shift) < Math.abs(nearest.shift)
      if (Math.abs(shift) <= threshold && isNearer) nearest = { shift, line }
    }
  }
  return nearest
}

interface MoveRules {
  /** Null moves freely. */
  readonly lines: Guides | null
  readonly threshold: number
  readonly mode: ClampMode
}

export function snapMove(
  box: Frame,
  target: Point,
  { lines, threshold, mode }: MoveRules,
): Point & { readonly guides: Guides } {
  const held = clampOnCanvas({ ...box, ...target }, mode)
  if (!lines) return { ...held, guides: noGuides }
  const bounds = rotatedBounds({ ...box, ...held })
  const across = nearestGuide(bounds.x, bounds.w, lines.v, threshold)
  const down = nearestGuide(bounds.y, bounds.h, lines.h, threshold)
  const shifted = { x: held.x + (across?.shift ?? 0), y: held.y + (down?.shift ?? 0) }
  const placed = clampOnCanvas({ ...box, ...shifted }, mode)
  // A line is shown only where the element really came to lie.
  return {
    ...placed,
    guides: {
      v: across && Math.abs(placed.x - shifted.x) < 0.5 ? [across.line] : [],
      h: down && Math.abs(placed.y - shifted.y) < 0.5 ? [down.line] : [],
    },
  }
}

export interface ResizeSnap {
  readonly scale: number
  readonly axis: 'x' | 'y'
  readonly line: number
  readonly guides: Guides
}

/** The scale near the given one at which the dragged corner lies on a line. Turned boxes are never drawn to one. */
export function snapResize(
  box: Frame,
  corner: Corner,
  scale: number,
  lines: Guides,
  threshold: number,
): ResizeSnap | null {
  if (box.rotate || box.w <= 0 || box.h <= 0) return null
  const anchor = resizeAnchor(box, corner)
  const reach = { x: cornerDirections[corner].x * box.w, y: cornerDirections[corner].y * box.h }
  let best: { readonly scale: number; readonly axis: 'x' | 'y'; readonly line: number; readonly gap: number } | null =
    null
  for (const axis of ['x', 'y'] as const) {
    for (const line of axis === 'x' ? lines.v : lines.h) {
      const atLine = (line - anchor[axis]) / reach[axis]
      const gap = Math.abs(atLine - scale) * Math.abs(reach[axis])
      if (atLine > 0 && gap <= threshold && (!best || gap < best.gap)) best = { scale: atLine, axis, line, gap }
    }
  }
  if (!best) return null
  const { scale: held, axis, line } = best
  const near = (places: readonly number[], at: number) => {
    const closest = places.toSorted((one, other) => Math.abs(one - at) - Math.abs(other - at))[0]
    return closest !== undefined && Math.abs(closest - at) <= 0.5 ? [closest] : []
  }
  const guides = {
    v: near(lines.v, anchor.x + reach.x * held),
    h: near(lines.h, anchor.y + reach.y * held),
  }
  return { scale: held, axis, line, guides }
}

/** Whole steps, or whole degrees that are drawn to the eight main directions. */
export function snapAngle(degrees: number, by: { readonly step: number } | { readonly magnet: number }): number {
  const angle = normalizeAngle(degrees)
  if ('step' in by) return normalizeAngle(Math.round(angle / by.step) * by.step)
  const main = Math.round(angle / 45) * 45
  return normalizeAngle(Math.abs(angle - main) <= by.magnet ? main : Math.round(angle))
}
