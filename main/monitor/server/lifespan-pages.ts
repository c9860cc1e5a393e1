/*
 * Loads the account's video lifespans page by page and returns them only when the whole list is
 * consistent. Each page is checked on its own first, from single periods up to episodes, records
 * and their order, and then against the pages before it. The video ID serves as sort key and as
 * cursor, so strict order is what rules out gaps and repeats between pages. One bad record or page
 * refuses the whole load, and no partial list is returned.
 */
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type { DeletionRecord, LifeEpisode } from '../../../common/monitor/life-records.ts'
import { videoForms } from '../../../common/monitor/monitor-records.ts'
import type { AskServer } from './monitor-session.ts'
import { isDay, isPresent, isSnapshotId, parseStrictTimestamp, refuse, safeCount } from './strict-values.ts'

/** How long the account's own collected videos lived, as the account service has followed them. */
export type VideoLifespan = Omit<DeletionRecord, 'work' | 'viewCount' | 'external'>

export interface OwnLifespans {
  readonly asOf: string
  readonly records: readonly VideoLifespan[]
}

interface LifespanPage extends OwnLifespans {
  readonly nextCursor: string | null
}

const pageSize = 500
const largestCount = 2_147_483_647

/**
 * The guard runs before and after each call, so a load whose asker has gone stops at the next page
 * at the latest.
 */
export async function loadLifespans(ask: AskServer, guard: () => void): Promise<OwnLifespans> {
  const records = new Map<string, VideoLifespan>()
  let asOf: string | null = null
  let cursor: string | null = null
  do {
    guard()
    const params = { p_after_video_id: cursor, p_limit: pageSize }
    const reply: unknown = await ask('monitor_video_lifespans_get', params, 'snapshot')
    guard()
    const page = readLifespanPage(reply)
    // The first page fixes the day. Pages reckoned for different days would mix lifespans that
    // don't compare, so a change in between ends the load.
    asOf ??= page.asOf
    if (page.asOf !== asOf) return refuse('영상 생존 이력 조회 중 서버 기준 날짜가 변경되었습니다.')
    for (const record of page.records) {
      if (records.has(record.videoId)) return refuse('영상 생존 이력 조회 결과에 중복된 영상이 있습니다.')
      // Catches a server that ignores the cursor: after cursor m, a page that starts with k or
      // with m itself is refused.
      if (cursor !== null && record.videoId <= cursor) {
        return refuse('영상 생존 이력 페이지가 요청한 커서 이후부터 시작하지 않습니다.')
      }
      records.set(record.videoId, record)
    }
    if (page.nextCursor !== null && page.nextCursor === cursor) {
      return refuse('영상 생존 이력 페이지 커서가 진행되지 않았습니다.')
    }
    cursor = page.nextCursor
  } while (cursor !== null)
  return { asOf, records: [...records.values()] }
}

function readLifespanPage(reply: unknown): LifespanPage {
  const name = 'video lifespans page'
  if (!isRecord(reply)) return refuse(`${name} must be an object`)
  const { as_of, server_now_ms, next_cursor } = reply
  if (!isDay(as_of)) return refuse(`${name} has an invalid as_of`)
  if (typeof server_now_ms !== 'number' || safeCount(server_now_ms) === null) {
    return refuse(`${name} has an invalid server_now_ms`)
  }
  if (!Array.isArray(reply.records)) return refuse('video lifespans records must be an array')
  const records = reply.records.map((record, index) => readLifespan(record, `video lifespans records[${index}]`))
  // The first record is compared with an empty string, the others with their predecessor.
  // JavaScript compares by code unit, so B comes before a, and the server has to sort in the same
  // way.
  if (records.some(({ videoId }, index) => videoId <= (records[index - 1]?.videoId ?? ''))) {
    return refuse('video lifespans records are not strictly ordered')
  }
  if (next_cursor === null) return { asOf: as_of, records, nextCursor: null }
  // A cursor has to be the last ID of its own page. An empty page can therefore only be the final
  // one, with a null cursor.
  const last = records.at(-1)?.videoId
  return last !== undefined && next_cursor === last
    ? { asOf: as_of, records, nextCursor: last }
    : refuse(`${name} has an invalid next_cursor`)
}

function readLifespan(value: unknown, name: string): VideoLifespan {
  if (!isRecord(value)) return refuse(`${name} must be an object`)
  const episodes = readEpisodes(value.episodes, name)
  const { video_id, published_at } = value
  const durationSec = smallCount(value.duration_sec)
  const returns = smallCount(value.returns)
  const period = readPeriod(value)
  const publishedAt = typeof published_at === 'string' ? published_at : null
  // Only the validity is tested; the record keeps the time as the text that was sent.
  const isTimeValid = !isPresent(published_at) || parseStrictTimestamp(published_at) !== null
  const form = videoForms.find((known) => known === value.form) ?? null
  // A missing form becomes null, while an unknown one is refused rather than dropped.
  const isFormValid = form !== null || !isPresent(value.form)
  if (!isSnapshotId(video_id) || durationSec === null || returns === null || !period || !isTimeValid || !isFormValid) {
    return refuse(`${name} is invalid`)
  }
  const [first, last] = [episodes[0], episodes.at(-1)]
  // The record's own period has to span its episodes: the first day of the first one, the last day
  // and the gone day of the last one. Three episodes mean that the video came back twice, so
  // returns must be 2.
  const isWhole = first?.first === period.first && last?.last === period.last && last.gone === period.gone
  if (returns !== episodes.length - 1 || !isWhole) {
    return refuse(`${name} aggregate does not match its episodes`)
  }
  // Length is measured on the text as sent, before titles are normalized.
  const text = (member: string, most: number): string => {
    const found = value[member]
    return typeof found === 'string' && found.length <= most ? found : refuse(`${name} ${member} is invalid`)
  }
  return {
    videoId: video_id,
    url: text('url', 2_048),
    title: text('title', 500).normalize('NFC'),
    channelId: text('channel_id', 128),
    channelTitle: text('channel_title', 500).normalize('NFC'),
    thumbnailUrl: text('thumbnail_url', 2_048),
    publishedAt,
    durationSec,
    form,
    ...period,
    returns,
    episodes,
  }
}

function readEpisodes(list: unknown, record: string): readonly LifeEpisode[] {
  if (!Array.isArray(list)) return refuse(`${record}.episodes must be an array`)
  if (list.length === 0) return refuse(`${record}.episodes must not be empty`)
  return list.map((value, index) => {
    const name = `${record}.episodes[${index}]`
    if (!isRecord(value)) return refuse(`${name} must be an object`)
    const period = readPeriod(value)
    // Episodes are numbered from 1 without gaps, so the entry at index 0 must be episode 1.
    return period && value.episode === index + 1 ? { episode: index + 1, ...period } : refuse(`${name} is invalid`)
  })
}

/** Null unless the days exist and follow each other. */
function readPeriod({ first, last, gone }: JsonRecord): Omit<LifeEpisode, 'episode'> | null {
  // A single day is a valid period, and gone may fall on the last day but not before it.
  if (!isDay(first) || !isDay(last) || last < first) return null
  if (!isPresent(gone)) return { first, last, gone: null }
  return isDay(gone) && gone >= last ? { first, last, gone } : null
}

function smallCount(value: unknown): number | null {
  const count = safeCount(value)
  return count !== null && count <= largestCount ? count : null
}
