import type { StyleProfile } from '../../office/state/style-profile.ts'

interface MovablePart {
  /** Which way the height counts. */
  readonly from: 'top' | 'bottom'
  /** How far up and down it may go, in per cent. */
  readonly span: readonly [min: number, max: number]
  readonly placeIn: (style: StyleProfile) => readonly [x: number, y: number]
  readonly placeAt: (x: number, y: number) => Partial<StyleProfile>
}

/** What the user drags about on the preview. */
export const movableParts = {
  title: {
    from: 'top',
    span: [0, 40],
    placeIn: (style) => [style.titleXPct, style.titlePosPct],
    placeAt: (titleXPct, titlePosPct) => ({ titleXPct, titlePosPct }),
  },
  mid: {
    from: 'top',
    span: [30, 95],
    placeIn: (style) => [style.midXPct, style.midPosPct],
    placeAt: (midXPct, midPosPct) => ({ midXPct, midPosPct }),
  },
  screenText: {
    from: 'bottom',
    span: [2, 90],
    placeIn: (style) => [style.screenXPct, style.screenPosPct],
    placeAt: (screenXPct, screenPosPct) => ({ screenXPct, screenPosPct }),
  },
  bottom: {
    from: 'bottom',
    span: [2, 45],
    placeIn: (style) => [style.bottomXPct, style.bottomPosPct],
    placeAt: (bottomXPct, bottomPosPct) => ({ bottomXPct, bottomPosPct }),
  },
  logo: {
    from: 'bottom',
    span: [0, 100],
    placeIn: (style) => [style.logoXPct, style.logoPosPct],
    placeAt: (logoXPct, logoPosPct) => ({ logoXPct, logoPosPct }),
  },
} as const satisfies Readonly<Record<string, MovablePart>>

export type MovableId = keyof typeof movableParts

const centre = 50
const snapPct = 3

/** Whole per cents inside the part's range; close to the middle means the middle. */
export function moveTo(id: MovableId, x: number, y: number): Partial<StyleProfile> {
  const { span, placeAt } = movableParts[id]
  const [min, max] = span
  const reachesCentre = min <= centre && centre <= max
  const placedY = Math.min(max, Math.max(min, Math.round(y)))
  return placeAt(snap(Math.min(100, Math.max(0, Math.round(x)))), reachesCentre ? snap(placedY) : placedY)
}

const snap = (place: number) => (Math.abs(place - centre) <= snapPct ? centre : place)

/** By so many per cent to the right and down, whichever way the part counts. */
export function moveBy(id: MovableId, from: readonly [number, number], right: number, down: number) {
  const [x, y] = from
  return moveTo(id, x + right, movableParts[id].from === 'top' ? y + down : y - down)
}

const arrows: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** What an arrow key does to the part; null for every other key. */
export function moveByKey(id: MovableId, style: StyleProfile, key: string, far: boolean): Partial<StyleProfile> | null {
  const arrow = arrows[key]
  if (!arrow) return null
  const step = far ? 5 : 1
  return moveBy(id, movableParts[id].placeIn(style), arrow[0] * step, arrow[1] * step)
}
