/*
 * Maps the requests of screens for the channel monitor to the store, the collector, the hub, the
 * snapshots and the groups of actions. Each operation passes through forAccount with the owner
 * that the screen named, and the work runs inside it. Changes to matches are announced to other
 * screens once they have succeeded. The state held here is small: the times of the last nudges and
 * the persistent marks for remade videos, both created once per set of operations.
 */
import { isFresh } from '../../common/freshness.ts'
import { textsOf } from '../../common/json-fields.ts'
import { numberOrNull, text } from '../../common/json-shape.ts'
import type { HubDocument, HubTrackResult, HubUpdateResult } from '../../common/monitor/hub-state.ts'
import type {
  ChannelAdded,
  ChannelSnapshot,
  CheckResult,
  FormCorrection,
  MatchesView,
  MatchStatus,
  MonitorConfig,
  MonitorCriterion,
  VideoSnapshot,
  VideoStat,
} from '../../common/monitor/monitor-records.ts'
import type { Timers } from '../../common/races.ts'
import type { Call } from '../operations.ts'
import type { ForAccount } from './account-guard.ts'
import type { channelActions } from './channel-actions.ts'
import type { Collector } from './collector/collector.ts'
import type { matchActions } from './match-actions.ts'
import { persistentMarks } from './remade-videos.ts'
import type { HubService } from './server/hub-service.ts'
import type { ScheduleChange, settingsActions } from './settings-actions.ts'
import type { Snapshots } from './snapshots/snapshots.ts'
import type { MonitorStore } from './state/monitor-store.ts'
import type { VideoReads } from './video-platform/video-reads.ts'

/**
 * The collector, the snapshots and the platform are narrowed to the few methods used here, and the
 * action groups take their types from the functions that build them, so a changed action shows up
 * here as a type error.
 */
export interface MonitorOperationParts {
  readonly forAccount: ForAccount
  /** Does nothing while there is a connection. */
  readonly connect: () => Promise<void>
  readonly store: MonitorStore
  readonly collector: Pick<Collector, 'makeAllDue' | 'showStatus'>
  readonly channels: ReturnType<typeof channelActions>
  readonly settings: ReturnType<typeof settingsActions>
  readonly matches: ReturnType<typeof matchActions>
  readonly hub: HubService
  readonly snapshots: Pick<Snapshots, 'channelRows' | 'videoRows'>
  readonly platform: Pick<VideoReads, 'fetchVideoStats'>
  readonly timers: Timers
}

export interface HubReading {
  /** The screen doesn't wait for changes that are on their way. */
  readonly fastLane?: boolean
  /** The user asks for a connection, which a refusal of the account may have ended. */
  readonly reconnect?: boolean
}

/**
 * For this long after an accepted nudge, further ones from the same account are ignored.
 */
const nudgeNowCooldownMs = 10 * 60_000

/** A whole number, or the fallback for what is none. */
export const wholeOr = (value: unknown, fallback: number): number => Math.trunc(numberOrNull(value) ?? fallback)

/**
 * What screens ask of the channel monitor. The owner is the account that the screen shows; a screen of another account
 * is refused.
 */
