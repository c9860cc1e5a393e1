import type { Timer, Timers } from '../../common/races.ts'

/** Tells the account service that a video was made after this one. */
export type MarkRemade = (address: string, owner: string) => Promise<void>

interface UntoldVideo {
  readonly address: string
  readonly owner: string
  /** Nobody is asked for ever. */
  readonly until: number
}

const retryPeriodMs = 5 * 60_000
const longestMs = 86_400_000

/**
 * Goes on telling what couldn't be told while the connection was gone. A video that seems to be waiting for its maker
 * would be made, and paid for, once more. Fails like the first attempt.
 */
export function persistentMarks(mark: MarkRemade, timers: Timers): MarkRemade {
  const untold = new Map<string, UntoldVideo>()
  let clock: Timer | null = null

  const tell = async (video: UntoldVideo) => {
    const key = JSON.stringify([video.owner, video.address])
    untold.set(key, video)
    await mark(video.address, video.owner)
    if (untold.get(key) === video) untold.delete(key)
  }
  const tellAgain = () => {
    for (const [key, video] of untold) {
      if (video.until < timers.now()) untold.delete(key)
      else void tell(video).catch(() => undefined)
    }
    if (untold.size > 0) return
    clock?.cancel()
    clock = null
  }
  return async (address, owner) => {
    try {
      await tell({ address, owner, until: timers.now() + longestMs })
    } catch (error) {
      clock ??= timers.every(retryPeriodMs, tellAgain)
      throw error
    }
  }
}
