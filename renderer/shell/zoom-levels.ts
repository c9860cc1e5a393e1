/** The window's zoom as the service process reports it; the factor is 1.2 raised to the level. */
export interface ZoomState {
  readonly level: number
  readonly factor: number
}

export const zoomStep = 0.5
export const zoomMinLevel = -3
export const zoomMaxLevel = 4
/** Levels that differ by less are the same. */
export const zoomEpsilon = 0.000001

function zoomFactorOf(level: number): number {
  return 1.2 ** level
}

export function zoomPercentOf(level: number): number {
  return Math.round(zoomFactorOf(level) * 100)
}

/** How far the closed island is pushed out of the window: the height of its controls. */
export const islandClosedOffset = -46
/** A grip that moved less than this was pressed, not dragged. */
const islandClickSlop = 4

export function clampIslandOffset(offset: number): number {
  return Math.min(0, Math.max(islandClosedOffset, offset))
}

/** Whether the island is open once its grip is let go. */
export function islandOpenAfterDrag(wasOpen: boolean, travel: number): boolean {
  if (Math.abs(travel) < islandClickSlop) return !wasOpen
  return clampIslandOffset((wasOpen ? 0 : islandClosedOffset) + travel) > islandClosedOffset / 2
}
