/*
 * Maps the requests of screens for market lists to the feeds and the hot clip service. The
 * functions hold no state: they bring the arguments into shape, pass them on and return the
 * promise. Declared argument types aren't relied on, so most values are converted or compared
 * again before use. The call itself comes first in every signature and isn't read. Two of the
 * lists also demand a current app version before they are fetched.
 */
import { listOf } from '../../common/json-fields.ts'
import { text } from '../../common/json-shape.ts'
import type { LifeFeed } from '../../common/monitor/life-records.ts'
import type {
  BulkAddResult,
  HotclipFolder,
  PoolChannel,
  PoolFeedView,
  RisingActors,
  ScoutFeed,
  SurgeVideo,
} from '../../common/monitor/market-feeds.ts'
import type { TrendingVideo } from '../../common/monitor/trending-video.ts'
import type { AiGateway } from '../ai-gateway/ai-gateway.ts'
import type { Call } from '../operations.ts'
import type { Images } from '../platform/platform.ts'
import type { DeletionFeed } from './feeds/deletion-feed.ts'
import { addChannelsBulk, type BulkAddParts } from './feeds/hotclips/bulk-add.ts'
import type { Hotclips } from './feeds/hotclips/hotclips.ts'
import { readChannelLinksFromImage } from './feeds/hotclips/picture-links.ts'
import { wholeOr } from './monitor-operations.ts'
import type { OwnLifespans } from './server/lifespan-pages.ts'
import type { VideoReads } from './video-platform/video-reads.ts'

/**
 * Extends what adding in bulk needs, so that the whole object can be handed to it. The hot clip
 * service is left out of the base and declared again here with its full type, because the other
 * operations need more of it.
 */
export interface MarketOperationParts extends Omit<BulkAddParts, 'hotclips'> {
  readonly hotclips: Hotclips
  /**
   * Only get is required here; resetting on a change of account is left to whoever holds the whole
   * feed.
   */
  readonly surge: { get(force: boolean): Promise<PoolFeedView<SurgeVideo>> }
  readonly scout: { get(force: boolean, topic: unknown): Promise<ScoutFeed> }
  readonly deletions: DeletionFeed
  readonly risingActors: () => Promise<RisingActors>
  /** The account's own videos; null when they can't be read now. */
  readonly ownLifespans: (owner: string) => Promise<OwnLifespans | null>
  readonly platform: BulkAddParts['platform'] & Pick<VideoReads, 'fetchTrendingVideos'>
  readonly gateway: Pick<AiGateway, 'runAiTask'>
  readonly images: Pick<Images, 'convert'>
  readonly requireCurrentAppVersion: () => void
}

/**
 * Used when a screen names no number of days, or something that isn't a number.
 */
const defaultDays = 90

/** Lists for finding material: charts, hot clips, rising videos, finds of the scouts, and what was taken down. */
export function marketOperations(parts: MarketOperationParts) {
  const { hotclips, surge, scout, deletions, platform, requireCurrentAppVersion } = parts
  return {
    // Anything but text means Korea; a text goes on as it is, even if it names no region.
    youtubeTrending: (_call: Call, region: string): Promise<readonly TrendingVideo[]> =>
      platform.fetchTrendingVideos(typeof region === 'string' ? region : 'KR'),

    // Compared with true, so a stray truthy value such as 1 or "yes" doesn't force a request.
    hotclipPool: (_call: Call, force?: boolean): Promise<PoolFeedView> => hotclips.feed(force === true),
    hotclipPoolAdd: (_call: Call, channelId: string, title: string, folderId: string): Promise<number> =>
      hotclips.addChannel(text(channelId), text(title), text(folderId)),
    hotclipPoolAddBulk: (_call: Call, links: string, folderId: string): Promise<BulkAddResult> =>
      addChannelsBulk(text(links), text(folderId), parts),
    hotclipPoolChannels: (_call: Call): Promise<readonly PoolChannel[]> => hotclips.channels(),
    // The title is accepted but not used. Every mode other than "remove" counts as adding, also a
    // missing one, so a wrong value can't take channels out of a folder.
    hotclipPoolMove: (
      _call: Call,
      channelIds: readonly string[],
      folderId: string,
      _title: string,
      mode?: 'add' | 'remove',
    ): Promise<number> => hotclips.move(listOf(channelIds), text(folderId), mode === 'remove' ? 'remove' : 'add'),
    // Removing a channel hides it and the operation below undoes that; neither takes a folder.
    hotclipPoolRemove: (_call: Call, channelId: string): Promise<number> => hotclips.hide(text(channelId)),
    hotclipPoolRestore: (_call: Call, channelId: string): Promise<number> => hotclips.unhide(text(channelId)),
    hotclipFolders: (_call: Call): Promise<readonly HotclipFolder[]> => hotclips.folders(),
    hotclipFolderSave: (_call: Call, folderId: string, title: string) =>
      hotclips.saveFolder(text(folderId), text(title)),
    hotclipFolderRemove: (_call: Call, folderId: string): Promise<readonly HotclipFolder[]> =>
      hotclips.deleteFolder(text(folderId)),
    // Reading links from a picture needs the AI gateway and the image converter, not the hot clip
    // service. The result is text, which a screen can pass on to the bulk operation.
    hotclipReadImageText: (_call: Call, image: string): Promise<string> =>
      readChannelLinksFromImage(text(image), parts.gateway, parts.images),

    hotclipSurge: (_call: Call, force?: boolean): Promise<PoolFeedView<SurgeVideo>> => surge.get(force === true),
    // The topic is handed over unchecked, since the scout feed accepts an unknown value and turns
    // what isn't a country code into Korea.
    scoutFeed: (_call: Call, force?: boolean, topic?: string): Promise<ScoutFeed> => scout.get(force === true, topic),

    // Being async, it turns a refusal by the version check into a rejected promise, so callers
    // have one way to handle failures. The check comes first, so a refused app causes no request.
    deletionFeedGet: async (_call: Call, days?: number): Promise<LifeFeed> => {
      requireCurrentAppVersion()
      return deletions.get(wholeOr(days, defaultDays))
    },
    trendingActorsGet: async (_call: Call): Promise<RisingActors> => {
      requireCurrentAppVersion()
      return parts.risingActors()
    },
    // The reading of the account's own videos is started here and passed on as a promise, not
    // awaited first. It may resolve to null, and the number of days is cut to a whole one: 30.7
    // becomes 30.
    monitorGetVideoLifespans: (_call: Call, owner: string, days?: number): Promise<LifeFeed> =>
      deletions.withOwn(wholeOr(days, defaultDays), parts.ownLifespans(owner)),
  }
}
