import { SingleFlight } from '../../../common/races.ts'

const minuteMs = 60_000
const healthyForMs = 30 * minuteMs
const outagePausesMs = [60, 120, 240].map((minutes) => minutes * minuteMs)
/** Without any answer it is rather this computer's connection, which comes back at any moment. */
export const silencePauseMs = minuteMs
const failuresBeforePause = 5
const missesBeforeRest = 2

export type PauseKind = 'youtube' | 'budget' | 'offline'

/**
 * Whether the platform still serves feeds. When it stops, one channel after the other would fail; the whole collection
 * rests instead, longer each time.
 */
export class PlatformHealth {
  pausedUntil = 0
  pauseKind: PauseKind = 'youtube'
  readonly probes = new SingleFlight<boolean>()
  #lastHealthy = 0
  #failures = 0
  /** The last question that failed got no answer at all. */
  #isSilent = false
  #pauses = 0
  /** How often a channel's feed was missing while others were fine. */
  readonly #misses = new Map<string, number>()
  #suspect: string | null = null

  isKnownHealthy(now: number): boolean {
    return now - this.#lastHealthy < healthyForMs
  }

  markHealthy(now: number): void {
    this.#lastHealthy = now
    this.#failures = 0
    this.#suspect = null
    this.#pauses = 0
  }

  /** The clock was set back by so much. */
  followClock(shiftMs: number): void {
    this.pausedUntil -= shiftMs
    this.#lastHealthy -= shiftMs
  }

  /** True once so many feeds failed in a row that it isn't the channels. */
  get isFailing(): boolean {
    return this.#failures >= failuresBeforePause
  }

  /** The status is null when no answer came. */
  countFailure(status: number | null): void {
    this.#failures += 1
    this.noteRefusal(status)
  }

  noteRefusal(status: number | null): void {
    this.#isSilent = status === null
  }

  /** A missing feed counts against its channel only when it comes after good ones. True when the channel shall rest. */
  isChannelMissing(channelId: string): boolean {
    if (this.#failures !== 1) return false
    const misses = (this.#misses.get(channelId) ?? 0) + 1
    this.#misses.set(channelId, misses)
    this.#suspect = channelId
    return misses >= missesBeforeRest
  }

  forgetMisses(channelId: string): void {
    this.#misses.delete(channelId)
  }

  /** Returns the channel that was wrongly suspected and may be checked again. */
  pause(until: number, kind: PauseKind): string | null {
    this.pausedUntil = until
    this.pauseKind = kind
    this.#failures = 0
    const suspect = this.#suspect
    this.#suspect = null
    if (suspect === null) return null
    const misses = (this.#misses.get(suspect) ?? 0) - 1
    if (misses > 0) this.#misses.set(suspect, misses)
    else this.#misses.delete(suspect)
    return misses < missesBeforeRest ? suspect : null
  }

  pauseForOutage(now: number): string | null {
    if (this.#isSilent) return this.pause(now + silencePauseMs, 'offline')
    const pauseMs = outagePausesMs[Math.min(this.#pauses, outagePausesMs.length - 1)] ?? 0
    this.#pauses += 1
    return this.pause(now + pauseMs, 'youtube')
  }
}
