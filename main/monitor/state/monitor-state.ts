import {
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOrNull,
  textsOf,
  trimmedText,
} from '../../../common/json-fields.ts'
import { number, numberOrNull, text, wholeNumberOrNull } from '../../../common/json-shape.ts'
import {
  defaultCriteria,
  type MonitorCriterion,
  type MonitoredChannel,
  type MonitorMatch,
  type MonitorSchedule,
  matchStatuses,
  videoForms,
} from '../../../common/monitor/monitor-records.ts'
import { countryNameLanguage } from '../video-platform/platform-values.ts'

/** The monitor of the signed-in account, as "monitor.json" keeps it between two runs. */
export interface MonitorState {
  readonly channels: readonly MonitoredChannel[]
  /** Never empty. */
  readonly criteria: readonly MonitorCriterion[]
  readonly schedules: readonly MonitorSchedule[]
  readonly matches: readonly MonitorMatch[]
  readonly lastCheckAt: number | null
  /** When the user last looked at the new matches, by the server's clock. */
  readonly lastSeenAt: number | null
  readonly settingsUpdatedAt?: number | undefined
  /** The account's address, in small letters. */
  readonly syncOwner?: string | undefined
  readonly serverSyncedAt?: number | undefined
  /** Questions to the platform's web pages on one local day, written YYYYMMDD. */
  readonly youtubeDay?: number | undefined
  readonly youtubeHits?: number | undefined
}

/** Data of the video platform is kept no longer than this without being read anew. */
export const platformRetentionMs = 28 * 86_400_000

export const defaultSchedules = (newId: () => string): readonly MonitorSchedule[] => [
  { id: newId(), hour: 9, minute: 0, enabled: true },
]

export const emptyMonitorState = (newId: () => string): MonitorState => ({
  channels: [],
  criteria: defaultCriteria,
  schedules: defaultSchedules(newId),
  matches: [],
  lastCheckAt: null,
  lastSeenAt: null,
})

export interface StoredFileFacts {
  readonly now: number
  readonly newId: () => string
  /** When the file was last changed; says how old its content is where the content doesn't. */
  readonly modifiedAt: number | null
}

export function monitorStateFrom(stored: JsonRecord, { now, newId, modifiedAt }: StoredFileFacts): MonitorState {
  const { youtubeDay, youtubeHits } = stored
  const syncOwner = textOrNull(stored.syncOwner)
  return {
    channels: listOf(stored.channels).filter(isRecord).map(normaliseChannel),
    criteria: criteriaOrDefault(stored.criteria),
    schedules: Array.isArray(stored.schedules)
      ? stored.schedules.flatMap((entry) => normaliseSchedule(entry) ?? [])
      : defaultSchedules(newId),
    matches: listOf(stored.matches)
      .filter(isRecord)
      .map((match) => normaliseMatch(match, now)),
    lastCheckAt: numberOrNull(stored.lastCheckAt),
    lastSeenAt: numberOrNull(stored.lastSeenAt),
    settingsUpdatedAt: numberOrNull(stored.settingsUpdatedAt) ?? undefined,
    syncOwner: syncOwner || undefined,
    serverSyncedAt: numberOrNull(stored.serverSyncedAt) ?? modifiedAt ?? undefined,
    ...(typeof youtubeDay === 'number' && typeof youtubeHits === 'number' && { youtubeDay, youtubeHits }),
  }
}

export function normaliseChannel(stored: JsonRecord): MonitoredChannel {
  return {
    ...channelFigures(stored),
    id: text(stored.id),
    // Titles, names and handles that were typed on a Mac may come with their Korean letters in pieces.
    title: text(stored.title).normalize('NFC'),
    thumbnailUrl: text(stored.thumbnailUrl),
    uploadsPlaylistId: text(stored.uploadsPlaylistId),
    addedAt: number(stored.addedAt),
    collectionRevision: wholeNumberOrNull(stored.collectionRevision) ?? 0,
    lastVideoId: textOrNull(stored.lastVideoId),
    lastPublishedAt: numberOrNull(stored.lastPublishedAt),
    nextCheckAt: number(stored.nextCheckAt),
    backoffUntil: numberOrNull(stored.backoffUntil),
    backoffStepMs: numberOrNull(stored.backoffStepMs),
  }
}

/** What a channel need not have. */
function channelFigures(stored: JsonRecord) {
  const handle = text(stored.handle).normalize('NFC')
  const country = countryNameLanguage(stored.country)
  const subscriberCount = stored.subscriberCount === null ? null : (numberOrNull(stored.subscriberCount) ?? undefined)
  const viewCount = numberOrNull(stored.viewCount)
  const videoCount = numberOrNull(stored.videoCount)
  const updatedAt = numberOrNull(stored.updatedAt)
  const memo = textOrNull(stored.memo)
  return {
    ...(handle && { handle }),
    ...(country && { country }),
    ...(subscriberCount !== undefined && { subscriberCount }),
    ...(viewCount !== null && { viewCount }),
    ...(videoCount !== null && { videoCount }),
    ...(updatedAt !== null && { updatedAt }),
    ...(Array.isArray(stored.tags) && { tags: textsOf(stored.tags) }),
    ...(memo && { memo }),
    ...(typeof stored.metaFresh === 'boolean' && { metaFresh: stored.metaFresh }),
  }
}

export function criteriaOrDefault(value: unknown): readonly MonitorCriterion[] {
  const criteria = normaliseCriteria(value)
  return criteria.length > 0 ? criteria : defaultCriteria
}