export function monitorOperations(parts: MonitorOperationParts) {
  const { forAccount, connect, store, collector, channels, settings, matches, hub, snapshots, platform, timers } = parts
  // The time of the last accepted nudge by account. It lives in memory, so a restart of the app
  // ends the cooldown.
  const nudgedAt = new Map<string, number>()

  /** Other screens learn of the change too, but only when the account is still the same. */
  const announcing = async <T>(work: Promise<T>): Promise<T> => {
    // A rejection leaves the function here, so failed or refused work is not announced.
    const result = await work
    store.announce()
    return result
  }
  // The guard and the announcement sit inside the function that is handed over, so they apply
  // whenever it is called with an address and an owner, not just when the screen asks. It is built
  // once, outside the operation, so that the marks share one instance.
  const markRemade = persistentMarks(
    (address, owner) => announcing(forAccount(owner, () => matches.markRemade(address))),
    timers,
  )

  // The call comes first and isn't read. The owner comes last, except where options follow it.
  return {
    /** A screen that has just opened also hears how the collection stands, which may not change for hours. */
    monitorGetConfig: (_call: Call, owner: string): Promise<MonitorConfig> =>
      forAccount(owner, () => store.config()).finally(() => collector.showStatus()),
    // A plain reading, so unlike the changes to matches it isn't announced.
    monitorGetMatches: (_call: Call, owner: string): Promise<MatchesView> => forAccount(owner, () => store.matches()),

    // The input is converted to text before it reaches the action, which takes care of what it
    // means.
    monitorAddChannel: (_call: Call, input: string, owner: string): Promise<ChannelAdded> =>
      forAccount(owner, () => channels.addChannel(text(input))),
    monitorRemoveChannel: (_call: Call, channelId: string, owner: string): Promise<MonitorConfig> =>
      forAccount(owner, () => channels.removeChannel(text(channelId))),
    monitorSetChannelTags: (_call: Call, channelId: string, tags: readonly string[], owner: string) =>
      forAccount(owner, () => channels.setChannelTags(channelId, tags)),
    monitorSetChannelMemo: (_call: Call, channelId: string, memo: string, owner: string) =>
      forAccount(owner, () => channels.setChannelMemo(channelId, memo)),
    monitorSetChannelCountry: (_call: Call, channelId: string, country: string, owner: string) =>
      forAccount(owner, () => channels.setChannelCountry(channelId, country)),

    // Criteria and schedules go on as they are; the settings actions receive the raw values.
    monitorSetCriteria: (_call: Call, criteria: readonly MonitorCriterion[], owner: string): Promise<MonitorConfig> =>
      forAccount(owner, () => settings.setCriteria(criteria)),
    monitorAddSchedule: (_call: Call, hour: number, minute: number, owner: string) =>
      forAccount(owner, () => settings.addSchedule(hour, minute)),
    monitorUpdateSchedule: (_call: Call, scheduleId: string, change: ScheduleChange, owner: string) =>
      forAccount(owner, () => settings.updateSchedule(scheduleId, change)),
    monitorRemoveSchedule: (_call: Call, scheduleId: string, owner: string) =>
      forAccount(owner, () => settings.removeSchedule(scheduleId)),

    /** Every channel is due at once; the finds come as news. */
    monitorCheckNow: async (_call: Call, owner: string): Promise<CheckResult> => {
      // Nothing is awaited in here: the channels are marked as due and the reply is made at once.
      // It holds the matches known so far, and its list of errors is empty because the check
      // hasn't reported yet.
      const result = await forAccount(owner, () => {
        collector.makeAllDue()
        store.onSchedules()
        return { ...store.matches(), checkedAt: timers.now(), errors: [] }
      })
      // Other screens get the same time as the one in the reply.
      store.announce(result.checkedAt)
      return result
    },
    // A quieter form of the check above: it returns nothing, announces nothing and has a cooldown.
    monitorNudgeNow: (_call: Call, owner: string): Promise<void> =>
      forAccount(owner, (account) => {
        const now = timers.now()
        // The first nudge of an account compares with minus infinity, which can't be fresh, so it
        // passes. With one accepted at 12:00, another at 12:07 does nothing and one at 12:11
        // passes.
        if (isFresh(nudgedAt.get(account) ?? Number.NEGATIVE_INFINITY, now, nudgeNowCooldownMs)) return
        // Set only for an accepted nudge, so repeated attempts don't prolong the cooldown.
        nudgedAt.set(account, now)
        collector.makeAllDue()
      }),
    /** Returns the channels that are now due. */
    monitorNudgeChannels: (_call: Call, channelIds: readonly string[], owner: string): Promise<readonly string[]> =>
      forAccount(owner, () => {
        // A set, so that an id given twice counts once and the lookup below stays cheap.
        const ids = new Set(textsOf(channelIds))
        store.touch({ channels: store.nudges.nudge(store.state.channels, ids, timers.now()) })
        // Ids that the store doesn't know are left out, and the order is that of the store: asking
        // for x, b and a, where x is unknown, gives a and b if a is stored first.
        return store.state.channels.map(({ id }) => id).filter((id) => ids.has(id))
      }),
    /** Returns how many channels are due as before. */
    monitorCancelNudge: (_call: Call, channelIds: readonly string[], owner: string): Promise<number> =>
      forAccount(owner, () => {
        // Kept before the state is replaced, because the count below compares the old channels
        // with the new ones.
        const before = store.state.channels
        const restored = store.nudges.takeBack(before, new Set(textsOf(channelIds)))
        store.touch({ channels: restored })
        // Compares by identity and position, so it counts right only while takeBack keeps the
        // order and returns untouched channels as the same objects. Of three channels with one
        // replaced, the result is 1.
        return restored.filter((channel, index) => channel !== before[index]).length
      }),

    // The announcement wraps the guard, so a request refused for its account tells other screens
    // nothing.
    monitorSetMatchStatus: (
      _call: Call,
      videoIds: readonly string[],
      status: MatchStatus,
      owner: string,
    ): Promise<MatchesView> => announcing(forAccount(owner, () => matches.setMatchStatus(videoIds, status))),
    monitorCorrectMatchForms: (
      _call: Call,
      corrections: readonly FormCorrection[],
      owner: string,
    ): Promise<MatchesView> => announcing(forAccount(owner, () => matches.correctMatchForms(corrections))),
    // The owner goes along because the guard is applied inside the persistent marks. An address
    // that holds no video id ends without a change.
    monitorMarkRemade: (_call: Call, videoUrl: string, owner: string): Promise<void> => markRemade(videoUrl, owner),
    monitorDismissMatch: (_call: Call, videoId: string, owner: string): Promise<MatchesView> =>
      announcing(forAccount(owner, () => matches.dismissMatch(text(videoId)))),
    // Passes on the account that the guard supplies rather than the screen's text. The action
    // compares it with the store again, since the account may change while the request is under
    // way.
    monitorMarkSeen: (_call: Call, owner: string): Promise<void> =>
      forAccount(owner, (account) => matches.markSeen(account)),

    monitorGetHubState: async (_call: Call, owner: string, options?: HubReading): Promise<HubDocument> => {
      // Comes before the guard, so the account is checked after the attempt to connect. If
      // connecting fails, the hub isn't read and the caller gets that failure.
      if (options?.reconnect === true) await connect()
      // Both options must be exactly true; missing options mean an ordinary reading.
      return forAccount(owner, (account) => hub.get(account, { fastLane: options?.fastLane === true }))
    },
    // The state is passed on as an unknown value, together with the account from the guard, so the
    // hub service has to check its shape.
    monitorBootstrapHubState: (_call: Call, state: unknown, owner: string): Promise<HubDocument> =>
      forAccount(owner, (account) => hub.bootstrap(state, account)),
    // The caller names the revision that its state is based on, and it reaches the hub service
    // unchanged, next to the new state.
    monitorUpdateHubState: (
      _call: Call,
      state: unknown,
      expectedRevision: number,
      owner: string,
    ): Promise<HubUpdateResult> => forAccount(owner, (account) => hub.update(state, expectedRevision, account)),
    // A cooldown of 90.9 seconds becomes 90, and one that can't be read becomes 0.
    monitorClaimHubTrack: (
      _call: Call,
      folderId: string,
      cooldownSeconds: number,
      owner: string,
    ): Promise<HubTrackResult> =>
      forAccount(owner, (account) => hub.claimTrack(text(folderId), wholeOr(cooldownSeconds, 0), account)),
    // The time of the reservation goes back with the folder id, cut to a whole number; an
    // unreadable time becomes 0.
    monitorReleaseHubTrack: (
      _call: Call,
      folderId: string,
      reservedAt: number,
      owner: string,
    ): Promise<HubTrackResult> =>
      forAccount(owner, (account) => hub.releaseTrack(text(folderId), wholeOr(reservedAt, 0), account)),

    // Uses the reader for several channels with a list of one and picks out that channel's rows. A
    // channel without an entry gives an empty list, not undefined.
    monitorGetChannelSnapshots: (_call: Call, channelId: string, owner: string): Promise<readonly ChannelSnapshot[]> =>
      forAccount(owner, async () => (await snapshots.channelRows([text(channelId)]))[channelId] ?? []),
    // Returns the rows by channel id. Here a channel without rows isn't filled in with an empty
    // list, so callers must expect missing keys.
    monitorGetChannelSnapshotsBatch: (
      _call: Call,
      channelIds: readonly string[],
      owner: string,
    ): Promise<Readonly<Record<string, readonly ChannelSnapshot[]>>> =>
      forAccount(owner, () => snapshots.channelRows(textsOf(channelIds))),
    monitorGetVideoSnapshots: (
      _call: Call,
      videoIds: readonly string[],
      owner: string,
    ): Promise<Readonly<Record<string, readonly VideoSnapshot[]>>> =>
      forAccount(owner, () => snapshots.videoRows(textsOf(videoIds))),
    // Asks the video platform for the figures rather than the stored snapshots, but is bound to
    // the screen's account all the same.
    youtubeVideoStats: (_call: Call, videoIds: readonly string[], owner: string): Promise<readonly VideoStat[]> =>
      forAccount(owner, () => platform.fetchVideoStats(textsOf(videoIds))),
  }
}
