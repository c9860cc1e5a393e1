import { useEffect, useState } from 'react'
import type { MatchSegment } from '../../../common/search/search-result.ts'
import { thumbnailUrls } from '../../../common/staff/video-tiers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'

/** Address of a picture of the piece; null while there is none. */
export function useSceneThumbnail(segment: MatchSegment | null): string | null {
  const { searchLocalThumbnail } = useDesktop()
  const { source = null, video_id: video = '', original_range: [start] = [0] } = segment ?? {}
  const second = Math.max(0, Math.floor(start))
  const key = source === 'private' && video ? `${video}@${second}` : null
  const [local, setLocal] = useState<{ readonly key: string; readonly address: string } | null>(null)
  useEffect(() => {
    if (!key) return
    searchLocalThumbnail(video, second).then(
      (answer) => {
        if ('data_url' in answer) setLocal({ key, address: answer.data_url })
      },
      () => {
        // The place of the picture stays as it is.
      },
    )
  }, [key, video, second, searchLocalThumbnail])
  if (source === 'shared') return thumbnailUrls(video, false).at(-1) ?? null
  return local && local.key === key ? local.address : null
}
