/*
 * Builds the feeds over one account, clock and transport and hands them to the market operations.
 * The surge, scout and hotclip lists talk to the account service's server, while deletions and
 * rising actors share one way of asking the public data service. The account is read when a list
 * is asked for, so the feeds outlive a change of account, provided that reset is called to drop
 * what they hold for the previous one.
 */
import { messageOf } from '../../../common/error-message.ts'
import type { AiGateway } from '../../ai-gateway/ai-gateway.ts'
import type { Account, Core } from '../../app-core/core.ts'
import type { Platform } from '../../platform/platform.ts'
import { marketOperations } from '../market-operations.ts'
import type { OwnLifespans } from '../server/lifespan-pages.ts'
import { snapshotOwnerKey } from '../snapshots/snapshots.ts'
import type { VideoPlatform } from '../video-platform/video-platform.ts'
import { feedAccount } from './account-key.ts'
import { DeletionFeed } from './deletion-feed.ts'
import type { FeedRequest } from './feed-request.ts'
import { Hotclips } from './hotclips/hotclips.ts'
import { publicData } from './public-data.ts'
import { risingActors } from './rising-actors.ts'
import { scoutFeed } from './scout-feed.ts'
import { surgeFeed } from './surge-feed.ts'

export interface FeedsCore extends Pick<Core, 'log' | 'devEnv'> {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'images'>
  readonly account: Pick<
    Account,
    'session' | 'deviceCredential' | 'requireAccountCredential' | 'service' | 'requireCurrentAppVersion'
  >
}

export interface FeedsParts {
  readonly gateway: Pick<AiGateway, 'runAiTask'>
  readonly videoPlatform: VideoPlatform
  readonly readKey: () => string | null
  /** Fails when the account changes meanwhile, or can't be reached. */
  readonly ownLifespans: (owner: string) => Promise<OwnLifespans>
  readonly request?: FeedRequest
}

/** The lists that the maker's servers prepare for everybody. */
export function createFeeds(core: FeedsCore, parts: FeedsParts) {
  const { platform, log, account, devEnv } = core
  const { timers, system } = platform
  // The global fetch is used unless the caller passes its own request.
  const { request = fetch, ownLifespans } = parts
  const { userData } = system.folders

  const lists = { base: account.service.appServerBaseUrl, request, timers, log }
  const surge = surgeFeed({ ...lists, account: () => feedAccount(account) })
  const scout = scoutFeed({
    ...lists,
    // The session is looked at before the credential is asked for, so somebody who is signed out
    // reads this invitation instead of a failure from the account. Other states go on, since a
    // kept list may still be shown.
    account: async () => {
      const isSignedOut = ['none', 'invalid'].includes(account.session().status)
      if (isSignedOut) throw new Error('로그인하면 모아 둔 영상이 보여요.')
      return feedAccount(account)
    },
  })
  const hotclips = new Hotclips({ userData, account, timers, log })
  const ask = publicData({
    account,
    version: system.version,
    address: devEnv('KESTRELBY_DELETION_API_URL'),
    request,
    timers,
  })
  const deletions = new DeletionFeed({
    userData,
    timers,
    ask,
    // Asked anew for each reading and writing of the file. Without an address there is no owner,
    // and the deletion feed then leaves the disk unused.
    ownerKey: () => (account.session().email ? snapshotOwnerKey(account.session().email) : null),
  })

  return {
    operations: marketOperations({
      ...parts,
      hotclips,
      surge,
      scout,
      deletions,
      risingActors: risingActors(ask, timers),
      // A failure becomes null, which lets the shared list appear without the own records and sets
      // localFailed, where a rejection would lose both.
      ownLifespans: (owner) =>
        ownLifespans(owner).catch((error: unknown) => {
          const message = '내 채널 생존 기록을 못 읽었습니다 — 공유 카탈로그만 표시'
          log.warn('monitor', message, { message: messageOf(error) })
          return null
        }),
      platform: parts.videoPlatform,
      images: platform.images,
      now: timers.now,
      requireCurrentAppVersion: () => account.requireCurrentAppVersion(),
    }),
    /** The account changes. */
    reset: () => {
      // Call it when the session already names the new account, because the next load takes its
      // keys from there.
      for (const feed of [surge, scout, hotclips, deletions]) feed.reset()
    },
    prune: () => hotclips.accounts.prune(),
  }
}
