import { clockText } from '../../../common/search/clock-text.ts'

/** "1:05 – 1:12" */
export const rangeText = ([start, end]: readonly [number, number]): string => `${clockText(start)} – ${clockText(end)}`
