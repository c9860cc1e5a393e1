import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ChannelProfile } from '../../../common/monitor/monitor-records.ts'
import type { Timers } from '../../../common/races.ts'
import { type HandleChannel, lookupHandles, resolveChannel } from './channel-lookup.ts'
import { type AskDataApi, dataApi, type PlatformRequest, videoDetailsBatcher } from './data-api.ts'
import { Pacer, pageIntervalMs } from './pacer.ts'
import { type PlatformPages, platformPages } from './platform-pages.ts'
import { type VideoReads, videoReads } from './video-reads.ts'

/** Everything that the application asks of the video platform. */
export interface VideoPlatform extends PlatformPages, VideoReads {
  readonly ask: AskDataApi
  /** One pace for all feeds and pages that the background collection reads. */
  readonly pagePacer: Pacer
  resolveChannel(input: string, key: string): Promise<ChannelProfile>
  lookupHandles(handles: readonly string[], key: string): Promise<ReadonlyMap<string, HandleChannel>>
  /** The platform's records of videos, asked for together with others' of the same moment. */
  fetchDetails(ids: readonly string[], key: string): Promise<readonly JsonRecord[]>
}

export interface VideoPlatformParts {
  readonly timers: Timers
  readonly random: () => number
  readonly request?: PlatformRequest
  readonly readKey: () => string | null
  readonly countHit: () => void
  /** Stands for all of the platform's hosts in a development build. */
  readonly address?: string | undefined
}

export function createVideoPlatform(parts: VideoPlatformParts): VideoPlatform {
  const { timers, random, request = fetch, readKey, countHit, address } = parts
  const ask = dataApi(address ?? 'https://www.googleapis.com', request)
  const web = address ?? 'https://www.youtube.com'
  const images = address ?? 'https://i.ytimg.com'
  const batchers = new Map<string, ReturnType<typeof videoDetailsBatcher>>()
  return {
    ...platformPages({ web, images, request, countHit }),
    ...videoReads({ ask, readKey, now: timers.now }),
    ask,
    // A platform on this computer needs no sparing.
    pagePacer: new Pacer(timers, () => (address ? 0 : pageIntervalMs(random))),
    resolveChannel: (input, key) => resolveChannel(input, key, ask),
    lookupHandles: (handles, key) => lookupHandles(handles, key, ask),
    fetchDetails: (ids, key) => {
      const batcher = batchers.get(key) ?? videoDetailsBatcher(ask, key, timers)
      batchers.set(key, batcher)
      return batcher(ids)
    },
  }
}
