import { messageOf } from '../../../common/error-message.ts'
import { effectiveCriteria } from '../../../common/monitor/collection-criteria.ts'
import type { CollectorStatus } from '../../../common/monitor/collector-status.ts'
import type { MonitoredChannel, MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import type { Timer, Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import type { HitCounter } from '../state/hit-counter.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import {
  isQuotaError,
  isRefusedKeyError,
  isThrottledError,
  PlatformApiError,
  RssFetchError,
} from '../video-platform/platform-errors.ts'
import type { ChannelFeed } from '../video-platform/platform-pages.ts'
import type { VideoPlatform } from '../video-platform/video-platform.ts'
import { checkChannelFeed } from './channel-feed-check.ts'
import { dailyHitBudget, nextBackoffStep, nextCollectTime, nextMidnight } from './collect-times.ts'
import { type PauseKind, PlatformHealth, silencePauseMs } from './platform-health.ts'
import { type SaveMatches, saveCheckResult } from './save-check-result.ts'
import { CollectorSlowdown } from './slowdown.ts'

export interface CollectorParts {
  readonly store: MonitorStore
  readonly platform: Pick<
    VideoPlatform,
    'pagePacer' | 'fetchChannelFeed' | 'fetchDetails' | 'probeVideoForm' | 'knownForm'
  >
  readonly hits: HitCounter
  readonly timers: Timers
  readonly log: Logger
  readonly readKey: () => string | null
  readonly saveMatches: SaveMatches
  readonly showStatus: (status: CollectorStatus) => void
}

/** Checks belong to the run in which they began; a stopped run's checks end without effect. */
interface Run {
  readonly id: number
  readonly owner: string | null
  readonly slowdown: CollectorSlowdown
  readonly checking: Set<string>
  timer: Timer | null
}

/** A channel whose feed always works tells whether others' failures are the platform's. */
const referenceChannel = 'UCBR8-60-B28hp2BmDPdntcQ'
/** The computer has enough to do right after the start. */
const startHoldMs = 120_000
const missingChannelRestMs = 3 * 86_400_000
const longestRetryStepMs = 15 * 60_000

const pauseCauses: Readonly<Record<PauseKind, string>> = {
  youtube: 'youtube is not serving feeds',
  budget: 'daily youtube budget spent',
  offline: 'no answer from youtube at all',
}

/** Checks the registered channels for new videos, in the background and at a pace that the platform bears. */
export class Collector {
  readonly #parts: CollectorParts
  readonly #health = new PlatformHealth()
  #startHold: number
  /** The newest time that this has seen; an earlier one means that the clock was set back. */
  #newestTime: number
  #run: Run | null = null
  #runs = 0
  #online = true
  #active = 0
  #checked = 0
  #lastSweepAt: number | null = null
  /** Told to the user; collection goes on as far as it can. */
  #note: 'no_key' | 'quota' | null = null
  /** With this one nothing could be asked; null when there was none at all. */
  #uselessKey: string | null = null

  constructor(parts: CollectorParts) {
    this.#parts = parts
    this.#newestTime = parts.timers.now()
    this.#startHold = this.#newestTime + startHoldMs
  }

  start(): void {
    if (this.#run || !this.#online) return
    const { store } = this.#parts
    this.#runs += 1
    this.#checked = 0
    const now = this.#followClock()
    const newest = newestByChannel(store.state.matches)
    store.change({
      channels: store.state.channels.map((channel) => {
        const seed = channel.lastPublishedAt === null ? newest.get(channel.id) : undefined
        // Nothing is planned so far ahead, unless the clock was wrong during an earlier run.
        const isFar = (time: number) => time > now + missingChannelRestMs
        const nextCheckAt = isFar(channel.nextCheckAt) ? now : channel.nextCheckAt
        const isHeld = this.#startHold > now && nextCheckAt <= now
        return {
          ...channel,
          ...seed,
          nextCheckAt: isHeld ? this.#startHold : nextCheckAt,
          backoffUntil: isFar(channel.backoffUntil ?? 0) ? null : channel.backoffUntil,
        }
      }),
    })
    const run = {
      id: this.#runs,
      owner: store.owner,
      slowdown: new CollectorSlowdown(),
      checking: new Set<string>(),
      timer: null,
    }
    this.#run = run
    this.#tick(run)
  }

  /** Channels that are being checked at the moment have their turn again with the next run. */
  stop(): void {
    const { store, timers } = this.#parts
    this.#run?.timer?.cancel()
    for (const id of this.#run?.checking ?? []) store.touchChannel(id, { nextCheckAt: timers.now() })
    this.#run = null
  }

  setOnline(online: boolean): void {
    if (this.#online === online) return
    this.#online = online
    if (!online) this.#parts.store.setAvailable(false)
    this.showStatus()
  }

  makeAllDue(): void {
    const { store, timers } = this.#parts
    store.nudges.clear()
    const nextCheckAt = timers.now()
    store.touch({ channels: store.state.channels.map((channel) => ({ ...channel, nextCheckAt })) })
  }

  get status(): CollectorStatus {
    const { store, timers, readKey } = this.#parts
    const isPaused = this.#health.pausedUntil > timers.now()
    const pause = isPaused ? this.#health.pauseKind : null
    // A key that the user has registered since then is only tried with the next check.
    const key = readKey()
    const total = store.state.channels.length
    const isKeyless = (!key && total > 0) || (this.#note === 'no_key' && key === this.#uselessKey)
    const note = isKeyless ? 'no_key' : this.#note === 'quota' ? 'quota' : null
    const pauseReason = this.#online ? (note ?? pause) : 'offline'
    return {
      owner: store.owner,
      phase: pauseReason ? 'paused' : this.#active > 0 ? 'sweeping' : 'idle',
      checked: this.#checked,
      total,
      lastSweepAt: this.#lastSweepAt,
      pauseReason,
      pausedUntil: pauseReason === 'youtube' || pauseReason === 'budget' ? this.#health.pausedUntil : null,
    }
  }

  /** Tells the screens how the collection stands. */
  showStatus(): void {
    this.#parts.showStatus(this.status)
  }

  #isCurrent(run: Run): boolean {
    return this.#run === run && this.#parts.store.owner === run.owner
  }

  /** What is planned comes as much earlier as the clock was set back. Gives the time. */
  #followClock(): number {
    const { store, timers } = this.#parts
    const now = timers.now()
    const shiftMs = this.#newestTime - now
    this.#newestTime = now
    if (shiftMs <= 0) return now
    this.#startHold -= shiftMs
    this.#health.followClock(shiftMs)
    store.touch({
      channels: store.state.channels.map((channel) => ({
        ...channel,
        nextCheckAt: channel.nextCheckAt - shiftMs,
        backoffUntil: channel.backoffUntil === null ? null : channel.backoffUntil - shiftMs,
      })),
    })
    return now
  }

  #tick(run: Run): void {
    const { store, timers } = this.#parts
    const now = this.#followClock()
    const isHeld = this.#health.pausedUntil > now
    if (!isHeld && run.checking.size < run.slowdown.concurrency) {
      const channel = nextDue(store.state.channels, run.checking, now)
      if (channel) this.#dispatch(run, channel)
    }
    run.timer = timers.after(run.slowdown.tickMs, () => this.#tick(run))
  }

  #dispatch(run: Run, channel: MonitoredChannel): void {
    const { store, timers } = this.#parts
    run.checking.add(channel.id)
    store.nudges.forget(channel.id)
    store.touchChannel(channel.id, { nextCheckAt: nextCollectTime(timers.now()) })
    this.#check(run, channel)
      .then(
        () => run.slowdown.succeeded(),
        (error: unknown) => {
          if (isThrottledError(error)) run.slowdown.throttled()
        },
      )
      .finally(() => run.checking.delete(channel.id))
  }

  async #check(run: Run, channel: MonitoredChannel): Promise<void> {
    if (!this.#isCurrent(run)) return
    this.#active += 1
    this.showStatus()
    try {
      await this.#collect(run, channel)
    } catch (error) {
      if (this.#isCurrent(run)) this.#judgeFailure(channel, error)
      // The run has ended because the account service took none of its finds. Without a pause every new run would begin
      // with this channel.
      else if (this.#parts.store.owner === run.owner && !isFromPlatform(error)) this.#checkAgain(channel.id, false)
    } finally {
      this.#active -= 1
      if (this.#isCurrent(run)) this.#countCheck()
    }
  }

  async #collect(run: Run, channel: MonitoredChannel): Promise<void> {
    const { store, platform, timers, readKey, saveMatches } = this.#parts
    const isCurrent = () => this.#isCurrent(run)
    const key = readKey()
    if (!key) return this.#missKey(null)
    if (!(await this.#mayCheck(run, channel.id))) return
    const criteria = effectiveCriteria(channel.id, store.state.criteria, store.hub)
    const result = await checkChannelFeed(channel, criteria, {
      now: timers.now,
      readFeed: (channelId) => this.#readFeed(channelId, isCurrent),
      fetchDetails: (ids) =>
        platform.fetchDetails(ids, key).catch((error: unknown) => {
          // The user may have registered another one meanwhile, which nobody has refused.
          if (isCurrent() && isRefusedKeyError(error)) this.#missKey(key)
          throw error
        }),
      findForm: async (videoId) =>
        platform.knownForm(videoId) ??
        (await platform.pagePacer.run(() => platform.probeVideoForm(videoId), { isWanted: isCurrent, fallback: null })),
    })
    this.#health.markHealthy(timers.now())
    if (isCurrent()) await saveCheckResult(channel, result, { store, timers, saveMatches, isCurrent })
    this.#health.forgetMisses(channel.id)
    if (isCurrent() && result.askedDataApi) this.#note = null
  }

  #missKey(key: string | null): void {
    this.#note = 'no_key'
    this.#uselessKey = key
  }

  #readFeed(channelId: string, isWanted: () => boolean): Promise<ChannelFeed> {
    const { platform, hits } = this.#parts
    const read = async () => {
      const feed = await platform.fetchChannelFeed(channelId)
      // What never reached the platform is no question to it.
      if (feed.ok || feed.status !== null) hits.count()
      return feed
    }
    return platform.pagePacer.run<ChannelFeed>(read, { isWanted, fallback: { ok: false, status: null } })
  }

  /** Not while the collection rests, nor when the day's questions are used up or the platform serves nobody. */
  async #mayCheck(run: Run, channelId: string): Promise<boolean> {
    const { store, timers, hits } = this.#parts
    const untilPauseEnds = () => {
      store.touchChannel(channelId, { nextCheckAt: this.#health.pausedUntil })
      return false
    }
    if (this.#health.pausedUntil > timers.now()) return untilPauseEnds()
    if (hits.today >= dailyHitBudget(store.state.channels.length)) {
      this.#pause('budget')
      return untilPauseEnds()
    }
    if (this.#health.isKnownHealthy(timers.now())) return true
    const isHealthy = await this.#health.probes.run(() => this.#probe(run))
    if (!this.#isCurrent(run)) return false
    if (isHealthy) {
      this.#health.markHealthy(timers.now())
      return true
    }
    if (this.#health.pausedUntil <= timers.now()) this.#pause('youtube')
    return untilPauseEnds()
  }

  async #probe(run: Run): Promise<boolean> {
    const newest = this.#parts.store.state.channels.reduce<MonitoredChannel | null>(
      (best, channel) => ((channel.lastPublishedAt ?? 0) > (best?.lastPublishedAt ?? 0) ? channel : best),
      null,
    )
    for (const id of new Set([referenceChannel, newest?.id ?? referenceChannel])) {
      const feed = await this.#readFeed(id, () => this.#isCurrent(run))
      if (feed.ok) return true
      this.#health.noteRefusal(feed.status)
    }
    return false
  }

  #pause(kind: PauseKind): void {
    const { store, timers, log, hits } = this.#parts
    const now = timers.now()
    const forgiven = kind === 'budget' ? this.#health.pause(nextMidnight(now), kind) : this.#health.pauseForOutage(now)
    if (forgiven !== null) store.touchChannel(forgiven, { backoffUntil: null })
    log.warn('monitor', `collector paused: ${pauseCauses[this.#health.pauseKind]}`, {
      untilLocal: new Date(this.#health.pausedUntil).toLocaleString('ko-KR'),
      hitsToday: hits.today,
    })
    this.showStatus()
  }

  /** Throws on what concerns the pace of the whole collection. */
  #judgeFailure(channel: MonitoredChannel, error: unknown): void {
    const { store, timers, log } = this.#parts
    if (isQuotaError(error)) {
      this.#note = 'quota'
      throw error
    }
    const isFeedFailure = error instanceof RssFetchError
    if (isFeedFailure) this.#health.countFailure(error.status)
    const now = timers.now()
    if (isThrottledError(error)) {
      this.#checkAgain(channel.id, true)
      if (isFeedFailure) this.#pauseWhenFailing(channel.id)
      throw error
    }
    // What was found and couldn't be stored is found again. A key that is refused stays refused.
    if (!isFromPlatform(error)) this.#checkAgain(channel.id, false)
    if (isFeedFailure && error.status === 404 && this.#health.isChannelMissing(channel.id)) {
      store.touchChannel(channel.id, { backoffUntil: now + missingChannelRestMs })
    }
    // Without an answer the channel hasn't had its turn.
    if (isFeedFailure && error.status === null) store.touchChannel(channel.id, { nextCheckAt: now + silencePauseMs })
    if (isFeedFailure) this.#pauseWhenFailing(channel.id)
    log.error('monitor', `collector channel check failed: ${channel.title}`, { message: messageOf(error) })
  }

  /**
   * After a pause that grows, for the next round is half a day away. The platform is left alone once it has refused a few
   * times in a row.
   */
  #checkAgain(channelId: string, isRefusedByPlatform: boolean): void {
    const { store, timers } = this.#parts
    const now = timers.now()
    const backoffStepMs = nextBackoffStep(store.channel(channelId)?.backoffStepMs ?? null)
    const isWorthIt = !isRefusedByPlatform || backoffStepMs <= longestRetryStepMs
    store.touchChannel(channelId, {
      backoffStepMs,
      backoffUntil: now + backoffStepMs,
      ...(isWorthIt && { nextCheckAt: now }),
    })
  }

  #pauseWhenFailing(channelId: string): void {
    if (!this.#health.isFailing) return
    this.#pause('youtube')
    this.#parts.store.touchChannel(channelId, { nextCheckAt: this.#health.pausedUntil })
  }

  #countCheck(): void {
    const total = this.#parts.store.state.channels.length
    this.#checked = this.#checked + 1 >= total ? 0 : this.#checked + 1
    if (this.#active === 0) this.#lastSweepAt = this.#parts.timers.now()
    this.showStatus()
  }
}

const isFromPlatform = (error: unknown) => error instanceof RssFetchError || error instanceof PlatformApiError

function nextDue(
  channels: readonly MonitoredChannel[],
  checking: ReadonlySet<string>,
  now: number,
): MonitoredChannel | null {
  let next: MonitoredChannel | null = null
  for (const channel of channels) {
    const isDue = channel.nextCheckAt <= now && (channel.backoffUntil ?? 0) <= now && !checking.has(channel.id)
    if (isDue && (!next || channel.nextCheckAt < next.nextCheckAt)) next = channel
  }
  return next
}

/** Where the reading of a channel goes on that this computer has never read: behind its newest find. */
function newestByChannel(matches: readonly MonitorMatch[]) {
  const newest = new Map<string, Pick<MonitoredChannel, 'lastVideoId' | 'lastPublishedAt'>>()
  for (const { channelId, videoId, publishedAt } of matches) {
    const lastPublishedAt = Date.parse(publishedAt)
    if (lastPublishedAt > (newest.get(channelId)?.lastPublishedAt ?? Number.NEGATIVE_INFINITY)) {
      newest.set(channelId, { lastVideoId: videoId, lastPublishedAt })
    }
  }
  return newest
}
