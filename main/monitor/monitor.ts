import { randomUUID } from 'node:crypto'
import { messageOf } from '../../common/error-message.ts'
import type { Timer } from '../../common/races.ts'
import type { AccountSwitch } from '../account/account-switch.ts'
import type { AiGateway } from '../ai-gateway/ai-gateway.ts'
import type { Account, Core } from '../app-core/core.ts'
import type { ReadSavedKey } from '../speech/speech-key.ts'
import { accountGuard } from './account-guard.ts'
import { channelActions } from './channel-actions.ts'
import { Collector } from './collector/collector.ts'
import { ScheduleClock } from './collector/schedule-clock.ts'
import type { FeedRequest } from './feeds/feed-request.ts'
import { createFeeds, type FeedsCore } from './feeds/feeds.ts'
import { matchActions } from './match-actions.ts'
import { monitorOperations } from './monitor-operations.ts'
import { type CoreService, createCoreService } from './server/core-service.ts'
import { createHubService } from './server/hub-service.ts'
import { MonitorSession } from './server/monitor-session.ts'
import { settingsActions } from './settings-actions.ts'
import { Snapshots } from './snapshots/snapshots.ts'
import { HitCounter } from './state/hit-counter.ts'
import { trimmedOwner } from './state/monitor-state.ts'
import { MonitorStore } from './state/monitor-store.ts'
import type { PlatformRequest } from './video-platform/data-api.ts'
import { createVideoPlatform } from './video-platform/video-platform.ts'

export interface MonitorParts {
  readonly readSavedKey: ReadSavedKey
  readonly accountSwitch: Pick<AccountSwitch, 'monitorConnectionQueue' | 'serveMonitor'>
  readonly gateway: Pick<AiGateway, 'runAiTask'>
  readonly random?: () => number
  /** Asks the video platform; handed in by tests. */
  readonly request?: PlatformRequest & FeedRequest
}

export type MonitorCore = FeedsCore & Pick<Core, 'page'> & { readonly account: Pick<Account, 'onChange' | 'refresh'> }

const firstSnapshotsMs = 30_000
const snapshotPeriodMs = 3 * 3_600_000

/**
 * The channel monitor: watches the registered channels in the background, collects their new videos, and keeps folders
 * and figures in step between the account's computers.
 *
 *     state/           what is known, and its file
 *     server/          the session with the account service and its replies
 *     collector/       the background checks
 *     snapshots/       the daily figures
 *     video-platform/  everything that is asked of the platform
 *     feeds/           the market's lists, which the maker's servers prepare
 */
export function createMonitor(
  core: MonitorCore,
  { readSavedKey, accountSwitch, gateway, random = Math.random, request }: MonitorParts,
) {
  const { platform: desktop, log, page, account } = core
  const { timers } = desktop
  const { userData } = desktop.system.folders
  const readKey = () => readSavedKey('youtube')?.trim() || null

  let isClosed = false
  const store = new MonitorStore({
    userData,
    timers,
    log,
    announce: (update) => {
      if (!isClosed) page.send('onMonitorUpdate', update)
    },
  })
  const hits = new HitCounter(store, timers)
  const platform = createVideoPlatform({
    timers,
    random,
    readKey,
    countHit: () => hits.count(),
    address: core.devEnv('KESTRELBY_VIDEO_PLATFORM_URL'),
    ...(request && { request }),
  })
  const collector: Collector = new Collector({
    store,
    platform,
    hits,
    timers,
    log,
    readKey,
    // The session is made after the collector that it starts and stops.
    saveMatches: (matches, context) => server.saveMatches(matches, context),
    showStatus: (status) => page.send('onMonitorCollectorStatus', status),
  })
  const session = new MonitorSession({ store, collector, account, timers, log, newId: randomUUID })
  const server: CoreService = createCoreService(session, timers)
  const hub = createHubService(session, store)
  const snapshots = new Snapshots({ userData, store, session, platform, timers, random, log, readKey })
  session.onServicesChanged = (installed) => snapshots.sessionChanged(installed)
  const clock = new ScheduleClock(store, timers, log, () => collector.makeAllDue())
  store.onSchedules = () => clock.arm()

  const forAccount = accountGuard(store, session)
  const feeds = createFeeds(core, {
    gateway,
    videoPlatform: platform,
    readKey,
    ownLifespans: (owner) => forAccount(owner, () => snapshots.ownLifespans()),
    ...(request && { request }),
  })

  const connect = () => session.connect()
  const connectUnlessReady = () =>
    accountSwitch.monitorConnectionQueue.run(async () => {
      // A sign-in during the start has connected already.
      if (session.ready || (await connect())) collector.start()
    })
  accountSwitch.serveMonitor({
    dropFeedCaches: () => feeds.reset(),
    stopCollector: () => collector.stop(),
    drainMutations: () => store.mutations.settled(),
    disconnect: async () => {
      await session.disconnect()
      await snapshots.uploadSettled()
    },
    connect,
    startCollector: () => collector.start(),
  })

  const collectSnapshots = () => {
    if (!session.ready) return
    snapshots.collectAll().catch((error: unknown) => {
      log.warn('monitor', 'daily snapshots failed', { message: messageOf(error) })
    })
  }
  const snapshotTimers: Timer[] = []
  let stopFollowing = () => {}

  const actions = { store, core: server, timers, random, newId: randomUUID, platform, readKey }
  return {
    marketOperations: feeds.operations,
    operations: monitorOperations({
      forAccount,
      connect: connectUnlessReady,
      store,
      collector,
      channels: channelActions(actions),
      settings: settingsActions(actions),
      matches: matchActions(actions),
      hub,
      snapshots,
      platform,
      timers,
    }),
    videoPlatform: platform,
    cleanUps: [() => snapshots.prune(), () => feeds.prune()],
    /** Connects for the account that is signed in, and begins to collect. */
    start: async (): Promise<void> => {
      await connectUnlessReady()
      stopFollowing = account.onChange(({ status, email }) => {
        // Valid only now, because its keychain was locked at the start or the service had refused it for a while: no
        // sign-in has connected for it.
        const isLeftOut = () => trimmedOwner(email) !== store.owner || session.hasEnded
        if (status !== 'valid' || !isLeftOut()) return
        void accountSwitch.monitorConnectionQueue.run(async () => {
          if (isLeftOut() && (await connect())) collector.start()
        })
      })
      snapshotTimers.push(
        timers.after(firstSnapshotsMs, collectSnapshots),
        timers.every(snapshotPeriodMs, collectSnapshots),
      )
    },
    /** Settles once the changes that the user has made are with the account service. */
    changesSettled: () => store.mutations.settled(),
    /** The last write of what only this computer knows. */
    stop: (): void => {
      isClosed = true
      stopFollowing()
      collector.stop()
      clock.stop()
      for (const timer of snapshotTimers) timer.cancel()
      store.persistSync()
    },
  }
}
