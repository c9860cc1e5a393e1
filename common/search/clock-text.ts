/*
 * Splits seconds into clock parts and pads each one after the first.
 */
import { twoDigits } from '../local-time-stamps.ts'

/** A place in a video: "1:05", "1:02:05". */
export function clockText(seconds: number): string {
  // Negative input becomes 0, and 65.9 drops to 65, giving "1:05".
  const whole = Math.max(0, Math.floor(seconds))
  const hours = Math.floor(whole / 3_600)
  const minutes = Math.floor((whole % 3_600) / 60)
  const rest = twoDigits(whole % 60)
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`
}
