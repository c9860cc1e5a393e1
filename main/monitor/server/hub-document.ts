/*
 * Checks the account service's replies about the hub document and turns them into typed results.
 * The plain document parser is the base: update and track replies go through it too, then add the
 * applied flag, and track replies also add the reservation times. Nothing is stored here, and a
 * broken rule ends the parsing before a result exists, so callers can parse first and write
 * afterwards.
 */
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import {
  type HubDocument,
  type HubTrackResult,
  type HubUpdateResult,
  normalizeHubState,
} from '../../../common/monitor/hub-state.ts'
import { isPresent, parseStrictTimestamp, refuse, safeCount } from './strict-values.ts'

/** The account service's replies about the hub document. One that breaks a rule changes nothing here. */

export function parseHubDocument(reply: unknown): HubDocument {
  if (!isRecord(reply)) return refuse('monitor hub state document is not an object')
  const { initialized, state, updated_at, server_now_ms, created, criteria_updated } = reply
  if (typeof initialized !== 'boolean') return refuse('monitor hub state initialized flag is invalid')
  const revision = safeCount(reply.revision)
  if (revision === null) return refuse('monitor hub state revision is invalid')
  // The comparison binds first, so this demands that initialized is true exactly when the revision
  // is above 0. True with revision 0 is refused, and so is false with revision 3.
  if (initialized !== revision > 0) return refuse('monitor hub state revision does not match initialized state')
  if (!isRecord(state)) return refuse('monitor hub state is not an object')
  const updatedAt = parseStrictTimestamp(updated_at)
  // The parser gives null for a missing time as well as for an invalid one; only the raw value
  // tells them apart.
  if (isPresent(updated_at) && updatedAt === null) return refuse('monitor hub state updated_at is invalid')
  if (initialized && updatedAt === null) return refuse('initialized monitor hub state is missing updated_at')
  const serverNow = safeCount(server_now_ms)
  if (isPresent(server_now_ms) && serverNow === null) return refuse('monitor hub state server_now_ms is invalid')
  if (isPresent(created) && typeof created !== 'boolean') return refuse('monitor hub state created flag is invalid')
  if (isPresent(criteria_updated) && typeof criteria_updated !== 'boolean') {
    return refuse('monitor hub state criteria_updated flag is invalid')
  }
  return {
    initialized,
    revision,
    state: normalizeHubState(state),
    updatedAt,
    ...(serverNow !== null && { serverNow }),
    created: created === true,
    criteriaUpdated: criteria_updated === true,
    rescanRevisions: readRescanRevisions(reply),
  }
}

/**
 * A missing map means no rescans, but one bad entry refuses the whole reply. Revision 0 is kept,
 * as ?? replaces only null.
 */
function readRescanRevisions({ rescan_revisions }: JsonRecord): Readonly<Record<string, number>> {
  if (!isRecord(rescan_revisions)) return {}
  return Object.fromEntries(
    Object.entries(rescan_revisions).map(([channelId, value]) => {
      if (!channelId.trim() || channelId.length > 200) {
        return refuse('monitor hub state rescan revision channel is invalid')
      }
      return [channelId, safeCount(value) ?? refuse('monitor hub state rescan revision is invalid')]
    }),
  )
}

/**
 * A reply that wasn't applied still has to carry a valid document, because callers take over its
 * state either way.
 */
function parseApplied(reply: unknown, what: 'state update' | 'track'): HubUpdateResult {
  if (!isRecord(reply)) return refuse(`monitor hub ${what} result is not an object`)
  const { applied } = reply
  if (typeof applied !== 'boolean') return refuse(`monitor hub ${what} applied flag is invalid`)
  const document = parseHubDocument(reply)
  if (applied && !document.initialized) {
    const result = what === 'track' ? 'track result' : what
    return refuse(`an uninitialized monitor hub ${result} cannot be applied`)
  }
  return { ...document, applied }
}

export const parseHubUpdate = (reply: unknown): HubUpdateResult => parseApplied(reply, 'state update')

export function parseHubTrack(reply: unknown): HubTrackResult {
  const result = parseApplied(reply, 'track')
  const { reserved_at, next_allowed_at } = isRecord(reply) ? reply : {}
  // Zero becomes null here, so it can't pass as a reservation time.
  const reservedAt = safeCount(reserved_at) || null
  if (isPresent(reserved_at) && reservedAt === null) return refuse('monitor hub track reserved_at is invalid')
  const nextAllowedAt = safeCount(next_allowed_at) || null
  if (isPresent(next_allowed_at) && nextAllowedAt === null) {
    return refuse('monitor hub track next_allowed_at is invalid')
  }
  // Equal times are fine: reserved at 1000 and allowed again at 1000 passes, 999 is refused.
  if (reservedAt !== null && nextAllowedAt !== null && nextAllowedAt < reservedAt) {
    return refuse('monitor hub track next_allowed_at precedes reserved_at')
  }
  return { ...result, reservedAt, nextAllowedAt }
}
