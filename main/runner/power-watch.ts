/*
 * Ties the computer's power to the runner's work in two independent ways. Starts and ends of heavy
 * jobs drive one display blocker, which is let go a minute after the last job, while power events
 * are logged beside it. Separately, a periodic timer and a delayed timer after each resume trigger
 * maintenance. Both functions subscribe at once and return a function that undoes their
 * subscriptions and timers, which the caller has to keep.
 */
import { endAll } from '../../common/end-all.ts'
import { SingleFlight, type Timer, type Timers } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import type { DisplayBlocker, Power } from '../platform/platform.ts'
import type { HeavyJobs } from './heavy-jobs.ts'

const displaySleepReleaseDelayMs = 60_000
const startLimitMs = 1_000
const maintainPeriodMs = 30 * 60_000
const maintainAfterResumeMs = 20_000

/** Keeps the display awake while heavy jobs run, and logs what the computer's power does. Returns the stop function. */
export function watchPower(options: {
  readonly power: Power
  readonly heavyJobs: HeavyJobs
  readonly timers: Timers
  readonly log: Logger
}): () => void {
  const { power, heavyJobs, timers, log } = options
  let blocker: DisplayBlocker | null = null
  let heldSince = 0
  let releaseTimer: Timer | null = null
  let suspendedAt: number | null = null

  const holdDisplayAwake = () => {
    // A release still waiting from an earlier job would otherwise end the hold in the middle of
    // this one.
    releaseTimer?.cancel()
    releaseTimer = null
    // A blocker that has ended by itself is not active, so the next job start asks for a new one.
    if (blocker?.active) return
    try {
      blocker = power.keepDisplayAwake()
      heldSince = timers.now()
      // Remembers this very blocker: by the time of the check another may have replaced it, or it
      // may have been released on purpose, and then its end is no failure to report.
      const started = blocker
      // The program that does it may be missing, or refuse; it says so by ending.
      timers.after(startLimitMs, () => {
        const data = { pending: heavyJobs.pendingHeavyJobs }
        if (started.active) log.info('prod-activity', '[power] 제작 중 절전 방지 켬', data)
        else if (started === blocker) log.warn('prod-activity', '[power] 절전 방지를 켜지 못했어요', data)
      })
    } catch (error) {
      blocker = null
      log.warn('prod-activity', '[power] 절전 방지를 켜지 못했어요', { error: String(error) })
    }
  }
  const releaseDisplaySleep = () => {
    const held = blocker
    // Cleared before the release, so that even a release that throws leaves no stale blocker
    // behind.
    blocker = null
    try {
      held?.release()
    } catch {
      // The system has taken it back already.
    }
  }
  const scheduleDisplaySleepRelease = () => {
    // The count has already been lowered when the end listeners run, so 0 means that this was the
    // last job.
    if (heavyJobs.pendingHeavyJobs > 0 || !blocker) return
    releaseTimer?.cancel()
    // Jobs often follow each other closely; one blocker serves them all.
    releaseTimer = timers.after(displaySleepReleaseDelayMs, () => {
      releaseTimer = null
      if (heavyJobs.pendingHeavyJobs > 0 || !blocker) return
      releaseDisplaySleep()
      // The time includes the delay before the release: a single job of 5 s is logged as 65.
      log.info('prod-activity', '[power] 절전 방지 끔', { heldSeconds: seconds(timers.now() - heldSince) })
    })
  }

  const stops = [
    heavyJobs.onHeavyJobStart(holdDisplayAwake),
    heavyJobs.onHeavyJobEnd(scheduleDisplaySleepRelease),
    power.on('suspend', (at) => {
      suspendedAt = at
      log.warn('prod-activity', '[power] 절전 진입', { pending: heavyJobs.pendingHeavyJobs, awake: blocker !== null })
    }),
    power.on('resume', (at) => {
      // Null when no suspend was seen since the last resume, so that the log doesn't show a
      // made-up length.
      const sleptSeconds = suspendedAt === null ? null : seconds(at - suspendedAt)
      suspendedAt = null
      log.warn('prod-activity', '[power] 절전에서 복귀', { pending: heavyJobs.pendingHeavyJobs, sleptSeconds })
    }),
    power.on('on-battery', () =>
      log.info('prod-activity', '[power] 배터리로 전환', { pending: heavyJobs.pendingHeavyJobs }),
    ),
    power.on('on-ac', () => log.info('prod-activity', '[power] 전원 연결', { pending: heavyJobs.pendingHeavyJobs })),
  ]
  // The listeners hear only of later starts; jobs already in flight need the hold now.
  if (heavyJobs.pendingHeavyJobs > 0) holdDisplayAwake()
  return () => {
    // Unsubscribing comes first, so that no job start can take a new hold after the release.
    endAll(stops)
    releaseTimer?.cancel()
    releaseDisplaySleep()
  }
}

/** Checks the runner every half hour and after each sleep of the computer. Returns the stop function. */
export function scheduleRunnerMaintain(options: {
  readonly maintain: (trigger: string) => Promise<unknown>
  readonly power: Power
  readonly timers: Timers
}): () => void {
  const { maintain, power, timers } = options
  const checks = new SingleFlight<unknown>()
  const check = (trigger: string) => {
    // The next trigger tries again.
    checks.run(() => maintain(trigger)).catch(() => {})
  }
  const period = timers.every(maintainPeriodMs, () => check('30분 점검'))
  let afterResume: Timer | null = null
  const stopResume = power.on('resume', () => {
    // Each resume restarts the delay, so a burst of them ends in one check, counted from the last.
    afterResume?.cancel()
    afterResume = timers.after(maintainAfterResumeMs, () => check('깨어남'))
  })
  return () => {
    period.cancel()
    afterResume?.cancel()
    stopResume()
  }
}

function seconds(ms: number): number {
  return Math.round(ms / 1000)
}
