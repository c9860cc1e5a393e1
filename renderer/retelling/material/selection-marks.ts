import type { Zone } from '../short-desk.ts'

const mark = 'data-selection-zone'

/** Marks what a press may touch without ending the zone's selection. */
export const selectionZone = (zone: Zone) => ({ [mark]: zone })

export function isInSelectionZone(target: EventTarget | null, zone: Zone): boolean {
  return target instanceof Element && target.closest(`[${mark}="${zone}"]`) !== null
}
