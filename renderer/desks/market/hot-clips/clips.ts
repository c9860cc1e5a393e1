import { type ChannelGrade, channelGrade } from '../../../../common/staff/channel-grade.ts'
import { speedMultiple, videoVph } from '../../../../common/staff/video-tiers.ts'
import type { ListedVideo } from '../trending/trending-sources.ts'
import { isLongRow } from '../trending/video-forms.ts'
import type { Clip } from './clip-filter.ts'

/** Works out of each listed video what the desk's filters, cards and keywords ask for. */
export function clipsOf(
  rows: readonly ListedVideo[],
  keywords: ReadonlyMap<string, ReadonlySet<string>>,
  now: number,
): readonly Clip[] {
  return rows.map((row) => {
    const long = isLongRow(row)
    const publishedMs = timeOf(row.publishedAt)
    const capturedMs = timeOf(row.capturedAt ?? '')
    const seenAt = publishedMs && capturedMs > publishedMs ? capturedMs : null
    const perHour = videoVph(row.viewCount, publishedMs || null, seenAt, now)
    return {
      row,
      long,
      publishedMs,
      capturedMs: seenAt,
      perHour,
      speed: perHour === null ? 0 : speedMultiple(perHour, long),
      keywords: keywords.get(row.videoId) ?? new Set(),
    }
  })
}

const timeOf = (text: string): number => Date.parse(text) || 0

const minSurgeChannelVideos = 3

/** How well each channel's listed videos do. Among rising videos one or two say nothing about their channel. */
export function gradesOf(clips: readonly Clip[], surge: boolean, now: number): ReadonlyMap<string, ChannelGrade> {
  const grades = new Map<string, ChannelGrade>()
  for (const [channel, own] of Map.groupBy(clips, ({ row }) => row.channelId)) {
    if (surge && own.length < minSurgeChannelVideos) continue
    const videos = own.map(({ row, publishedMs, long }) => ({ views: row.viewCount, publishedMs, long }))
    grades.set(channel, channelGrade(videos, now, own.filter(({ long }) => long).length * 2 >= own.length))
  }
  return grades
}
