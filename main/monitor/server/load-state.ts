/*
 * Fetches the account's state and, if the bundle gives only a total of matches, collects those
 * page by page. It tells two kinds of trouble apart: a list that changed during paging is drift,
 * and everything is read anew from the bundle, while a reply that breaks the rules is reported and
 * thrown at once. A retry never reuses pages of an earlier attempt, because their total would be
 * outdated.
 */
import { messageOf } from '../../../common/error-message.ts'
import { isRecord } from '../../../common/json-fields.ts'
import type { MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import { sleep, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { readMatchRow } from './match-rows.ts'
import type { AskServer } from './monitor-session.ts'
import { readStateBundle, type StateBundle } from './state-bundle.ts'
import { refuse } from './strict-values.ts'

/** The list changed while it was read page by page; reading it anew helps. */
export class MatchPagingDrift extends Error {
  override readonly name = 'MatchPagingDrift'
}

export interface LoadTools {
  readonly ask: AskServer
  readonly timers: Timers
  readonly log: Pick<Logger, 'info'>
  readonly isConnected: () => boolean
  /** The server sent something that can't be used. */
  readonly onBadReply: () => void
}

const attempts = 3
const pageSize = 500
/**
 * Keeps a server that goes on sending cursors from holding the loop for ever; full pages reach
 * 100,000 matches.
 */
const mostPages = 200

/** The whole state of the account; long lists of matches come in pages. */
export async function loadStateBundle(tools: LoadTools): Promise<StateBundle> {
  const { ask, timers, log, isConnected, onBadReply } = tools
  for (let attempt = 1; ; attempt += 1) {
    // Stands outside the try, so a failure of this call is passed on without onBadReply and
    // without a retry.
    const reply = await ask('monitor_state_bundle_get', {})
    try {
      const bundle = readStateBundle(reply)
      if (bundle.matchesTotal === null) return bundle
      const matches = await loadMatchPages(ask, bundle.matchesTotal)
      // The total is cleared once the matches are in, which gives the same shape as a bundle that
      // came complete.
      return { ...bundle, matchesTotal: null, state: { ...bundle.state, matches } }
    } catch (error) {
      if (!(error instanceof MatchPagingDrift)) {
        onBadReply()
        throw error
      }
      if (attempt === attempts || !isConnected()) throw error
      const data = { attempt, message: error.message }
      log.info('monitor-sync', 'match paging drifted; refetching from the bundle', data)
      // Waits 1 second after the first drift and 2 after the second; the third is thrown.
      await sleep(attempt * 1_000, timers)
      // The connection may have gone during the wait, so it is tested again before the next
      // request.
      if (!isConnected()) throw new MatchPagingDrift(messageOf(error))
    }
  }
}

export async function loadMatchPages(ask: AskServer, total: number): Promise<readonly MonitorMatch[]> {
  const matches = new Map<string, MonitorMatch>()
  const cursors = new Set<string>()
  let cursor: string | null = null
  for (let page = 0; page < mostPages; page += 1) {
    const params = { p_after_video_id: cursor, p_limit: pageSize }
    const reply: unknown = await ask('monitor_matches_page_get', params)
    if (!isRecord(reply) || !Array.isArray(reply.matches)) {
      return refuse(`monitor match page ${page} response is invalid`)
    }
    let last: string | null = null
    for (const row of reply.matches) {
      const match = readMatchRow(row, matches.size)
      if (matches.has(match.videoId)) {
        return refuse(`monitor match paging returned duplicate video_id: ${match.videoId}`)
      }
      matches.set(match.videoId, match)
      last = match.videoId
    }
    const count = matches.size
    // For a total of 1,200, pages of 500, 500 and 200 must end with a null cursor. A count of
    // 1,201, an end at 1,199 or a further cursor at 1,200 means that the list has changed.
    if (count > total) throw new MatchPagingDrift(`monitor match paging exceeded expected total ${total}`)
    const next = reply.next_cursor
    if (next === null) {
      if (count === total) return [...matches.values()]
      throw new MatchPagingDrift(`monitor match paging count mismatch: expected ${total}, received ${count}`)
    }
    // Without a row there is nothing that the cursor could follow, and a repeated one would lead
    // round in circles.
    if (typeof next !== 'string' || !next.trim() || cursors.has(next) || last === null) {
      return refuse(`monitor match page ${page} returned an invalid cursor`)
    }
    if (next !== last) return refuse(`monitor match page ${page} cursor does not match its last row`)
    if (count === total) throw new MatchPagingDrift('monitor match paging returned a cursor after the expected total')
    cursors.add(next)
    cursor = next
  }
  return refuse(`monitor match paging exceeded the ${mostPages}-page limit`)
}
