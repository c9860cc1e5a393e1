import type { ReferenceItem } from '../references/reference-records.ts'
import { type ChannelGrade, channelGrade } from '../staff/channel-grade.ts'
import { speedMultiple, type ViewTier, viewTier } from '../staff/video-tiers.ts'
import { type MonitorMatch, shortsMaxSeconds } from './monitor-records.ts'

/** A row of the hub's lists: a reference saved by hand, or a video of a monitored channel. */
export interface HubItem {
  readonly id: string
  /** Saved by hand, or collected from a channel. */
  readonly src: 'direct' | 'channel'
  readonly fav: boolean
  readonly form: FormLabel | '미드폼'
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
  /** In milliseconds; 0 when unknown. */
  readonly publishedAt?: number
  readonly durationSec?: number
}

export type FormLabel = '쇼츠' | '롱폼'

export const formDisplayNames: Readonly<Record<FormLabel, string>> = { 쇼츠: '숏폼', 롱폼: '롱폼' }

/** A video of unknown length counts as long. */
export const formOfDuration = (seconds: number): FormLabel =>
  seconds > 0 && seconds <= shortsMaxSeconds ? '쇼츠' : '롱폼'

/** An item's own word counts only while its length allows it. */
export const formOfItem = ({ durationSec, form }: Pick<HubItem, 'durationSec' | 'form'>): FormLabel =>
  (durationSec ?? 0) <= shortsMaxSeconds && form === '쇼츠' ? '쇼츠' : '롱폼'

export function dominantForm(items: readonly Pick<HubItem, 'durationSec' | 'form'>[]): FormLabel {
  const long = items.filter((item) => formOfItem(item) === '롱폼').length
  return long > 0 && long >= items.length - long ? '롱폼' : '쇼츠'
}

/** The form of a saved reference, whose type may be anything. */
export const platformLabel = (type: string | null | undefined): HubItem['form'] =>
  type === '롱폼' || type === '미드폼' ? type : '쇼츠'

export const viewGrade = (views: number, form: HubItem['form']): ViewTier | null => viewTier(views, form === '롱폼')

/** How many times faster than usual for its form a video gains views. */
export const speedRatio = (viewsPerHour: number, form: HubItem['form']): number =>
  speedMultiple(viewsPerHour, form === '롱폼')

export function gradeOfItems(
  items: readonly Pick<HubItem, 'viewCount' | 'publishedAt'>[],
  isLong: boolean,
  now: number,
): ChannelGrade {
  const videos = items.map(({ viewCount, publishedAt }) => ({ views: viewCount ?? 0, publishedMs: publishedAt ?? 0 }))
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
  const rules = surgeRules[form ?? (formOfDuration(durationSec) === '쇼츠' ? 'shorts' : 'long')]
  return rules.some(({ withinDays, minViews }) => ageDays <= withinDays && viewCount >= minViews)
}
