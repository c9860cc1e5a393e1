/*
 * Gets channel figures from the platform as one dated row for each channel, and carries the newest
 * rows back into the monitored list. A channel that the platform doesn't return is simply missing
 * from the map, which tells the daily run to give its lease back.
 */
import { recordOf } from '../../../common/json-fields.ts'
import type { ChannelSnapshot, MonitoredChannel } from '../../../common/monitor/monitor-records.ts'
import { isChannelId } from '../video-platform/channel-lookup.ts'
import { type AskDataApi, idsPerQuestion, itemsOf, slicesOf } from '../video-platform/data-api.ts'
import { channelStatistics, countryLanguage } from '../video-platform/platform-values.ts'
import type { RowsById } from './snapshot-kinds.ts'

/** Today's figures of the channels that the platform knows. */
export async function fetchChannelFigures(
  ids: readonly string[],
  day: string,
  key: string,
  ask: AskDataApi,
): Promise<ReadonlyMap<string, ChannelSnapshot>> {
  const found = new Map<string, ChannelSnapshot>()
  // Ids of the wrong form are dropped before asking, so they are missing from the result too.
  for (const slice of slicesOf(ids.filter(isChannelId), idsPerQuestion)) {
    for (const channel of itemsOf(await ask('channels', { part: 'snippet,statistics', id: slice.join(',') }, key))) {
      // Absent view and video counts become 0; the subscriber count is passed on as it is.
      const { subscriberCount, viewCount = 0, videoCount = 0 } = channelStatistics(channel)
      const snippet = recordOf(channel.snippet)
      // 100 characters is also the most that `shortText` accepts when a row is read back.
      const handle = typeof snippet.customUrl === 'string' ? snippet.customUrl.slice(0, 100) : ''
      const country = countryLanguage(snippet.country)
      found.set(String(channel.id), {
        d: day,
        subs: subscriberCount,
        views: viewCount,
        videos: videoCount,
        ...(handle && { handle }),
        ...(country && { country }),
      })
    }
  }
  return found
}

/** Brings the monitored channels up to their newest figures. Returns the same list when none changed. */
export function withNewestFigures(
  channels: readonly MonitoredChannel[],
  rows: RowsById<ChannelSnapshot>,
): readonly MonitoredChannel[] {
  const updated = channels.map((channel) => {
    // Relies on rows being sorted with the oldest first.
    const newest = rows.get(channel.id)?.at(-1)
    if (!newest) return channel
    const { subs, views, videos } = newest
    // The handle follows the newest row, but a country once known stays and is only filled in when
    // absent.
    const handle = newest.handle ?? channel.handle
    const country = channel.country ?? newest.country
    const isSame =
      channel.subscriberCount === subs &&
      channel.viewCount === views &&
      channel.videoCount === videos &&
      channel.handle === handle &&
      channel.country === country
    // An unchanged channel has to stay the same object: the comparison at the end goes by
    // identity.
    if (isSame) return channel
    return {
      ...channel,
      subscriberCount: subs,
      viewCount: views,
      videoCount: videos,
      ...(handle && { handle }),
      ...(country && { country }),
      metaFresh: false,
    }
  })
  return updated.some((channel, index) => channel !== channels[index]) ? updated : channels
}
