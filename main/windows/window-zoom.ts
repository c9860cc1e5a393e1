import type { Call } from '../operations.ts'

/** Half steps from −3 to 4; anything that is no number is the original size. */
export function snapZoomLevel(level: unknown): number {
  if (typeof level !== 'number' || !Number.isFinite(level)) return 0
  return Math.min(4, Math.max(-3, Math.round(level * 2) / 2)) + 0
}

export interface ZoomInfo {
  readonly level: number
  readonly factor: number
}

function zoomInfo(level: number): ZoomInfo {
  return { level, factor: 1.2 ** level }
}

export const zoomOperations = {
  zoomGet: async ({ window }: Call) => zoomInfo(await window.getZoomLevel()),
  zoomSet: async ({ window }: Call, level: number) => {
    await window.setZoomLevel(snapZoomLevel(level))
    return zoomInfo(await window.getZoomLevel())
  },
}
