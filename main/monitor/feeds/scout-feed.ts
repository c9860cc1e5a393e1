/*
 * Asks the server for the videos of one country and shapes the reply into a feed that screens can
 * use without further checks for missing fields. The topic is normalized first, then KeptFeed
 * keeps a separate list under it, and the fetch normalizes the reply before it is stored. A
 * failure or a stale reply reaches the screen as a note beside the list. The normalizers hold no
 * state and can be used without the feed.
 */
import { isRecord, type JsonRecord, listOf, trimmedText } from '../../../common/json-fields.ts'
import { numberOrNull, text } from '../../../common/json-shape.ts'
import type { ScoutFeed, ScoutVideo } from '../../../common/monitor/market-feeds.ts'
import { watchAddress } from '../../../common/projects/video-id.ts'
import type { FeedParts } from './feed-parts.ts'
import { askFeed } from './feed-request.ts'
import { KeptFeed } from './kept-feed.ts'
import { staleListNote } from './surge-feed.ts'

/**
 * The stale flag travels beside the feed because it is turned into a note only when the list is
 * handed out.
 */
interface ScoutList {
  readonly feed: ScoutFeed
  readonly stale: boolean
}

/** Videos about a country that the maker's server has collected. */
export function scoutFeed({ account, base, request, timers, log }: FeedParts) {
  const feed = new KeptFeed<ScoutList>({
    timers,
    account,
    freshMs: 5 * 60_000,
    fetch: async ({ credential }, topic) => {
      const data = await askFeed(
        {
          address: `${base}/api/runner/scout`,
          body: { device_token: credential, topic },
          limitMs: 20_000,
          name: 'scout',
          lateText: '회사 서버가 답이 늦어요. 잠시 뒤 「새로고침」을 눌러 주세요.',
          offlineText: '회사 서버에 닿지 못했어요 — 인터넷 연결을 확인해 주세요.',
        },
        request,
        timers,
      )
      return { feed: normalizeScoutFeed(data, topic, timers.now()), stale: data.stale === true }
    },
    // An empty list isn't worth showing in place of a failure, so the failure itself reaches the
    // caller then.
    isEmpty: (list) => list.feed.videos.length === 0,
    onFailure: (topic, message) => log.warn('main', 'scout feed fetch failed', { topic, message }),
  })
  return {
    reset: () => feed.reset(),
    get: async (force: boolean, topic: unknown): Promise<ScoutFeed> => {
      // The topic is normalized before it becomes the key, so "kr" and " KR " share one kept list
      // and one request.
      const { feed: list, lastError } = await feed.get(force, normalizeScoutTopic(topic))
      // A failure outranks the server's own word that the list is stale.
      const note = lastError ?? (list.stale ? staleListNote : null)
      // Without a note the field is absent, not null.
      return { ...list.feed, ...(note !== null && { lastError: note }) }
    },
  }
}

/** A country's two letters; Korea for everything else. */
export function normalizeScoutTopic(value: unknown): string {
  // For example " us " becomes "US", while "USA" and a missing value become "KR".
  const topic = trimmedText(value).toUpperCase()
  return /^[A-Z]{2}$/.test(topic) ? topic : 'KR'
}

const defaultMinDurationSec = 180

/**
 * The asked topic and the time are fallbacks for a reply that doesn't name its own.
 */
export function normalizeScoutFeed(data: JsonRecord, asked: string, now: number): ScoutFeed {
  const rows = (value: unknown) => listOf(value).filter(isRecord)
  // When a video id occurs twice, the first row wins and keeps its place.
  const videos = firstOfEach(
    rows(data.videos).flatMap((row) => readScoutVideo(row) ?? []),
    ({ videoId }) => videoId,
  )
  // This one isn't put into capitals: a reply with "us" fails the pattern below and the asked
  // topic is used.
  const topic = trimmedText(data.topic)
  const languages = rows(data.languages)
    .map(({ key, label }) => ({ key: text(key) || null, label: text(label) }))
    .filter(({ label }) => label)
  // Stands in for the languages when the reply names none: the groups found among the videos, in
  // order of first appearance, where null is the group of videos without a language.
  const groups = [...new Set(videos.map(({ languageGroup }) => languageGroup))]
  // A missing, zero or negative minimum ends up as the default of 180 seconds.
  const minDurationSec = numberOrNull(data.minDurationSec) ?? 0
  return {
    topic: /^[A-Z]{2}$/.test(topic) ? topic : asked,
    topics: firstOfEach(
      rows(data.topics)
        .map(({ key, label, count }) => ({
          key: trimmedText(key),
          label: trimmedText(label),
          count: amount(count) ?? 0,
        }))
        .filter(({ key, label }) => /^[A-Z]{2}$/.test(key) && label),
      ({ key }) => key,
    ),
    videos,
    languages: languages.length > 0 ? languages : groups.map((key) => ({ key, label: key ?? '기타' })),
    minDurationSec: minDurationSec > 0 ? minDurationSec : defaultMinDurationSec,
    lastCollectedAt: timeOf(data.lastCollectedAt),
    fetchedAt: timeOf(data.collectedAt) ?? now,
  }
}

/**
 * Counts that are missing or negative stay null, so a screen can tell unknown from zero; an
 * unknown duration becomes 0 instead. A publishing date is passed on as the original text, but
 * only if it parses to a time after the start of 1970.
 */
function readScoutVideo(row: JsonRecord): ScoutVideo | null {
  const videoId = trimmedText(row.videoId)
  if (!videoId) return null
  const publishedAt = text(row.publishedAt)
  return {
    videoId,
    url: watchAddress(videoId),
    title: text(row.title),
    channelId: text(row.channelId),
    channelTitle: text(row.channelTitle),
    channelThumbnailUrl: text(row.channelThumbnailUrl),
    thumbnailUrl: text(row.thumbnailUrl),
    publishedAt: Date.parse(publishedAt) > 0 ? publishedAt : null,
    durationSec: amount(row.durationSec) ?? 0,
    viewCount: amount(row.viewCount),
    likeCount: amount(row.likeCount),
    commentCount: amount(row.commentCount),
    subscriberCount: amount(row.subscriberCount),
    languageGroup: trimmedText(row.languageGroup) || null,
    firstSeenAt: text(row.firstSeenAt),
    refreshedAt: text(row.refreshedAt),
  }
}

/**
 * Zero is a valid amount; -1 gives null.
 */
function amount(value: unknown): number | null {
  const found = numberOrNull(value)
  return found !== null && found >= 0 ? found : null
}

/** A time as text or number; null for none, and for the beginning of time. */
function timeOf(value: unknown): number | null {
  // Unreadable text parses to NaN, which fails the comparison below and so gives null as well.
  const time = typeof value === 'string' ? Date.parse(value) : numberOrNull(value)
  return time !== null && time > 0 ? time : null
}

/**
 * A Map keeps the order of insertion, so the entries stay in the order of the list.
 */
function firstOfEach<T>(entries: readonly T[], keyOf: (entry: T) => string): readonly T[] {
  const first = new Map<string, T>()
  for (const entry of entries) if (!first.has(keyOf(entry))) first.set(keyOf(entry), entry)
  return [...first.values()]
}
