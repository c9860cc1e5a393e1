/*
 * Turns the account service's untyped reply into a typed bundle, or throws through `refuse` at the
 * first broken rule, so that no half-checked state gets out. readStateBundle checks the outer
 * shape first, then hands each part to its reader: settings and the total here, channel rows,
 * match rows and the hub document elsewhere. Nothing is stored, and a wrong value is not repaired.
 */
import { isRecord, type JsonRecord, listOf, textOrNull } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import type { HubDocument } from '../../../common/monitor/hub-state.ts'
import { type MonitorSchedule, videoForms } from '../../../common/monitor/monitor-records.ts'
import type { ServerMonitorState } from '../state/monitor-store.ts'
import { readChannelRow } from './channel-rows.ts'
import { parseHubDocument } from './hub-document.ts'
import { readMatchRow } from './match-rows.ts'
import { parseStrictTimestamp, refuse } from './strict-values.ts'

/** All that the account service holds of an account's monitor, checked as a whole. */
export interface StateBundle {
  readonly initialized: boolean
  readonly state: ServerMonitorState
  readonly hub: HubDocument
  /** How many matches there are when not all of them came along. */
  readonly matchesTotal: number | null
}

export function readStateBundle(reply: unknown): StateBundle {
  if (!isRecord(reply)) return refuse('monitor state bundle response is not an object')
  const { core, hub } = reply
  // Only absence is refused here. A `hub` that is null passes and is left to parseHubDocument.
  if (core === undefined || hub === undefined) return refuse('monitor state bundle is incomplete')
  if (!isRecord(core)) return refuse('monitor state response is not an object')
  const { initialized, channels, matches, settings } = core
  if (typeof initialized !== 'boolean') return refuse('monitor state initialized flag is invalid')
  if (!Array.isArray(channels) || !Array.isArray(matches)) return refuse('monitor state collections are invalid')
  if (settings === undefined) return refuse('monitor state settings is missing')
  // An account that isn't initialized has to come with two empty lists and null settings. A single
  // channel beside `initialized: false` refuses the reply.
  if (!initialized && (channels.length > 0 || matches.length > 0 || settings !== null)) {
    return refuse('monitor state uninitialized response contains account data')
  }
  const state = {
    settings: readSettings(settings),
    channels: channels.map(readChannelRow),
    matches: matches.map(readMatchRow),
  }
  // The length counts the rows as they came, before reading; `map` keeps one entry for each.
  return { initialized, state, hub: parseHubDocument(hub), matchesTotal: readTotal(core, matches.length) }
}

/**
 * Null means that the list is whole, and a total sent along is then ignored. With 500 matches
 * received and the flag true, a total of 501 is returned, while 500 is refused because nothing
 * would be missing.
 */
function readTotal({ matches_truncated, matches_total }: JsonRecord, received: number): number | null {
  if (matches_truncated === undefined || matches_truncated === false) return null
  if (matches_truncated !== true) return refuse('monitor state matches_truncated flag is invalid')
  if (typeof matches_total === 'number' && Number.isSafeInteger(matches_total) && matches_total > received) {
    return matches_total
  }
  return refuse('monitor state matches_total is invalid')
}

function readSettings(settings: unknown): ServerMonitorState['settings'] {
  if (settings === null) return null
  if (!isRecord(settings)) return refuse('monitor state settings is not an object or null')
  const { criteria, schedules } = settings
  if (!Array.isArray(criteria) || !Array.isArray(schedules)) {
    return refuse('monitor state settings collections are invalid')
  }
  const updatedAt = parseStrictTimestamp(settings.updated_at)
  if (updatedAt === null) return refuse('monitor state settings updated_at is invalid')
  const lastSeenAt = parseStrictTimestamp(settings.last_seen_at)
  // The parser gives null both for null and for a bad text, so the raw value decides: null is
  // allowed, an absent or malformed one is refused.
  if (settings.last_seen_at !== null && lastSeenAt === null) {
    return refuse('monitor state settings last_seen_at is invalid')
  }
  for (const [index, criterion] of listOf(criteria).entries()) {
    if (!isCriterion(criterion)) return refuse(`monitor state criteria ${index} is invalid`)
  }
  // Criteria go on as the objects that came, with any further fields; schedules are rebuilt from
  // their four checked fields.
  return { criteria, schedules: schedules.map(readSchedule), lastSeenAt, updatedAt }
}

function isCriterion(value: unknown): boolean {
  if (!isRecord(value)) return false
  const { form, withinDays, minViews } = value
  // A criterion without a form passes; one with an unknown form doesn't.
  const isForm = form === undefined || videoForms.some((known) => known === form)
  const isNumber = (entry: unknown) => typeof entry === 'number' && Number.isFinite(entry)
  // The type check stands before each comparison, so the text "7" is refused. 0.5 days pass and 0
  // days don't, while 0 views do.
  return isForm && isNumber(withinDays) && number(withinDays) > 0 && isNumber(minViews) && number(minViews) >= 0
}

function readSchedule(value: unknown, index: number): MonitorSchedule {
  const name = `monitor state schedule ${index}`
  if (!isRecord(value)) return refuse(`${name} is invalid`)
  const { hour, minute, enabled } = value
  const id = textOrNull(value.id)
  // Both ends count: hour 23 passes, 24 and 7.5 don't. Nothing is rounded or cut to fit.
  const isUpTo = (entry: unknown, most: number): entry is number =>
    typeof entry === 'number' && Number.isInteger(entry) && entry >= 0 && entry <= most
  if (!id || !isUpTo(hour, 23) || !isUpTo(minute, 59) || typeof enabled !== 'boolean') {
    return refuse(`${name} is invalid`)
  }
  return { id, hour, minute, enabled }
}
