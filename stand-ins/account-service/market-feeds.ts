/*
 * Builds the company's feeds afresh for each request and stores nothing. Three of them take videos
 * from `sampleVideos`, give them the shared fields of `commonFields` and add their own; the actors
 * come from fixed names. Where a video needs a language, a work or a fate, the hash of its id
 * decides, so the same id gets the same choice on every request.
 */
import { fnv1a32 } from '../../common/hashing.ts'
import { type SampleVideo, sampleChannels, sampleVideos, thumbnailAddress } from './sample-videos.ts'

/** What the company collects for everybody: rising videos, finds of the scouts, vanished videos and rising actors. */

const watchAddress = (id: string) => `https://www.youtube.com/watch?v=${id}`

const commonFields = (video: SampleVideo, baseUrl: string) => ({
  videoId: video.id,
  url: watchAddress(video.id),
  title: video.title,
  thumbnailUrl: thumbnailAddress(baseUrl, video.title),
  publishedAt: video.publishedAt.toISOString(),
  durationSec: video.durationSec,
  viewCount: video.views,
  channelId: video.channel.id,
  channelTitle: video.channel.title,
  channelThumbnailUrl: thumbnailAddress(baseUrl, video.channel.title.slice(0, 2)),
  subscriberCount: video.channel.subscribers,
})

export function surgeFeed(now: Date, baseUrl: string) {
  // The ratio is views per subscriber, rounded to one decimal before sorting: 31,000 views for
  // 12,000 subscribers give 2.6. Videos with equal rounded ratios keep the order they came in.
  const videos = sampleVideos(7, now)
    .map((video) => ({ video, surgeRatio: Math.round((video.views / video.channel.subscribers) * 10) / 10 }))
    .sort((a, b) => b.surgeRatio - a.surgeRatio)
  return {
    videos: videos.map(({ video, surgeRatio }) => ({
      ...commonFields(video, baseUrl),
      capturedAt: now.toISOString(),
      surgeRatio,
    })),
    dataCapturedAt: now.toISOString(),
    collectedAt: now.getTime(),
    stale: false,
  }
}

const countries = [
  { key: 'KR', label: '한국' },
  { key: 'VN', label: '베트남' },
  { key: 'TW', label: '대만' },
  { key: 'JP', label: '일본' },
]
/**
 * The entry with the null key is the group for the rest; its videos carry `languageGroup: null`.
 */
const languages = [
  { key: 'en', label: '영어' },
  { key: 'ja', label: '일본어' },
  { key: 'es', label: '스페인어' },
  { key: null, label: '기타' },
]

export function scoutFeed(topic: unknown, now: Date, baseUrl: string) {
  // An unknown or missing topic falls back to Korea, and the reply's `topic` tells which one was
  // used.
  const country = countries.find(({ key }) => key === topic) ?? { key: 'KR', label: '한국' }
  const travellers = sampleChannels.filter(({ category }) => category === '해외반응')
  // The new title must follow the shared fields to replace theirs. The thumbnail is still made
  // from the title without the country.
  const videos = sampleVideos(40, now, travellers).map((video) => ({
    ...commonFields(video, baseUrl),
    title: `${country.label} 여행 · ${video.title}`,
    likeCount: Math.floor(video.views / 30),
    commentCount: Math.floor(video.views / 400),
    languageGroup: languages[fnv1a32(video.id) % languages.length]?.key ?? null,
    firstSeenAt: video.publishedAt.toISOString(),
    refreshedAt: now.toISOString(),
  }))
  // The topic changes only the titles, not which videos are chosen, so one count holds for every
  // country.
  return {
    topic: country.key,
    topics: countries.map((entry) => ({ ...entry, count: videos.length })),
    languages,
    videos,
    minDurationSec: 180,
    lastCollectedAt: now.toISOString(),
    collectedAt: now.getTime(),
    stale: false,
  }
}

/**
 * Null stands for a video whose work isn't known: `deletionPage` counts these in `workMissing`,
 * and `risingActors` leaves the entry out.
 */
const works = ['비 오는 부두', '두 번째 편지', '골목의 왕', '마지막 손님', null]

/** Every fourth video has been taken down some days after it came out. */
export function deletionPage(query: URLSearchParams, now: Date, baseUrl: string) {
  // Days are UTC dates such as "2026-03-05", which sort as text in order of time; the `goneSince`
  // comparison relies on that.
  const day = (time: number) => new Date(time).toISOString().slice(0, 10)
  const goneSince = query.get('goneSince')
  const films = sampleChannels.filter(({ category }) => category === '영화' || category === '예능')
  const all = sampleVideos(Math.min(365, Number(query.get('days') ?? 90)), now, films).map((video) => {
    const published = video.publishedAt.getTime()
    const hash = fnv1a32(video.id)
    // The hash sets a life of 2 to 31 days. A hash of 32 is divisible by 4 and gives 2 + 2 = 4
    // days, so a video published on 1 March is gone from 5 March, but only once that moment has
    // passed; a hash of 33 never goes.
    const end = published + (2 + (hash % 30)) * 24 * 3_600_000
    const gone = hash % 4 === 0 && end < now.getTime() ? day(end) : null
    return {
      ...commonFields(video, baseUrl),
      form: 'shorts',
      first: day(published),
      last: gone ?? day(now.getTime()),
      gone,
      returns: 0,
      work: works[hash % works.length] ?? null,
    }
  })
  // With `goneSince` the videos that are still up drop out as well, not just those taken down
  // earlier.
  const records = goneSince ? all.filter(({ gone }) => gone !== null && gone >= goneSince) : all
  // The cursor is a position in the filtered list, so it fits only the same query. With 2,300
  // records and the default limit the cursors are "1000", "2000" and then null, while `total`
  // stays 2,300 on every page.
  const start = Number(query.get('cursor') ?? 0)
  const end = start + Number(query.get('limit') ?? 1_000)
  return {
    asOf: day(now.getTime()),
    total: records.length,
    workMissing: records.filter(({ work }) => work === null).length,
    records: records.slice(start, end),
    nextCursor: end < records.length ? String(end) : null,
  }
}

export function risingActors(now: Date, baseUrl: string) {
  // Figures fall with the place in the list: popularity runs 90, 83, 76 and mentions 40, 37, 34,
  // so the names are already in order of rank.
  const actor = (name: string, index: number) => ({
    tmdbId: 1_000 + index,
    name,
    profileUrl: thumbnailAddress(baseUrl, name),
    popularity: 90 - index * 7,
    mentionCount: 40 - index * 3,
    knownFor: works.flatMap((title) => (title ? [{ title, year: '2025', riskLabel: null, posterUrl: null }] : [])),
  })
  return {
    asOf: now.toISOString().slice(0, 10),
    korean: ['한서율', '도윤재', '민가온', '백이든'].map(actor),
    international: ['Mara Ellison', 'Theo Brandt', 'Ines Calder'].map(actor),
  }
}
