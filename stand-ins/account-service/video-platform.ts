/*
 * Answers like a video platform whose sample videos are worked out anew on each request, for the
 * time the given clock tells. Published videos are kept in a list and mixed in by `#videosOf`,
 * which drops what isn't out yet and puts the newest first. Channels are stored once somebody asks
 * for them, and searches by video id cover only the channels stored so far. Busy ids are the
 * exception: their videos are made on the spot.
 */
import { createHash, randomBytes } from 'node:crypto'
import { type JsonRecord, textOrNull, trimmedText } from '../../common/json-fields.ts'
import { busyChannelId, isBusyVideo } from './busy-ids.ts'
import { type Exchange, escapeHtml, Refusal } from './exchange.ts'
import {
  type SampleChannel,
  type SampleVideo,
  sampleChannels,
  sampleVideos,
  thumbnailAddress,
} from './sample-videos.ts'

/**
 * The video platform, as far as the channel monitor asks it: the data service, the channels' feeds, and whether a video
 * has the page of a short. Every handle and every channel id leads to a channel, which brings out a video a day; handles
 * that begin with "none" lead nowhere.
 */
export class VideoPlatform {
  readonly #channels = new Map(sampleChannels.map((channel) => [channel.id, channel]))
  readonly #published: SampleVideo[] = []
  readonly #now: () => Date

  constructor(now: () => Date) {
    this.#now = now
  }

