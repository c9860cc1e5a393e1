/*
 * Translates collected videos to the account service's rows and back. Writing fills in unset
 * times, and reading checks identity, times, status and the matched rule by hand before a rule
 * table covers the simpler fields. Only then is the match put together, so the fallbacks there
 * stand for missing values and not for malformed ones. The table is run by the checker that
 * channel rows use as well.
 */
import { isRecord, type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import { type MonitorMatch, matchStatuses, videoForms } from '../../../common/monitor/monitor-records.ts'
import { checkFields, type FieldRule, isAmount, isText } from './channel-rows.ts'
import { isoTime, isPresent, parseStrictTimestamp, refuse } from './strict-values.ts'

/** Collected videos as the account service stores them. */

export function matchRow(match: MonitorMatch, now: number): JsonRecord {
  // Zero counts as unset: with matchedAt 0, updatedAt 0 and now 5000, both columns get 5000. An
  // updatedAt of its own is kept.
  const matchedAt = match.matchedAt || now
  // Tests for null and not for falsiness, so a time of 0 would still be written as a time.
  const timeOrNull = (time: number | null) => (time === null ? null : isoTime(time))
  return {
    video_id: match.videoId,
    url: match.url,
    title: match.title,
    channel_id: match.channelId,
    channel_title: match.channelTitle,
    thumbnail_url: match.thumbnailUrl,
    view_count: match.viewCount,
    published_at: match.publishedAt || null,
    duration_sec: match.durationSec,
    form: match.form ?? null,
    matched_at: isoTime(matchedAt),
    matched_rule: { ...match.matchedRule },
    status: match.status,
    todo_at: timeOrNull(match.todoAt),
    remade_at: timeOrNull(match.remadeAt),
    updated_at: isoTime(match.updatedAt || matchedAt),
  }
}

export function readMatchRow(row: unknown, index: number): MonitorMatch {
  const name = `monitor state match ${index}`
  if (!isRecord(row)) return refuse(`${name} is not an object`)
  const videoId = textOrNull(row.video_id)
  const channelId = textOrNull(row.channel_id)
  if (!videoId?.trim() || !channelId?.trim()) return refuse(`${name} has invalid identity`)
  const matchedAt = parseStrictTimestamp(row.matched_at)
  const updatedAt = parseStrictTimestamp(row.updated_at)
  if (matchedAt === null || updatedAt === null) return refuse(`${name} has invalid timestamps`)
  // Looking the value up in the known list both checks it and narrows its type.
  const status = matchStatuses.find((known) => known === row.status)
  if (!status) return refuse(`${name} has invalid status`)
  const rule = row.matched_rule
  if (!isRecord(rule) || !isForm(rule.form) || !isAmount(rule.withinDays) || !isAmount(rule.minViews)) {
    return refuse(`${name} has invalid matched_rule`)
  }
  checkFields(row, name, matchFieldRules)

  // Undefined for a missing or null form, and the member is then left out. An unknown form has
  // been refused by the table already.
  const form = videoForms.find((known) => known === row.form)
  return {
    videoId,
    url: textOrNull(row.url) ?? '',
    title: textOrNull(row.title) ?? '',
    channelId,
    channelTitle: textOrNull(row.channel_title) ?? '',
    thumbnailUrl: textOrNull(row.thumbnail_url) ?? '',
    viewCount: number(row.view_count),
    publishedAt: textOrNull(row.published_at) ?? '',
    durationSec: number(row.duration_sec),
    ...(form && { form }),
    matchedAt,
    matchedRule: {
      form: videoForms.find((known) => known === rule.form) ?? form ?? 'shorts',
      withinDays: number(rule.withinDays),
      minViews: number(rule.minViews),
    },
    status,
    todoAt: parseStrictTimestamp(row.todo_at),
    remadeAt: parseStrictTimestamp(row.remade_at),
    updatedAt,
  }
}

/**
 * Lets a missing form pass but not null. The row's own form column accepts null in the table
 * below, because matchRow writes null when a match has no form; a matched rule with a null form is
 * refused.
 */
const isForm: FieldRule = (value) => value === undefined || videoForms.some((known) => known === value)
const isTimeOrNull: FieldRule = (value) => !isPresent(value) || parseStrictTimestamp(value) !== null

const matchFieldRules: readonly (readonly [string, FieldRule])[] = [
  ['url', isText],
  ['title', isText],
  ['channel_title', isText],
  ['thumbnail_url', isText],
  ['view_count', isAmount],
  ['duration_sec', isAmount],
  ['published_at', isTimeOrNull],
  ['form', (value) => value === null || isForm(value)],
  ['todo_at', isTimeOrNull],
  ['remade_at', isTimeOrNull],
]
