import { formOfItem, type HubItem, speedRatio, viewGrade } from '../../common/monitor/hub-item.ts'
import type { VideoStat } from '../../common/monitor/monitor-records.ts'
import { type SpeedTier, speedTier, type ViewTier, videoVph } from '../../common/staff/video-tiers.ts'

/** How a video does, as every view of the hub tells it. */
export interface VideoMeasures {
  readonly views: number
  /** Null while nobody can say: the publish time isn't known, or nobody has watched yet. */
  readonly perHour: number | null
  /** How many times faster than usual for its form. */
  readonly ratio: number | null
  readonly speed: SpeedTier | null
}

type Measured = Pick<HubItem, 'durationSec' | 'form' | 'viewCount' | 'publishedMs'>

/** The newest count that is known. */
export const currentViews = (item: Pick<HubItem, 'viewCount'>, stat: VideoStat | undefined): number =>
  stat?.viewCount ?? item.viewCount ?? 0

export function measuresOf(item: Measured, stat: VideoStat | undefined, now: number): VideoMeasures {
  const views = currentViews(item, stat)
  const perHour = videoVph(views, item.publishedMs ?? null, null, now)
  const ratio = perHour === null ? null : speedRatio(perHour, formOfItem(item))
  return { views, perHour, ratio, speed: ratio === null ? null : speedTier(ratio) }
}

/** The grade by the form that the video's length tells, as the cards show it. */
export const gradeByLength = (item: Measured, views: number): ViewTier | null => viewGrade(views, formOfItem(item))

/** "12", "9.5" */
export const ratioText = (ratio: number): string => (ratio >= 10 ? String(Math.round(ratio)) : ratio.toFixed(1))