  /** Brings out a video right now; returns its id. */
  publish({ channelId, title, durationSec, views }: JsonRecord): string {
    // 9 bytes give 12 base64url characters, cut to 11, the length of the sample ids.
    const id = randomBytes(9).toString('base64url').slice(0, 11)
    // `channel()` also stores an unknown channel, without which `#find` would not come upon this
    // video.
    this.#published.push({
      id,
      channel: this.channel(String(channelId)),
      title: textOrNull(title) ?? '새 영상',
      publishedAt: this.#now(),
      durationSec: Number(durationSec ?? 30),
      views: Number(views ?? 1_000),
    })
    return id
  }

  channel(id: string): SampleChannel {
    const known = this.#channels.get(id)
    if (known) return known
    const title = `채널 ${id.slice(2, 8)}`
    const channel = { id, title, category: '바이럴', subscribers: 12_000, subjects: ['새 영상'] }
    // Has to be stored: `#videosOf` compares channels as objects, so a second object with the same
    // id would not match the videos published under the first.
    this.#channels.set(id, channel)
    return channel
  }

  /** The data service. Keys that begin with "spent" have asked enough for today. */
  ask(resource: 'videos' | 'channels' | 'playlistItems', { url }: Exchange): JsonRecord {
    const query = url.searchParams
    const key = query.get('key') ?? ''
    // Keys are checked before the resource, so a refused key gets the same error for each of them.
    if (key.startsWith('spent')) throw refusal(403, 'quotaExceeded', 'You have exceeded your <a href="/">quota</a>.')
    if (!key || key.startsWith('wrong')) throw refusal(400, 'badRequest', 'API key not valid.')
    const base = url.origin
    switch (resource) {
      case 'videos':
        return { items: this.#videosFor(query).map((video) => videoResource(video, base)) }
      case 'channels':
        return { items: this.#channelsFor(query).map((channel) => channelResource(channel, base, this.#now())) }
      case 'playlistItems': {
        // The list of uploads has the channel's id with UU in place of UC, as `channelResource`
        // writes it: UUabc leads to UCabc.
        const channelId = (query.get('playlistId') ?? '').replace(/^UU/, 'UC')
        const videos = this.#videosOf([this.channel(channelId)]).slice(0, Number(query.get('maxResults') ?? 5))
        return { items: videos.map(({ id }) => ({ contentDetails: { videoId: id } })) }
      }
    }
  }

  feed({ url, response }: Exchange): void {
    const channel = this.channel(url.searchParams.get('channel_id') ?? '')
    const entries = this.#videosOf([channel])
      .slice(0, 15)
      .map(
        ({ id, title, publishedAt }) =>
          `<entry><yt:videoId>${id}</yt:videoId><title>${escapeHtml(title)}</title><published>${publishedAt.toISOString()}</published></entry>`,
      )
    response.writeHead(200, { 'content-type': 'text/xml; charset=utf-8' })
    response.end(`<?xml version="1.0" encoding="UTF-8"?><feed>${entries.join('')}</feed>`)
  }

  /** Long videos are sent on from the page of a short to their own. */
  shortsPage({ url, response }: Exchange): void {
    const video = this.#find(url.pathname.slice('/shorts/'.length))
    // The limit is included: 180 seconds is a short, 181 is sent on. An unknown id is sent on too,
    // with nothing after `v=`.
    const isShort = video && video.durationSec <= 180
    if (isShort) response.writeHead(200).end()
    else response.writeHead(302, { location: `/watch?v=${video?.id ?? ''}` }).end()
  }

  watchPage({ url, response }: Exchange): void {
    response.writeHead(this.#find(url.searchParams.get('v') ?? '') ? 200 : 404).end()
  }

  /** Only shorts have upright pictures. */
  picture({ url, response }: Exchange): void {
    // Skips the empty piece before the first slash and the first folder: `/x/abc/oar2.jpg` gives
    // the id abc and the name oar2.jpg.
    const [, , id = '', name = ''] = url.pathname.split('/')
    const video = this.#find(id)
    // Names that begin with `oar` need a video of at most 180 seconds; other names need only a
    // known video.
    const exists = video && (!name.startsWith('oar') || video.durationSec <= 180)
    response.writeHead(exists ? 200 : 404).end()
  }

  #videosOf(channels: readonly SampleChannel[]): readonly SampleVideo[] {
    // Read once, so that the samples and the check on the publishing time use the same moment.
    const now = this.#now()
    // Samples reach back 40 days, so older ones can't be found by id either, while published
    // videos stay.
    return [...this.#published, ...sampleVideos(40, now, channels)]
      .filter(({ channel, publishedAt }) => channels.includes(channel) && publishedAt <= now)
      .sort((one, other) => other.publishedAt.getTime() - one.publishedAt.getTime())
  }

  #find(id: string): SampleVideo | undefined {
    // An id doesn't tell its channel, so the videos of all stored channels are made and searched.
    return this.#videosOf([...this.#channels.values()]).find((video) => video.id === id)
  }

  #videosFor(query: URLSearchParams): readonly SampleVideo[] {
    const all = this.#videosOf([...this.#channels.values()])
    if (query.get('chart') === 'mostPopular') {
      // Works on a copy, and the sort is stable, so videos with equal views stay newest first.
      return all.toSorted((one, other) => other.views - one.views).slice(0, Number(query.get('maxResults') ?? 5))
    }
    const ids = (query.get('id') ?? '').split(',')
    // Ids that lead nowhere are left out without an error. The order is by date and not that of
    // the request, with busy ids at the end.
    return [...all.filter(({ id }) => ids.includes(id)), ...ids.filter(isBusyVideo).map((id) => this.#busyVideo(id))]
  }

  /** Of a busy monitor's videos only the ids are known here; each was seen more often since. */
  #busyVideo(id: string): SampleVideo {
    // Goes up by one each minute and starts again after a million: minute 29,000,123 gives
    // 20,000,123 views.
    const views = 20_000_000 + (Math.floor(this.#now().getTime() / 60_000) % 1_000_000)
    return { id, channel: this.channel(busyChannelId(0)), title: id, publishedAt: this.#now(), durationSec: 30, views }
  }

  #channelsFor(query: URLSearchParams): readonly SampleChannel[] {
    const ids = trimmedText(query.get('id'))
    // Ids win over a handle, and each gives a channel, even one not seen before.
    if (ids) return ids.split(',').map((id) => this.channel(id))
    const name = trimmedText(query.get('forHandle')).replace(/^@/, '')
    if (!name || name.startsWith('none')) return []
    // A handle is the title without spaces, as `channelResource` writes it in `customUrl`, so a
    // handle from an earlier answer leads back to the same channel.
    const named = [...this.#channels.values()].find(({ title }) => title.replaceAll(' ', '') === name)
    if (named) return [named]
    const id = `UC${createHash('sha256').update(name).digest('hex').slice(0, 22)}`
    // `channel(id)` supplies the other fields, and the copy takes the handle as its title. It is
    // stored before the return, which reads it back, and the next request then finds it by title.
    this.#channels.set(id, { ...this.channel(id), title: name })
    return [this.channel(id)]
  }
}

/**
 * The last argument repeats the reason and message in a nested form, with the reason at
 * `error.errors[0].reason`.
 */
const refusal = (status: number, reason: string, message: string) =>
  new Refusal(status, reason, message, { error: { message, errors: [{ reason }] } })

const thumbnails = (base: string, text: string) => ({ medium: { url: thumbnailAddress(base, text) } })

function videoResource(video: SampleVideo, base: string): JsonRecord {
  // Minutes aren't turned into hours: 30 seconds gives PT0M30S, and 1,499 gives PT24M59S.
  const minutes = Math.floor(video.durationSec / 60)
  return {
    id: video.id,
    snippet: {
      title: video.title,
      description: video.channel.category === '영화' ? '영화 제목: 비 오는 부두' : '',
      channelId: video.channel.id,
      channelTitle: video.channel.title,
      publishedAt: video.publishedAt.toISOString(),
      thumbnails: thumbnails(base, video.title),
    },
    statistics: { viewCount: String(video.views), likeCount: String(Math.floor(video.views / 30)), commentCount: '12' },
    contentDetails: { duration: `PT${minutes}M${video.durationSec % 60}S` },
  }
}

function channelResource({ id, title, subscribers }: SampleChannel, base: string, now: Date): JsonRecord {
  // Rises by one at 00:00 UTC, so the figures grow daily. On day 20,100 it is 100, and 12,000
  // subscribers give 12,000 × 300 = 3,600,000 views and 200 videos.
  const days = Math.floor(now.getTime() / 86_400_000) - 20_000
  return {
    id,
    snippet: { title, customUrl: `@${title.replaceAll(' ', '')}`, country: 'KR', thumbnails: thumbnails(base, title) },
    statistics: {
      subscriberCount: String(subscribers),
      viewCount: String(subscribers * (200 + days)),
      videoCount: String(100 + days),
    },
    contentDetails: { relatedPlaylists: { uploads: id.replace(/^UC/, 'UU') } },
  }
}