/** Rules from before there were forms hold for both. */
function normaliseCriteria(value: unknown): readonly MonitorCriterion[] {
  return listOf(value).flatMap((entry) => {
    const { form, withinDays, minViews } = recordOf(entry)
    if (typeof withinDays !== 'number' || typeof minViews !== 'number') return []
    const own = videoForms.filter((known) => known === form)
    return (own.length > 0 ? own : videoForms).map((known) => ({ form: known, withinDays, minViews }))
  })
}

function normaliseSchedule(value: unknown): MonitorSchedule | null {
  const { id, hour, minute, enabled } = recordOf(value)
  if (typeof id !== 'string' || typeof hour !== 'number' || typeof minute !== 'number') return null
  return { id, hour, minute, enabled: enabled === true }
}

export function normaliseMatch(stored: JsonRecord, now: number): MonitorMatch {
  const form = videoForms.find((known) => known === stored.form)
  const rule = recordOf(stored.matchedRule)
  const updatedAt = numberOrNull(stored.updatedAt)
  return {
    videoId: text(stored.videoId),
    url: text(stored.url),
    title: text(stored.title).normalize('NFC'),
    channelId: text(stored.channelId),
    channelTitle: text(stored.channelTitle).normalize('NFC'),
    thumbnailUrl: text(stored.thumbnailUrl),
    viewCount: number(stored.viewCount),
    publishedAt: text(stored.publishedAt),
    durationSec: number(stored.durationSec),
    ...(form && { form }),
    matchedAt: numberOrNull(stored.matchedAt) ?? now,
    matchedRule: {
      form: videoForms.find((known) => known === rule.form) ?? 'shorts',
      withinDays: number(rule.withinDays),
      minViews: number(rule.minViews),
    },
    status: matchStatuses.find((known) => known === stored.status) ?? 'discovered',
    todoAt: numberOrNull(stored.todoAt),
    remadeAt: numberOrNull(stored.remadeAt),
    ...(updatedAt !== null && { updatedAt }),
  }
}

/** Takes the platform's data out of a state that the server hasn't confirmed for long. What the user wrote stays. */
export function stripStalePlatformData(state: MonitorState, now: number): MonitorState {
  const { serverSyncedAt = Number.NEGATIVE_INFINITY } = state
  const isEmpty = state.channels.length === 0 && state.matches.length === 0
  if (isEmpty || serverSyncedAt >= now - platformRetentionMs) return state
  return {
    ...state,
    channels: state.channels.map((channel) => {
      const { handle, country, subscriberCount, viewCount, videoCount, metaFresh, ...own } = channel
      return { ...own, title: '', thumbnailUrl: '' }
    }),
    matches: state.matches.map((match) => {
      const { form, creditWork, ...own } = match
      const unread = { title: '', channelTitle: '', thumbnailUrl: '', publishedAt: '', viewCount: 0, durationSec: 0 }
      return { ...own, ...unread }
    }),
  }
}

/** The most finds that are kept while nobody has done anything with them. */
const monitorMatchCap = 10_000

/** Known videos take the new figures and keep what the user did with them. */
export function mergeMatches(
  existing: readonly MonitorMatch[],
  incoming: readonly MonitorMatch[],
  now: number,
): readonly MonitorMatch[] {
  const merged = new Map(existing.map((match) => [match.videoId, match]))
  for (const match of incoming) {
    const known = merged.get(match.videoId)
    if (!known) {
      merged.set(match.videoId, { ...match, updatedAt: match.updatedAt ?? now })
      continue
    }
    const { matchedAt, status, todoAt, remadeAt, updatedAt } = known
    merged.set(match.videoId, {
      ...match,
      matchedAt,
      status,
      todoAt,
      remadeAt,
      ...(updatedAt !== undefined && { updatedAt }),
    })
  }
  const all = [...merged.values()]
  const handled = all.filter(({ status }) => status !== 'discovered')
  return [...handled, ...newestFinds(all)].sort((one, other) => other.matchedAt - one.matchedAt)
}

const newestFinds = (matches: readonly MonitorMatch[]): readonly MonitorMatch[] =>
  matches
    .filter(({ status }) => status === 'discovered')
    .sort((one, other) => other.matchedAt - one.matchedAt || other.viewCount - one.viewCount)
    .slice(0, monitorMatchCap)

/** The list in its order, without the oldest finds beyond the cap. */
export function withoutOldestFinds(matches: readonly MonitorMatch[]): readonly MonitorMatch[] {
  if (matches.length <= monitorMatchCap) return matches
  const kept = new Set(newestFinds(matches))
  return matches.filter((match) => match.status !== 'discovered' || kept.has(match))
}

const spreadStepMs = 5_000

/** Channels that are due now become due one after the other. */
export function spreadDueTimes(channels: readonly MonitoredChannel[], now: number): readonly MonitoredChannel[] {
  let due = 0
  return channels.map((channel) => {
    if (channel.nextCheckAt > now) return channel
    const nextCheckAt = now + due * spreadStepMs
    due += 1
    return { ...channel, nextCheckAt }
  })
}

/** The next check reads the channel's whole window again. */
export const fromTheStart = (channel: MonitoredChannel): MonitoredChannel => ({
  ...channel,
  lastPublishedAt: 0,
  lastVideoId: null,
})

export const trimmedOwner = (owner: unknown): string => trimmedText(owner).toLowerCase()
