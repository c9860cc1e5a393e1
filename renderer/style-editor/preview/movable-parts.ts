import { arrowStep } from '../../kit/fields/arrow-step.ts'
import { clampRound } from '../span.ts'
import type { StyleProfile } from '../style-profile.ts'

/** What the user drags about on the preview: which way its height counts, and how far up and down it may go. */
export const movableParts = {
  title: { from: 'top', span: [0, 40], x: 'titleXPct', y: 'titlePosPct' },
  mid: { from: 'top', span: [30, 95], x: 'midXPct', y: 'midPosPct' },
  screenText: { from: 'bottom', span: [2, 90], x: 'screenXPct', y: 'screenPosPct' },
  bottom: { from: 'bottom', span: [2, 45], x: 'bottomXPct', y: 'bottomPosPct' },
  logo: { from: 'bottom', span: [0, 100], x: 'logoXPct', y: 'logoPosPct' },
} as const

export type MovableId = keyof typeof movableParts

type Part = (typeof movableParts)[MovableId]
type Move = Partial<Pick<StyleProfile, Part['x' | 'y']>>

const centre = 50
const snapPct = 3

/** The part's centre in per cent of the frame, the height counted its own way. */
export function placeOf(id: MovableId, style: StyleProfile): readonly [x: number, y: number] {
  const { x, y } = movableParts[id]
  return [style[x], style[y]]
}

/** Whole per cents inside the part's range; close to the middle means the middle. */
export function moveTo(id: MovableId, x: number, y: number): Move {
  const part = movableParts[id]
  const [min, max] = part.span
  const reachesCentre = min <= centre && centre <= max
  const placedY = clampRound(y, part.span)
  return { [part.x]: snap(clampRound(x, [0, 100])), [part.y]: reachesCentre ? snap(placedY) : placedY }
}

const snap = (place: number) => (Math.abs(place - centre) <= snapPct ? centre : place)

/** By so many per cent to the right and down, whichever way the part counts. */
export function moveBy(id: MovableId, from: readonly [number, number], right: number, down: number): Move {
  const [x, y] = from
  return moveTo(id, x + right, movableParts[id].from === 'top' ? y + down : y - down)
}

/** What an arrow key does to the part; null for every other key. */
export function moveByKey(id: MovableId, style: StyleProfile, key: string, far: boolean): Move | null {
  const arrow = arrowStep(key)
  if (!arrow) return null
  const step = far ? 5 : 1
  return moveBy(id, placeOf(id, style), arrow[0] * step, arrow[1] * step)
}
