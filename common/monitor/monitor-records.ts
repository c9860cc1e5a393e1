/** What the channel monitor keeps and hands to the screens. */

export const videoForms = ['shorts', 'long'] as const
export type VideoForm = (typeof videoForms)[number]

/** The longest video that counts as a short. */
export const shortsMaxSeconds = 180

/** A video is collected when it is young enough and seen often enough. */
export interface FolderCriterion {
  /** Largest age in days. */
  readonly withinDays: number
  readonly minViews: number
}

export interface MonitorCriterion extends FolderCriterion {
  readonly form: VideoForm
}

/** A time of day at which every channel is checked, in local time. */
export interface MonitorSchedule {
  readonly id: string
  readonly hour: number
  readonly minute: number
  readonly enabled: boolean
}

/** A channel as the video platform describes it, and what the user wrote beside it. */
export interface ChannelProfile {
  readonly id: string
  readonly title: string
  readonly thumbnailUrl: string
  readonly uploadsPlaylistId: string
  /** The channel's own address name. */
  readonly handle?: string
  /** A language group, or the text that the user set. */
  readonly country?: string
  /** Null when the channel hides it. */
  readonly subscriberCount?: number | null
  readonly viewCount?: number
  readonly videoCount?: number
  readonly tags?: readonly string[]
  readonly memo?: string
}

export interface MonitoredChannel extends ChannelProfile {
  readonly addedAt: number
  readonly updatedAt?: number
  /** The figures were read again since they were last sent to the account service. */
  readonly metaFresh?: boolean
  /** Rises on the server when the channel's criteria change; 0 when unknown. */
  readonly collectionRevision: number
  /** The newest video seen in the channel's feed, and when it came out. The time 0 asks for the whole window again. */
  readonly lastVideoId: string | null
  readonly lastPublishedAt: number | null
  /** 0 means now. */
  readonly nextCheckAt: number
  readonly backoffUntil: number | null
  readonly backoffStepMs: number | null
}

/** Without the collector's own notes, which show nowhere, but for whether it has read the channel. */
export const shownOfChannel = (channel: MonitoredChannel) => ({
  ...channel,
  lastVideoId: channel.lastVideoId !== null,
  lastPublishedAt: null,
  nextCheckAt: null,
  backoffUntil: null,
  backoffStepMs: null,
  metaFresh: null,
  updatedAt: null,
})

export const matchStatuses = ['discovered', 'todo', 'done'] as const
export type MatchStatus = (typeof matchStatuses)[number]

/** A collected video. */
export interface MonitorMatch {
  readonly videoId: string
  readonly url: string
  readonly title: string
  readonly channelId: string
  readonly channelTitle: string
  readonly thumbnailUrl: string
  readonly viewCount: number
  /** ISO 8601; empty when unknown. */
  readonly publishedAt: string
  readonly durationSec: number
  readonly form?: VideoForm
  /** The work that the description credits. */
  readonly creditWork?: string
  readonly matchedAt: number
  readonly matchedRule: MonitorCriterion
  readonly status: MatchStatus
  readonly todoAt: number | null
  readonly remadeAt: number | null
  readonly updatedAt?: number
}

export interface MonitorConfig {
  readonly channels: readonly MonitoredChannel[]
  readonly criteria: readonly MonitorCriterion[]
  readonly schedules: readonly MonitorSchedule[]
  readonly lastCheckAt: number | null
}

export interface MatchesView {
  readonly matches: readonly MonitorMatch[]
  /** Rises with every change of the list. */
  readonly revision: number
  /** Discovered since the user last looked. */
  readonly newCount: number
}

/** What has changed in the list of collected videos. Its revisions rise with every change. */
export interface MatchNews {
  /** The revision that the changes build on. They complete a copy of that revision, or of a later one. */
  readonly since: number
  readonly revision: number
  /** New and changed ones, in the order of the list. */
  readonly changed: readonly MonitorMatch[]
  readonly gone: readonly string[]
}

/** News of the monitor. */
export interface MonitorUpdate extends Pick<MatchesView, 'newCount'> {
  /** False while its server can't be reached: the channels are empty then, though nothing is gone. */
  readonly available: boolean
  readonly owner: string | null
  readonly config: MonitorConfig
  /** The whole list would keep the page busy with each new video. */
  readonly matches: MatchNews
  readonly checkedAt: number
}

export const defaultCriteria: readonly MonitorCriterion[] = [
  { form: 'shorts', withinDays: 30, minViews: 0 },
  { form: 'long', withinDays: 30, minViews: 0 },
]

export interface ChannelAdded {
  readonly status: 'added' | 'already_exists'
  readonly channel: MonitoredChannel
}

export interface CheckResult extends MatchesView {
  readonly checkedAt: number
  readonly errors: readonly string[]
}

/** A video whose form the screen found out by asking the platform. */
export interface FormCorrection {
  readonly videoId: string
  readonly form: VideoForm
}

/** A channel's figures on one day. */
export interface ChannelSnapshot {
  /** YYYY-MM-DD */
  readonly d: string
  /** Null when the channel hides them. */
  readonly subs: number | null
  readonly views: number
  readonly videos: number
  readonly handle?: string
  readonly country?: string
}

/** A video's views on one day. */
export interface VideoSnapshot {
  readonly d: string
  readonly v: number
  /** "unavailable": the platform didn't show the video on that day. */
  readonly availability: 'available' | 'unavailable'
}

/** A video's figures as the platform gives them now. */
export interface VideoStat {
  readonly videoId: string
  readonly viewCount: number
  readonly likeCount: number | null
  readonly commentCount: number | null
  readonly creditWork?: string
}
