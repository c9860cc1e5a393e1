import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'
import { isLongVideo } from '../../../../common/staff/video-tiers.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'

/** Whether a video is a short. Its length settles that only above three minutes; for the others the platform is asked. */

const longestShortSec = 180
const probesAtOnce = 8

type Timed = Pick<TrendingVideo, 'videoId' | 'durationSec'>

/** Answers of the platform, true for a short. They serve every desk while the window is open. */
const shortsProbeCache = new Map<string, boolean>()

export function isLongRow({ videoId, durationSec }: Timed): boolean {
  const answer = shortsProbeCache.get(videoId)
  if (answer === undefined && durationSec <= 0) return false
  return isLongVideo(durationSec, answer ?? durationSec <= longestShortSec)
}

/**
 * Asks about the rows that may be shorts, each once for `asked`, a few at a time, and tells after each few that brought an
 * answer. The returned function ends it.
 */
export function probeForms(
  rows: readonly Timed[],
  asked: Set<string>,
  desktop: Pick<Desktop, 'videoProbeForm'>,
  onAnswers: () => void,
): () => void {
  const candidates = rows.filter(({ videoId, durationSec }) => durationSec <= longestShortSec && !asked.has(videoId))
  let isWanted = true
  void (async () => {
    for (let from = 0; from < candidates.length && isWanted; from += probesAtOnce) {
      const batch = candidates.slice(from, from + probesAtOnce).map(({ videoId }) => videoId)
      for (const id of batch) asked.add(id)
      const forms = await Promise.all(batch.map((id) => desktop.videoProbeForm(id).catch(() => null)))
      if (!isWanted) return
      let hasAnswers = false
      batch.forEach((id, index) => {
        const form = forms[index]
        if (!form) return
        shortsProbeCache.set(id, form === 'shorts')
        hasAnswers = true
      })
      if (hasAnswers) onAnswers()
    }
  })()
  return () => {
    isWanted = false
  }
}
