import type { VideoForm } from '../../../common/monitor/monitor-records.ts'
import { isVideoId } from '../../../common/projects/video-id.ts'
import type { PlatformRequest } from './data-api.ts'

/** What the platform shows without a key: the feeds of channels, and whether a page or a picture exists. */
export interface PlatformPages {
  fetchChannelFeed(channelId: string): Promise<ChannelFeed>
  /** Whether the platform shows a video as a short; null when it doesn't tell. */
  probeVideoForm(videoId: string): Promise<VideoForm | null>
  /** What an earlier probe found. */
  knownForm(videoId: string): VideoForm | null
}

export type ChannelFeed =
  | { readonly ok: true; readonly entries: readonly FeedEntry[] }
  /** Without a status when no answer came. */
  | { readonly ok: false; readonly status: number | null }

export interface FeedEntry {
  readonly videoId: string
  readonly publishedMs: number
}

export interface PlatformPagesParts {
  readonly web: string
  readonly images: string
  readonly request: PlatformRequest
  /** Called for each question to the web pages: the platform blocks whoever asks too often. */
  readonly countHit: () => void
}

const feedLimitMs = 30_000
const probeLimitMs = 20_000
/** Only shorts have these upright pictures. */
const shortsPictures = ['oar2', 'oardefault'] as const

export function platformPages({ web, images, request, countHit }: PlatformPagesParts): PlatformPages {
  const forms = new Map<string, VideoForm>()

  /** The status; null for a redirect and for no answer. */
  const statusOf = async (address: string, redirect: 'error' | 'follow'): Promise<number | null> => {
    try {
      const options = { method: 'HEAD', redirect, signal: AbortSignal.timeout(probeLimitMs) } as const
      return (await request(address, options)).status
    } catch {
      return null
    }
  }

  const pageStatus = (path: string) => {
    countHit()
    return statusOf(`${web}${path}`, 'error')
  }

  async function findForm(videoId: string): Promise<VideoForm | null> {
    for (const picture of shortsPictures) {
      if ((await statusOf(`${images}/vi/${videoId}/${picture}.jpg`, 'follow')) === 200) return 'shorts'
    }
    const asShort = await pageStatus(`/shorts/${videoId}`)
    if (asShort !== null) return isSuccess(asShort) ? 'shorts' : null
    const asVideo = await pageStatus(`/watch?v=${videoId}`)
    return asVideo !== null && isSuccess(asVideo) ? 'long' : null
  }

  return {
    knownForm: (videoId) => forms.get(videoId) ?? null,
    probeVideoForm: async (videoId) => {
      // Ids come from outside; anything else would ask for another page.
      if (!isVideoId(videoId)) return null
      const form = forms.get(videoId) ?? (await findForm(videoId))
      if (form) forms.set(videoId, form)
      return form
    },
    fetchChannelFeed: async (channelId) => {
      try {
        const address = `${web}/feeds/videos.xml?${new URLSearchParams({ channel_id: channelId })}`
        const answer = await request(address, { signal: AbortSignal.timeout(feedLimitMs) })
        if (!answer.ok) return { ok: false, status: answer.status }
        const text = await answer.text()
        // A page that asks for consent or says that something is being mended is no feed without videos.
        return /<feed[\s>]/.test(text)
          ? { ok: true, entries: parseChannelFeed(text) }
          : { ok: false, status: answer.status }
      } catch {
        return { ok: false, status: null }
      }
    },
  }
}

const isSuccess = (status: number): boolean => status >= 200 && status < 300

function parseChannelFeed(xml: string): readonly FeedEntry[] {
  return [...xml.matchAll(/<entry\b[^>]*>([\s\S]*?)<\/entry>/g)].flatMap(([, entry = '']) => {
    const videoId = elementText(entry, 'yt:videoId')
    const publishedMs = Date.parse(elementText(entry, 'published'))
    return videoId && !Number.isNaN(publishedMs) ? [{ videoId, publishedMs }] : []
  })
}

const elementText = (xml: string, name: string): string =>
  new RegExp(`<${name}\\b[^>]*>([^<]*)</${name}>`).exec(xml)?.[1]?.trim() ?? ''
