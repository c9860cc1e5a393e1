/*
 * Turns pasted text into one bulk insert of channels. The text is parsed first, then video ids and
 * handles are resolved to channels through the video platform, and the results gather in one map
 * keyed by channel id. That map goes to the server in a single call. Titles learned on the way are
 * merged into the local cache, from which the returned total is counted.
 */
import { number } from '../../../../common/json-shape.ts'
import type { BulkAddResult } from '../../../../common/monitor/market-feeds.ts'
import { idsPerQuestion, slicesOf } from '../../video-platform/data-api.ts'
import type { VideoPlatform } from '../../video-platform/video-platform.ts'
import { parseChannelLinks } from './channel-links.ts'
import { type Hotclips, visiblePoolChannelCount } from './hotclips.ts'

export interface BulkAddParts {
  readonly hotclips: Pick<Hotclips, 'accounts' | 'dropViews'>
  readonly platform: Pick<VideoPlatform, 'fetchVideosByIds' | 'lookupHandles'>
  readonly readKey: () => string | null
  readonly now: () => number
}

const handlesAtOnce = 4

/** Adds every channel that a pasted text leads to, by its address, its handle or one of its videos. */
export async function addChannelsBulk(
  text: string,
  folderId: string,
  { hotclips, platform, readKey, now }: BulkAddParts,
): Promise<BulkAddResult> {
  const { channelIds, videoIds, handles, unknown } = parseChannelLinks(text)
  if (channelIds.length + videoIds.length + handles.length === 0) {
    throw new Error(
      unknown.length > 0
        ? '옛날 주소(/c/·/user/)는 이름으로 찾아야 해서 건당 100유닛입니다. 채널 주소·@핸들·영상 링크로 주세요.'
        : '주소나 @핸들을 못 찾았어요.',
    )
  }
  // Bound to the account before the slow lookups, so that the check after them can stop the insert
  // if the account has changed meanwhile.
  const request = await hotclips.accounts.begin()
  const key = readKey()
  // Channel ids alone need no key, because neither lookup loop below has anything to do then.
  if (!key && videoIds.length + handles.length > 0) {
    throw new Error('YouTube Data API 키가 설정되지 않았습니다.')
  }
  // An empty title means that only the address was given. The first entry for an id stays, so a
  // channel reached by its address and by a video is still one row.
  const found = new Map(channelIds.map((id) => [id, '']))
  const note = (id: string, title: string) => {
    if (!found.has(id)) found.set(id, title)
  }
  const failed: string[] = []
  let units = 0
  for (const slice of slicesOf(videoIds, idsPerQuestion)) {
    units += 1
    const videos = await platform.fetchVideosByIds(slice, key ?? '')
    for (const { channelId, channelTitle } of videos) if (channelId) note(channelId, channelTitle)
    const known = new Set(videos.map(({ videoId }) => videoId))
    failed.push(...slice.filter((id) => !known.has(id)).map((id) => `영상 ${id}`))
  }
  for (const slice of slicesOf(handles, handlesAtOnce)) {
    // Handles are looked up one by one but four at a time: six handles make slices of 4 and 2 and
    // count as 6 units.
    units += slice.length
    const lookups = slice.map(async (name) => (await platform.lookupHandles([`@${name}`], key ?? '')).get(`@${name}`))
    for (const [index, channel] of (await Promise.all(lookups)).entries()) {
      if (channel) note(channel.id, channel.title)
      else failed.push(`@${slice[index]}`)
    }
  }
  request.check()

  let added = 0
  if (found.size > 0) {
    const p_rows = [...found].map(([channel_id, title]) => ({
      channel_id,
      ...(title && { title }),
      ...(folderId && { folder_id: folderId }),
    }))
    added = number((await request.ask('hotclip_channel_add_bulk', { p_rows })).added)
    hotclips.dropViews()
  }
  const titles = Object.fromEntries([...found].filter(([, title]) => title))
  const cache = await request.changeCache((current) => {
    // The stamp is set only when titles go from none to some. Later additions keep the old stamp,
    // so the whole set ages from its first title.
    const isFirst = Object.keys(current.titles).length === 0 && Object.keys(titles).length > 0
    return { ...current, titles: { ...current.titles, ...titles }, ...(isFirst && { titlesSavedAt: now() }) }
  })
  const already = Math.max(0, found.size - added)
  return { added, moved: 0, already, failed, unknown, units, total: visiblePoolChannelCount(cache) }
}
