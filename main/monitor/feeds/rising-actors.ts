/*
 * Fetches the lists of Korean and international actors and keeps the reading in memory for an
 * hour. The kept list lives in the closure, so callers must share the one returned function to
 * share it. Rows pass through a reader that drops those without a name.
 */
import { isFresh } from '../../../common/freshness.ts'
import { isRecord, type JsonRecord, listOf, trimmedText } from '../../../common/json-fields.ts'
import { number, text } from '../../../common/json-shape.ts'
import type { RisingActor, RisingActors } from '../../../common/monitor/market-feeds.ts'
import type { Timers } from '../../../common/races.ts'
import { requiredList } from './feed-request.ts'
import type { AskPublicData } from './public-data.ts'

const freshMs = 60 * 60_000

/** Actors whom people talk about more and more. The list is the same for every account. */
export function risingActors(ask: AskPublicData, timers: Pick<Timers, 'now'>): () => Promise<RisingActors> {
  // Replaced only after both lists have been read, so a failure on the way leaves it as it was. An
  // expired list doesn't stand in for a failed request; the caller gets the rejection.
  let kept: { readonly at: number; readonly list: RisingActors } | null = null
  return async () => {
    if (kept && isFresh(kept.at, timers.now(), freshMs)) return kept.list
    const reply = await ask({
      path: '/api/public/trending/actors',
      query: { limit: '30' },
      limitMs: 15_000,
      refusalText: '떡상 배우 서버 응답',
    })
    const actors = (field: string) =>
      requiredList(reply, field)
        .filter(isRecord)
        .flatMap((row) => readActor(row) ?? [])
    const list = {
      asOf: text(reply.asOf),
      korean: actors('korean'),
      international: actors('international'),
    }
    kept = { at: timers.now(), list }
    return list
  }
}

/**
 * An empty text becomes null, so that absence has one form in the result.
 */
const textOrNone = (value: unknown): string | null => text(value) || null

/**
 * Works without a title are dropped too, but an actor left with no works stays in the list.
 */
function readActor(row: JsonRecord): RisingActor | null {
  const name = trimmedText(row.name)
  if (!name) return null
  return {
    tmdbId: number(row.tmdbId),
    name,
    profileUrl: textOrNone(row.profileUrl),
    popularity: number(row.popularity),
    mentionCount: number(row.mentionCount),
    works: listOf(row.knownFor)
      .filter(isRecord)
      .map(({ title, year, riskLabel, posterUrl }) => ({
        title: trimmedText(title),
        year: textOrNone(year),
        riskLabel: textOrNone(riskLabel),
        posterUrl: textOrNone(posterUrl),
      }))
      .filter(({ title }) => title),
  }
}
