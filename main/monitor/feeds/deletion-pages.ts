/*
 * Reads the shared deletion list page by page and turns its rows into checked records. Two queries
 * run side by side, one for the videos watched in the last days and one for those gone since the
 * same day, and their results are joined by video. Each query follows the cursor until the list
 * ends, the shared deadline passes or the page limit is reached, and reports as partial whatever
 * it could not complete. Rows with impossible days are dropped on the way.
 */
import { isRecord, type JsonRecord, listOf, trimmedText } from '../../../common/json-fields.ts'
import { number, numberOrNull } from '../../../common/json-shape.ts'
import type { DeletionRecord, LifeEpisode } from '../../../common/monitor/life-records.ts'
import { shortsMaxSeconds, videoForms } from '../../../common/monitor/monitor-records.ts'
import { watchAddress } from '../../../common/projects/video-id.ts'
import type { Timers } from '../../../common/races.ts'
import { requiredList } from './feed-request.ts'
import type { AskPublicData } from './public-data.ts'

/** The shared list of watched videos for some days, as it was last read. */
export interface DeletionPage {
  readonly asOf: string
  readonly total: number
  readonly workMissing: number
  /** The service holds more than could be read. */
  readonly partial: boolean
  readonly records: readonly DeletionRecord[]
}

type DeletionQuery = { readonly days: string } | { readonly goneSince: string }

/**
 * With these limits one query reads at most 200 × 1,000 = 200,000 rows.
 */
const pageSize = 1_000
const mostPages = 200
const dayMs = 86_400_000
const fetchBudgetMs = 180_000

/** Videos watched in the last days, and those of before that vanished in them. */
export async function fetchDeletionFeed(days: number, ask: AskPublicData, timers: Pick<Timers, 'now'>) {
  // One deadline for both queries. It is looked at between pages, so a request already sent may
  // still run past it.
  const deadline = timers.now() + fetchBudgetMs
  // A day in UTC: 30 days before 2026-03-31T05:00Z gives 2026-03-01.
  const goneSince = new Date(timers.now() - days * dayMs).toISOString().slice(0, 10)
  const read = (query: DeletionQuery) => fetchAllDeletionPages(query, ask, () => timers.now() > deadline)
  const [watched, gone] = await Promise.all([read({ days: String(days) }), read({ goneSince })])
  // A video in both answers is taken from the watched list, so no videoId appears twice. The asOf,
  // total and workMissing of the result are those of the watched list alone.
  const known = new Set(watched.records.map(({ videoId }) => videoId))
  return {
    ...watched,
    partial: watched.partial || gone.partial,
    records: [...watched.records, ...gone.records.filter(({ videoId }) => !known.has(videoId))],
  } satisfies DeletionPage
}

async function fetchAllDeletionPages(
  query: DeletionQuery,
  ask: AskPublicData,
  isLate: () => boolean,
): Promise<DeletionPage> {
  // Keyed by video, so a row that comes again on a later page replaces the earlier one and counts
  // once.
  const records = new Map<string, DeletionRecord>()
  let first: Omit<DeletionPage, 'partial' | 'records'> | null = null
  let cursor = ''
  let isCutShort = false
  for (let page = 1; ; page += 1) {
    const reply = await ask({
      path: '/api/public/deletion/videos',
      query: { ...query, limit: String(pageSize), ...(cursor && { cursor }) },
      limitMs: 20_000,
      refusalText: '삭제감지 서버 응답',
    })
    const rows = requiredList(reply, 'records')
    const read = rows.filter(isRecord).flatMap((row) => readDeletionRecord(row) ?? [])
    first ??= { asOf: trimmedText(reply.asOf), total: number(reply.total), workMissing: number(reply.workMissing) }
    // A record that isn't gone can't belong to this query. The empty result is not marked as
    // partial, so the watched list keeps its own verdict when the two are joined.
    if ('goneSince' in query && read.some(({ gone }) => gone === null)) {
      console.warn('[deletion-feed] 서버가 goneSince 를 무시했습니다 — 삭제일 조회를 건너뜁니다.')
      return { asOf: trimmedText(reply.asOf), total: 0, workMissing: 0, partial: false, records: [] }
    }
    for (const record of read) records.set(record.videoId, record)
    const next = trimmedText(reply.nextCursor)
    // A cursor that repeats itself or a page without rows would otherwise keep the loop going
    // without gain.
    if (!next || next === cursor || rows.length === 0) break
    cursor = next
    // Reached only when the service has named a further page, so a list that ends exactly on the
    // last allowed page does not count as cut short.
    isCutShort = isLate() || page === mostPages
    if (isCutShort) break
  }
  // Counts distinct readable records: with a total of 1,500 and one row dropped as unreadable,
  // 1,499 remain and the list is partial.
  const partial = isCutShort || records.size < first.total
  if (partial) {
    const budget = isCutShort ? ' (시간 예산 초과)' : ''
    console.warn(
      `[deletion-feed] 목록을 다 받지 못했습니다 — ${records.size}/${first.total}건${budget}. 화면 숫자가 실제보다 적을 수 있습니다.`,
    )
  }
  return { ...first, partial, records: [...records.values()] }
}

/**
 * Days stay text in the form YYYY-MM-DD, whose alphabetical order is the order of time, so they
 * can be compared with < and > below.
 */
const dayOf = (value: unknown): string | null =>
  typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value.trim()) ? value.trim() : null

/** Null for a row whose days can't be. */
export function readDeletionRecord(row: JsonRecord): DeletionRecord | null {
  const videoId = trimmedText(row.videoId)
  const first = dayOf(row.first)
  const last = dayOf(row.last)
  const gone = dayOf(row.gone)
  // Keeps first ≤ last ≤ gone. A video may vanish on the very day it was last seen.
  if (!videoId || first === null || last === null || first > last || (gone !== null && gone < last)) return null
  const durationSec = number(row.durationSec)
  // Used when the row names no known form. Without a positive length the form stays null instead
  // of passing for a short.
  const byLength = durationSec > 0 ? (durationSec <= shortsMaxSeconds ? 'shorts' : 'long') : null
  // A row without readable episodes gets one that spans the whole record. Below, returns is at
  // least one less than the number of episodes: three episodes give two returns even if the row
  // says 0.
  const episodes = readEpisodes(row.episodes, { episode: 1, first, last, gone })
  return {
    videoId,
    url: trimmedText(row.url) || watchAddress(videoId),
    title: trimmedText(row.title),
    channelId: trimmedText(row.channelId),
    channelTitle: trimmedText(row.channelTitle),
    thumbnailUrl: trimmedText(row.thumbnailUrl),
    publishedAt: trimmedText(row.publishedAt) || null,
    durationSec,
    form: videoForms.find((known) => known === row.form) ?? byLength,
    first,
    last,
    gone,
    returns: Math.max(number(row.returns), episodes.length - 1),
    episodes,
    work: trimmedText(row.work) || null,
    viewCount: numberOrNull(row.viewCount),
  }
}

function readEpisodes(value: unknown, whole: LifeEpisode): readonly LifeEpisode[] {
  const episodes: LifeEpisode[] = []
  for (const entry of listOf(value).filter(isRecord)) {
    const first = dayOf(entry.first)
    const last = dayOf(entry.last)
    if (first === null || last === null) continue
    // An entry without a number takes the next place among those accepted so far; skipped entries
    // leave no gap.
    const episode = numberOrNull(entry.episode) ?? episodes.length + 1
    episodes.push({ episode, first, last, gone: dayOf(entry.gone) })
  }
  return episodes.length > 0 ? episodes.sort((one, other) => one.episode - other.episode) : [whole]
}
