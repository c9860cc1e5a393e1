/*
 * Turns monitored channels into rows for the account service and builds channels again from the
 * rows it returns. Reading refuses a row at its first broken rule, so a channel is built only
 * after its identity, times, tags and the listed fields have passed. The rule table names a
 * predicate for each field, and the exported checker can run other tables in the same way. The
 * last video, the next check and the backoff aren't part of a row, so they start blank on reading.
 */
import { isRecord, type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type { MonitoredChannel } from '../../../common/monitor/monitor-records.ts'
import { isoTime, isPresent, parseStrictTimestamp, refuse, safeCount } from './strict-values.ts'

/** Monitored channels as the account service stores them. */

export function channelRow(channel: MonitoredChannel, now: number): JsonRecord {
  // Zero counts as unset: with addedAt 0, updatedAt 0 and now 5000, both times in the row come
  // from 5000.
  const addedAt = channel.addedAt || now
  return {
    channel_id: channel.id,
    title: channel.title,
    thumbnail_url: channel.thumbnailUrl,
    uploads_playlist_id: channel.uploadsPlaylistId,
    handle: channel.handle ?? null,
    subscriber_count: channel.subscriberCount ?? null,
    view_count: channel.viewCount ?? null,
    video_count: channel.videoCount ?? null,
    tags: channel.tags ?? [],
    memo: channel.memo ?? null,
    country: channel.country ?? null,
    meta_fresh: channel.metaFresh === true,
    added_at: isoTime(addedAt),
    updated_at: isoTime(channel.updatedAt || addedAt),
  }
}

export function readChannelRow(row: unknown, index: number): MonitoredChannel {
  const name = `monitor state channel ${index}`
  if (!isRecord(row)) return refuse(`${name} is not an object`)
  const id = textOrNull(row.channel_id)
  if (!id?.trim()) return refuse(`${name} has no channel_id`)
  const addedAt = parseStrictTimestamp(row.added_at)
  const updatedAt = parseStrictTimestamp(row.updated_at)
  if (addedAt === null || updatedAt === null) return refuse(`${name} has invalid timestamps`)
  const tags = isPresent(row.tags) ? row.tags : []
  if (!isTextList(tags)) return refuse(`${name} has invalid tags`)
  // Has to come before the fields are picked below, because those fall back to blanks and would
  // hide a wrong value instead of refusing it.
  checkFields(row, name, channelFieldRules)

  const [handle, memo, country] = [row.handle, row.memo, row.country].map(textOrNull)
  const [subscriberCount, viewCount, videoCount] = [row.subscriber_count, row.view_count, row.video_count].map(
    numberOrNull,
  )
  // An empty handle, memo or country is left out like a missing one, while the typeof tests keep a
  // count of 0.
  return {
    id,
    title: textOrNull(row.title) ?? '',
    thumbnailUrl: textOrNull(row.thumbnail_url) ?? '',
    uploadsPlaylistId: textOrNull(row.uploads_playlist_id) ?? '',
    addedAt,
    updatedAt,
    ...(handle && { handle }),
    ...(typeof subscriberCount === 'number' && { subscriberCount }),
    ...(typeof viewCount === 'number' && { viewCount }),
    ...(typeof videoCount === 'number' && { videoCount }),
    ...(tags.length > 0 && { tags }),
    ...(memo && { memo }),
    ...(country && { country }),
    collectionRevision: numberOrNull(row.collection_revision) ?? 0,
    lastVideoId: null,
    lastPublishedAt: null,
    nextCheckAt: 0,
    backoffUntil: null,
    backoffStepMs: null,
  }
}

const isTextList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')

export type FieldRule = (value: unknown) => boolean

export const isText: FieldRule = (value) => value === undefined || typeof value === 'string'
const isTextOrNull: FieldRule = (value) => !isPresent(value) || typeof value === 'string'
/**
 * A missing value passes but null doesn't. 0 passes; -1, NaN and Infinity fail.
 */
export const isAmount: FieldRule = (value) =>
  value === undefined || (typeof value === 'number' && Number.isFinite(value) && value >= 0)
const isAmountOrNull: FieldRule = (value) => value === null || isAmount(value)

const channelFieldRules: readonly (readonly [string, FieldRule])[] = [
  ['title', isText],
  ['thumbnail_url', isText],
  ['uploads_playlist_id', isText],
  ['handle', isTextOrNull],
  ['memo', isTextOrNull],
  ['country', isTextOrNull],
  ['subscriber_count', isAmountOrNull],
  ['view_count', isAmountOrNull],
  ['video_count', isAmountOrNull],
  ['collection_revision', (value) => value === undefined || (typeof value === 'number' && safeCount(value) !== null)],
]

/**
 * Returns nothing, so it relies on refuse throwing. The first failing rule in table order gives
 * the field in the message.
 */
export function checkFields(row: JsonRecord, name: string, rules: readonly (readonly [string, FieldRule])[]): void {
  for (const [field, isValid] of rules) if (!isValid(row[field])) refuse(`${name} has invalid ${field}`)
}
