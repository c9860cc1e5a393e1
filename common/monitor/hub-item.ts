import type { ReferenceItem } from '../references/reference-records.ts'
import { type ChannelGrade, channelGrade } from '../staff/channel-grade.ts'
import { speedMultiple, type ViewTier, viewTier } from '../staff/video-tiers.ts'
import type { FolderFilter } from './hub-state.ts'
import { type MonitorMatch, shortsMaxSeconds, type VideoForm } from './monitor-records.ts'

/** A row of the hub's lists: a reference saved by hand, or a video of a monitored channel. */
export interface HubItem {
  readonly id: string
  /** Saved by hand, or collected from a channel. */
  readonly src: 'direct' | 'channel'
  readonly fav: boolean
  readonly form: VideoForm | 'mid'
  readonly country: string
  readonly score: string | null
  readonly status: 'collected' | 'todo' | 'done'
  readonly title: string
  readonly note: string
  /** `viewCount` and `durationSec` as cards show them; empty when unknown. */
  readonly views: string
  readonly dur: string
  readonly tags: readonly string[]
  readonly url: string
  readonly thumbnailUrl?: string
  readonly videoId?: string
  readonly origin?: 'mine' | 'base'
  readonly ref?: ReferenceItem
  readonly creditWork?: string
  readonly channelTitle?: string
  readonly channelId?: string
  readonly age?: string
  readonly viewCount?: number
  /** 0 when unknown. */
  readonly publishedMs?: number
  readonly durationSec?: number
}

export const formLabels: Readonly<Record<VideoForm, string>> = { shorts: '숏폼', long: '롱폼' }

/** What a choice of the user's shows, by the word under which the hub's document keeps it; null for every form. */
export const formInView: Readonly<Record<FolderFilter['formView'], VideoForm | null>> = {
  전체: null,
  쇼츠: 'shorts',
  롱폼: 'long',
}

/** A video of unknown length counts as long. */
export const formOfDuration = (seconds: number): VideoForm =>
  seconds > 0 && seconds <= shortsMaxSeconds ? 'shorts' : 'long'

/** An item's own word counts only while its length allows it. */
export const formOfItem = ({ durationSec, form }: Pick<HubItem, 'durationSec' | 'form'>): VideoForm =>
  (durationSec ?? 0) <= shortsMaxSeconds && form === 'shorts' ? 'shorts' : 'long'

export function dominantForm(items: readonly Pick<HubItem, 'durationSec' | 'form'>[]): VideoForm {
  const long = items.filter((item) => formOfItem(item) === 'long').length
  return long > 0 && long >= items.length - long ? 'long' : 'shorts'
}

/** The form of a saved reference, whose type may be anything. */
export const formOfReference = (type: string | null | undefined): HubItem['form'] =>
  type === '롱폼' ? 'long' : type === '미드폼' ? 'mid' : 'shorts'

export const viewGrade = (views: number, form: HubItem['form']): ViewTier | null => viewTier(views, form === 'long')

/** How many times faster than usual for its form a video gains views. */
export const speedRatio = (viewsPerHour: number, form: HubItem['form']): number =>
  speedMultiple(viewsPerHour, form === 'long')

export function gradeOfItems(
  items: readonly Pick<HubItem, 'viewCount' | 'publishedMs'>[],
  isLong: boolean,
  now: number,
): ChannelGrade {
  const videos = items.map(({ viewCount, publishedMs }) => ({ views: viewCount ?? 0, publishedMs: publishedMs ?? 0 }))
  return channelGrade(videos, now, isLong)
}

/** Young videos with that many views are worth an alert. */
const surgeRules = {
  shorts: [
    { withinDays: 7, minViews: 100_000 },
    { withinDays: 1, minViews: 10_000 },
  ],
  long: [
    { withinDays: 7, minViews: 5_000 },
    { withinDays: 1, minViews: 1_000 },
  ],
} as const

const dayMs = 86_400_000

export function isSurge(
  {
    publishedAt,
    form,
    durationSec,
    viewCount,
  }: Pick<MonitorMatch, 'publishedAt' | 'form' | 'durationSec' | 'viewCount'>,
  now: number,
): boolean {
  const ageDays = (now - Date.parse(publishedAt)) / dayMs
  const rules = surgeRules[form ?? formOfDuration(durationSec)]
  return rules.some(({ withinDays, minViews }) => ageDays <= withinDays && viewCount >= minViews)
}
