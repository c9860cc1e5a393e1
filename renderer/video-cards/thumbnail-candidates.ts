import type { FormLabel } from '../../common/monitor/hub-item.ts'
import { thumbnailAddress } from '../../common/projects/video-id.ts'

const variants: Readonly<Record<FormLabel, readonly string[]>> = {
  쇼츠: ['maxresdefault', 'oar2', 'oardefault', 'mqdefault'],
  롱폼: ['maxresdefault', 'mqdefault'],
}

/** Where a hub item's picture may be found, the best one first. The item's own is the last resort. */
export function hubThumbnailCandidates(form: FormLabel, videoId: string | undefined, own: string): readonly string[] {
  return [...(videoId ? variants[form].map((variant) => thumbnailAddress(videoId, variant)) : []), own]
}
