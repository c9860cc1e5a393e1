/** Everything that sizes a longform script follows from the one target length in minutes. */

export const defaultTargetMinutes = 12
const minutesRange = [3, 40] as const
const linesPerMinute = { min: 8.3, max: 9.6 }
/** Voice clips of the people in the source, for an episode of twelve minutes. */
const reference = { minutes: 12, clips: [50, 70], voiceMinutes: [4, 6] } as const

/** Narration lines that the script must have. */
export interface LengthTarget {
  readonly min: number
  readonly max: number
  readonly minutes: number
}

export interface ClipBudget {
  readonly clipsMin: number
  readonly clipsMax: number
  readonly minutesMin: number
  readonly minutesMax: number
  readonly minutes: number
}

export function clampTargetMinutes(value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) return defaultTargetMinutes
  const [least, most] = minutesRange
  return Math.min(most, Math.max(least, Math.round(value)))
}

export function lengthTargets(targetMinutes?: number | null): LengthTarget {
  const minutes = clampTargetMinutes(targetMinutes)
  return {
    min: Math.round(minutes * linesPerMinute.min),
    max: Math.round(minutes * linesPerMinute.max),
    minutes,
  }
}

export function clipBudget(targetMinutes?: number | null): ClipBudget {
  const minutes = clampTargetMinutes(targetMinutes)
  const share = minutes / reference.minutes
  const toHalfMinutes = (value: number) => Math.round(2 * value * share) / 2
  const [fewest, most] = reference.clips
  const [shortest, longest] = reference.voiceMinutes
  return {
    clipsMin: Math.round(fewest * share),
    clipsMax: Math.round(most * share),
    minutesMin: toHalfMinutes(shortest),
    minutesMax: toHalfMinutes(longest),
    minutes,
  }
}

/** "약 12분" */
export function aboutMinutesText(seconds: number): string {
  return `약 ${Math.max(1, Math.round(seconds / 60))}분`
}
