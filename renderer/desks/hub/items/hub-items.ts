import { formatAge } from '../../../../common/archive/channel-texts.ts'
import { formOfDuration, formOfReference, type HubItem } from '../../../../common/monitor/hub-item.ts'
import type { MonitorMatch } from '../../../../common/monitor/monitor-records.ts'
import { thumbnailAddress } from '../../../../common/projects/video-id.ts'
import type { ChannelVideo, ReferenceItem } from '../../../../common/references/reference-records.ts'
import { clipDuration, compactCount } from '../../../../common/staff/video-texts.ts'

/** The three origins of a row in the hub's lists. */

const dayMs = 86_400_000
const noTags: readonly string[] = []

export function referenceToHubItem(reference: ReferenceItem): HubItem {
  const { id, video_id, origin } = reference
  return {
    id,
    src: 'direct',
    fav: reference.favorite,
    form: formOfReference(reference.yt_type),
    country: reference.country ?? '',
    score: reference.score || null,
    status: 'collected',
    title: reference.title,
    note: reference.comment || reference.feature || '',
    views: '',
    dur: '',
    tags: [reference.category, reference.subtype].flatMap((tag) => tag || []),
    url: reference.url,
    ...(video_id && { thumbnailUrl: thumbnailAddress(video_id, 'mqdefault'), videoId: video_id }),
    origin,
    ref: reference,
  }
}

export function matchToHubItem(match: MonitorMatch, now: number): HubItem {
  const { form, status, creditWork, channelId, channelTitle } = match
  return {
    ...channelVideo(match, channelId, channelTitle, now),
    ...(form && { form }),
    status: status === 'discovered' ? 'collected' : status,
    ...(creditWork !== undefined && { creditWork }),
  }
}

export const uploadToHubItem = (video: ChannelVideo, channelId: string, channelTitle: string, now: number): HubItem =>
  channelVideo(video, channelId, channelTitle, now)

/** Whole days since the video came out; 0 when that is unknown. */
export const daysOld = (publishedAt: string, now: number): number =>
  Math.max(0, Math.floor((now - Date.parse(publishedAt)) / dayMs)) || 0

function channelVideo(video: ChannelVideo, channelId: string, channelTitle: string, now: number): HubItem {
  const { videoId, thumbnailUrl, viewCount, durationSec = 0, publishedAt } = video
  const views = compactCount(viewCount)
  return {
    id: videoId,
    src: 'channel',
    fav: false,
    form: formOfDuration(durationSec),
    country: '',
    score: null,
    status: 'collected',
    title: video.title,
    note: '',
    views,
    dur: clipDuration(durationSec),
    tags: noTags,
    url: video.url,
    ...(thumbnailUrl && { thumbnailUrl }),
    videoId,
    channelTitle,
    channelId,
    age: formatAge(publishedAt, now),
    viewCount,
    publishedMs: Date.parse(publishedAt) || 0,
    durationSec,
  }
}
