/*
 * Turns the softness of each side, a share from 0 to 1, into grips to draw and hit, and turns
 * drags of those grips back into softness. A share of 1 reaches from the edge to the middle, so
 * the inner shapes halve it and a drag doubles the movement again. Round pictures have a single
 * ring in place of sides and go by the largest share. Shapes and drags count in fractions of the
 * picture's box; only the hit test and the cursor need the box itself.
 */
import { angleTo, distance, type Frame, fromBoxFraction, toBoxFraction } from '../scene/geometry.ts'
import {
  clamp,
  type FeatherSides,
  featherSideNames,
  largestFeather,
  noFeather,
  type Point,
  type StickerShape,
} from '../scene/scene.ts'
import { type Grip, gripCursor, gripPlaces, grips } from './crop.ts'
import { directionCursor } from './handles.ts'

/** Soft edges are pulled inwards from the sides of a picture, or from the rim of a round one. */

export type FeatherGrip = Grip | 'ring'

interface Softened {
  readonly feather: FeatherSides
  readonly shape: StickerShape
}

/** Relative size of the sharp part of a round picture. */
export const innerRadius = (feather: FeatherSides): number => 1 - largestFeather(feather) / 2

/** The sharp part of a picture with sides, as fractions of its box. */
export const innerRect = ({ top, right, bottom, left }: FeatherSides) => ({
  left: left / 2,
  top: top / 2,
  right: 1 - right / 2,
  bottom: 1 - bottom / 2,
})

/**
 * Distance from the centre with the rim at 1, whatever the proportions of the box: (1, 0.5) gives
 * 1 and a corner about 1.41.
 */
const rimDistance = ({ x, y }: Point): number => Math.hypot((x - 0.5) / 0.5, (y - 0.5) / 0.5)

/** As fractions of the picture's box. */
export function featherGrips({ feather, shape }: Softened): readonly (readonly [FeatherGrip, Point])[] {
  // The one grip lies to the right of the centre: a feather of 0.5 leaves a radius of 0.75, which
  // puts it at x 0.875.
  if (shape === 'circle') return [['ring', { x: 0.5 + innerRadius(feather) / 2, y: 0.5 }]]
  const { left, top, right, bottom } = innerRect(feather)
  return grips.map((grip) => {
    const { x, y } = gripPlaces[grip]
    return [grip, { x: left + x * (right - left), y: top + y * (bottom - top) }]
  })
}

/**
 * Grips win over the lines between them, and lines react only within 0.7 of the radius. The point
 * and the radius are in the units of the box.
 */
export function featherGripAt(box: Frame, softened: Softened, point: Point, radius: number): FeatherGrip | null {
  const grip = featherGrips(softened).find(([, at]) => distance(fromBoxFraction(box, at), point) <= radius)
  if (grip) return grip[0]
  const edge = radius * 0.7
  const { x, y } = toBoxFraction(box, point)
  if (softened.shape === 'circle') {
    const away = Math.abs(rimDistance({ x, y }) - innerRadius(softened.feather))
    return (away * Math.min(box.w, box.h)) / 2 <= edge ? 'ring' : null
  }
  const { left, top, right, bottom } = innerRect(softened.feather)
  // Without these two checks a side would also react far beyond its ends, where no line is drawn.
  const isBeside = y * box.h >= top * box.h - edge && y * box.h <= bottom * box.h + edge
  const isAlong = x * box.w >= left * box.w - edge && x * box.w <= right * box.w + edge
  if (isBeside && Math.abs(x - left) * box.w <= edge) return 'w'
  if (isBeside && Math.abs(x - right) * box.w <= edge) return 'e'
  if (isAlong && Math.abs(y - top) * box.h <= edge) return 'n'
  return isAlong && Math.abs(y - bottom) * box.h <= edge ? 's' : null
}

const allSides = (value: number): FeatherSides => ({ top: value, right: value, bottom: value, left: value })
const sidesOfGrip = { n: 'top', e: 'right', s: 'bottom', w: 'left' } as const

const sidesOf = (grip: Grip) => [...grip].map((letter) => sidesOfGrip[letter as keyof typeof sidesOfGrip])

/** Points are fractions of the picture's box. Half of it makes a side soft from its edge to the middle. */
export function featherDrag(
  start: FeatherSides,
  grip: FeatherGrip,
  from: Point,
  to: Point,
  together: boolean,
): FeatherSides {
  const share = (value: number) => clamp(value, 0, 1)
  // The radius shrinks by half the feather, so pulling the ring in by 0.2 of the rim distance adds
  // 0.4.
  if (grip === 'ring') return allSides(share(largestFeather(start) - (rimDistance(to) - rimDistance(from)) / 0.5))
  const [dx, dy] = [(to.x - from.x) / 0.5, (to.y - from.y) / 0.5]
  // Inwards counts as positive on each side, hence the minus for right and bottom.
  const pulled = { top: dy, right: -dx, bottom: -dy, left: dx }
  const changed = sidesOf(grip).map((side) => [side, share(start[side] + pulled[side])] as const)
  // A corner changes two sides, and the larger result goes to all four: 0.4 and 0.2 become 0.4
  // everywhere.
  if (together) return allSides(Math.max(...changed.map(([, value]) => value)))
  return { ...start, ...Object.fromEntries(changed) }
}

export function featherCursor(box: Frame, grip: FeatherGrip, at: Point): string {
  if (grip !== 'ring') return gripCursor(box, grip)
  const centre = { x: 0, y: 0 }
  // Measured in lengths of the box, as fractions would give a wrong direction when it isn't
  // square.
  return directionCursor(angleTo(centre, { x: (at.x - 0.5) * box.w, y: (at.y - 0.5) * box.h }) + box.rotate)
}

const sideArrows = { top: '▲', right: '▶', bottom: '▼', left: '◀' } as const
const percentText = (value: number) => `${Math.round(value * 100)}%`

/** Beside the pointer while a side is pulled. */
export function featherBadge(feather: FeatherSides, grip: FeatherGrip, together: boolean): string {
  if (grip === 'ring') return `둘레 ${percentText(largestFeather(feather))}`
  if (together) return `네 변 ${percentText(largestFeather(feather))}`
  return sidesOf(grip)
    .map((side) => `${sideArrows[side]} ${percentText(feather[side])}`)
    .join(' ')
}

/** What is soft about a picture; null when nothing is. */
export function featherSummary({ feather, shape }: Softened): string | null {
  const largest = largestFeather(feather)
  if (largest === 0) return null
  if (shape === 'circle') return `둘레 ${percentText(largest)}`
  if (featherSideNames.every((side) => feather[side] === largest)) return `네 변 ${percentText(largest)}`
  return featherSideNames
    .filter((side) => feather[side] > 0)
    .map((side) => `${sideArrows[side]} ${percentText(feather[side])}`)
    .join(' · ')
}

/** Two decimals are as much as anybody can see. */
export function roundedFeather(feather: FeatherSides): FeatherSides {
  const round = (value: number) => Math.round(value * 100) / 100
  return {
    ...noFeather,
    ...Object.fromEntries(featherSideNames.map((side) => [side, round(feather[side])])),
  }
}
