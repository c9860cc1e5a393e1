/*
 * Converts subtitle colours between hexadecimal text and hue, saturation and lightness, and makes
 * palette colours from a hue and a lightness. Text is normalised before it is taken apart, and
 * unreadable text becomes a fixed starting colour instead of an error. The palette goes the other
 * way, with one saturation and a limited lightness.
 */
import { numberOrNull } from '../json-shape.ts'
import { held, rounded } from './logo-place.ts'

export const defaultSubtitleColor = '#FFFFFF'
export const defaultVoiceSubtitleColor = '#FFD84D'

export const paletteSaturation = 0.9
export const minPaletteLightness = 0.15
export const maxPaletteLightness = 0.9
const paletteStartLightness = 0.55

/**
 * Hue in degrees, the other two as fractions from 0 to 1.
 */
export type Hsl = readonly [hue: number, saturation: number, lightness: number]

/** "#RRGGBB", or null for everything that isn't six hexadecimal digits. */
export function normalizeHexColor(value: unknown): string | null {
  const digits = typeof value === 'string' ? /^#?([0-9a-f]{6})$/i.exec(value.trim())?.[1] : undefined
  return digits ? `#${digits.toUpperCase()}` : null
}

export function hexToHsl(color: string): Hsl {
  const hex = normalizeHexColor(color)
  if (!hex) return [0, paletteSaturation, paletteStartLightness]
  const channel = (start: number) => Number.parseInt(hex.slice(start, start + 2), 16) / 255
  const [red, green, blue] = [channel(1), channel(3), channel(5)]
  const [most, least] = [Math.max(red, green, blue), Math.min(red, green, blue)]
  const lightness = (most + least) / 2
  const chroma = most - least
  // Greys have no hue, and the divisions below would be by zero. Black and white leave here too.
  if (chroma === 0) return [0, 0, rounded(lightness, 3)]
  const saturation = chroma / (1 - Math.abs(2 * lightness - 1))
  const sixths = () => {
    // Negative when blue exceeds green: #FF0080 gives about -30 degrees, which the last line turns
    // into 330.
    if (red === most) return ((green - blue) / chroma) % 6
    return green === most ? (blue - red) / chroma + 2 : (red - green) / chroma + 4
  }
  const degrees = Math.round(sixths() * 60)
  return [(degrees + 360) % 360, rounded(saturation, 3), rounded(lightness, 3)]
}

export function hslToHex(hue: number, saturation: number, lightness: number): string {
  // The remainder keeps the sign in JavaScript, so a second turn brings -30 to 330.
  const degrees = ((hue % 360) + 360) % 360
  const chroma = (1 - Math.abs(2 * lightness - 1)) * saturation
  const other = chroma * (1 - Math.abs(((degrees / 60) % 2) - 1))
  const base = lightness - chroma / 2
  const bySixth = [
    [chroma, other, 0],
    [other, chroma, 0],
    [0, chroma, other],
    [0, other, chroma],
    [other, 0, chroma],
    [chroma, 0, other],
  ] as const
  // One row for each 60 degrees, listing red, green and blue before the common base is added.
  const channels = bySixth[Math.min(5, Math.floor(degrees / 60))] ?? bySixth[0]
  // For hue 0, saturation 0.9 and lightness 0.5 the base is 0.05: 0.95 becomes F2, and 0.05
  // becomes 13, padded to 0D.
  const digits = channels.map((channel) =>
    Math.round((channel + base) * 255)
      .toString(16)
      .padStart(2, '0'),
  )
  return `#${digits.join('')}`.toUpperCase()
}

/** A colour of the palette: lively, and never quite black or white. */
export function paletteColor(hue: number, lightness: number): string {
  const light = held(numberOrNull(lightness) ?? paletteStartLightness, minPaletteLightness, maxPaletteLightness)
  return hslToHex(numberOrNull(hue) ?? 0, paletteSaturation, light)
}
