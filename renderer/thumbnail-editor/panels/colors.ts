/** Colours as "#RRGGBB", and as hue, saturation and value while they are being chosen. */

export interface Hsv {
  /** 0 to 360. */
  readonly h: number
  /**
   * Saturation and value both run from 0 to 1.
   */
  readonly s: number
  readonly v: number
}

type Rgb = readonly [red: number, green: number, blue: number]

/**
 * Takes three or six digits, with or without "#", and ignores spaces around them: "fa3" becomes
 * "#FFAA33". Anything else gives null.
 */
export function parseHexColor(text: string): string | null {
  const digits = /^#?([0-9a-f]{6}|[0-9a-f]{3})$/i.exec(text.trim())?.[1]
  if (!digits) return null
  const full = digits.length === 3 ? [...digits].map((digit) => digit + digit).join('') : digits
  return `#${full.toUpperCase()}`
}

function hexToRgb(text: string): Rgb | null {
  const code = parseHexColor(text)
  if (!code) return null
  const channel = (at: number) => Number.parseInt(code.slice(at, at + 2), 16)
  return [channel(1), channel(3), channel(5)]
}

function rgbToHex(rgb: Rgb): string {
  // Rounded and held within 0 to 255, then padded, so that 5 becomes "05" and the code keeps its
  // six digits.
  const digits = rgb.map((channel) =>
    Math.min(255, Math.max(0, Math.round(channel)))
      .toString(16)
      .padStart(2, '0'),
  )
  return `#${digits.join('').toUpperCase()}`
}

function rgbToHsv(rgb: Rgb): Hsv {
  const [r, g, b] = [rgb[0] / 255, rgb[1] / 255, rgb[2] / 255]
  const v = Math.max(r, g, b)
  const d = v - Math.min(r, g, b)
  const s = v === 0 ? 0 : d / v
  // A grey has no hue, and the division below would be by zero.
  if (d === 0) return { h: 0, s, v }
  // The red case can be negative: #FF0080 gives about -0.5, which the next line turns from -30
  // into about 330 degrees.
  const sixth = v === r ? ((g - b) / d) % 6 : v === g ? (b - r) / d + 2 : (r - g) / d + 4
  return { h: (60 * sixth + 360) % 360, s, v }
}

function hsvToRgb({ h, s, v }: Hsv): Rgb {
  // Brings any finite hue into 0 up to but not including 6: 360 becomes 0 and -30 becomes 5.5. The
  // whole part picks the sector below.
  const sixth = (((h % 360) + 360) % 360) / 60
  const chroma = v * s
  const second = chroma * (1 - Math.abs((sixth % 2) - 1))
  // Added to all three channels, which lifts the greatest one to v.
  const rest = v - chroma
  const sectors: readonly Rgb[] = [
    [chroma, second, 0],
    [second, chroma, 0],
    [0, chroma, second],
    [0, second, chroma],
    [second, 0, chroma],
    [chroma, 0, second],
  ]
  const [r, g, b] = sectors[Math.floor(sixth)] ?? [0, 0, 0]
  return [(r + rest) * 255, (g + rest) * 255, (b + rest) * 255]
}

export function hexToHsv(text: string): Hsv {
  const rgb = hexToRgb(text)
  // Text that is no colour counts as black.
  return rgb ? rgbToHsv(rgb) : { h: 0, s: 0, v: 0 }
}

export const hsvToHex = (color: Hsv): string => rgbToHex(hsvToRgb(color))

export const textColorPresets = [
  { name: '노랑', color: '#FFE14A' },
  { name: '흰색', color: '#FFFFFF' },
  { name: '빨강', color: '#FF5A4F' },
  { name: '검정', color: '#101014' },
] as const
