import type { VideoForm } from '../../common/monitor/monitor-records.ts'
import { thumbnailAddress } from '../../common/projects/video-id.ts'

const variants: Readonly<Record<VideoForm, readonly string[]>> = {
  shorts: ['maxresdefault', 'oar2', 'oardefault', 'mqdefault'],
  long: ['maxresdefault', 'mqdefault'],
}

/** Where a hub item's picture may be found, the best one first. The item's own is the last resort. */
export function hubThumbnailCandidates(form: VideoForm, videoId: string | undefined, own: string): readonly string[] {
  return [...(videoId ? variants[form].map((variant) => thumbnailAddress(videoId, variant)) : []), own]
}
