import { iconPaths } from '../../kit/icon.tsx'

/** The colours that mean something on the search screen. */
export const searchTheme = {
  accent: '#c96442',
  own: '#1d6fa4',
  shared: '#c0392b',
  success: '#3f7d4a',
  warning: '#a8741a',
  muted: '#8a8170',
} as const

/** Stroked paths on a grid of 24 units, as the kit's. */
export const searchIcons = {
  ...iconPaths,
  search: 'M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13zM15.3 15.3L20 20',
  upload: 'M12 16V4.5M7 9l5-5 5 5M4.5 15v3.5A1.5 1.5 0 0 0 6 20h12a1.5 1.5 0 0 0 1.5-1.5V15',
  target: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 8.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7z',
  youtube:
    'M5.5 6h13A2.5 2.5 0 0 1 21 8.5v7a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 3 15.5v-7A2.5 2.5 0 0 1 5.5 6zM10.5 9.5v5l4-2.5z',
  clock: 'M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 7.5V12l3 2',
  alert: 'M12 4L2.8 19.5h18.4zM12 10v4.5M12 17.2v.01',
  layers: 'M12 4l8.5 4.5L12 13 3.5 8.5zM4 12.5l8 4.2 8-4.2M4 16.3l8 4.2 8-4.2',
} as const

const nameColours = [
  ...['#3b5bdb', '#7048e8', '#1f6f54', '#a61e4d', '#0b7285', '#5f3dc4'],
  ...['#e8590c', '#364fc7', '#1098ad', '#c0392b', '#2b8a3e', '#9c36b5'],
] as const

/** Every name has a colour of its own, which stands in for its picture. */
export function colorForName(name: string): string {
  let hash = 0
  for (let at = 0; at < name.length; at += 1) hash = (Math.imul(hash, 31) + name.charCodeAt(at)) >>> 0
  return nameColours[hash % nameColours.length] ?? nameColours[0]
}

/** A share of one in whole percent. */
export const toPercent = (share: number): number => Math.round(share * 100)

const barCount = 64

/** Bars of always the same heights for the same seed, as shares of their row. */
export function waveBars(seed: number): readonly number[] {
  let value = seed
  return Array.from({ length: barCount }, () => {
    value = (value * 9_301 + 49_297) % 233_280
    return 0.25 + (0.75 * value) / 233_280
  })
}

/** Which bars lie within the stretch of the original. */
export function isBarMatched(bar: number, [start, end]: readonly [number, number], length: number): boolean {
  const place = bar / barCount
  const from = length > 0 ? start / length : 0
  const width = length > 0 ? (end - start) / length : 0.2
  return place >= from && place <= from + width
}

/** A length for an original whose real one nobody knows. */
export const estimatedSourceDuration = ([, end]: readonly [number, number]): number =>
  Math.max(end * 1.5, end + 60, 120)
