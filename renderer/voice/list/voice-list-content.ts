/*
 * Splits the catalogue's rows for one search text into the user's stars and the groups below them,
 * so that no row stands in both. A favorite and a row belong together when both cost and key
 * agree. Nothing is kept between calls: the result follows from the arguments alone.
 */
import { groupVoiceRows, type VoiceGroup } from '../catalogue/voice-groups.ts'
import { voiceKey } from '../catalogue/voice-key.ts'
import type { VoiceRow } from '../catalogue/voice-rows.ts'
import { voiceSearchFilter } from '../catalogue/voice-search.ts'
import type { StarredVoice, VoiceFavorite } from '../favorites/voice-favorites.ts'

export interface StarEntry {
  readonly star: VoiceFavorite
  readonly row: VoiceRow
}

export interface VoiceListContent {
  /** The user's stars, as far as the list has their voices. */
  readonly stars: readonly StarEntry[]
  readonly groups: readonly VoiceGroup[]
  /** Said in place of the groups when there are none. */
  readonly emptyText: string
}

export const starredVoiceOf = ({ provider, id, cost }: VoiceRow): StarredVoice => ({
  key: voiceKey(provider, id),
  cost,
})

const nameOf = ({ key, cost }: StarredVoice) => `${cost} ${key}`

export function voiceListContent(
  rows: readonly VoiceRow[],
  favorites: readonly VoiceFavorite[],
  search: string,
): VoiceListContent {
  const passes = voiceSearchFilter(search) ?? (() => true)
  // A Map keeps the last value set for a name, so the reversal lets the first of several rows with
  // one name win.
  const byName = new Map(rows.toReversed().map((row) => [nameOf(starredVoiceOf(row)), row]))
  const stars = favorites.flatMap((star) => {
    const row = byName.get(nameOf(star))
    return row && passes(row, star.nick) ? [{ star, row }] : []
  })
  // Taken from all favorites, so a starred row stays out of the groups even when the search hides
  // its star.
  const starred = new Set(favorites.map(nameOf))
  const others = rows.filter((row) => !starred.has(nameOf(starredVoiceOf(row))) && passes(row))
  return { stars, groups: groupVoiceRows(others), emptyText: emptyText(rows.length, stars.length, search.trim()) }
}

/**
 * Fits only where there are no groups: voices counts the rows before the search, stars those it
 * left.
 */
function emptyText(voices: number, stars: number, search: string): string {
  if (voices === 0) return '목소리 목록을 불러오는 중이에요.'
  if (!search) return '전부 즐겨찾기에 담겨 있어요 — 위에서 고르세요.'
  return stars > 0 ? `「${search}」로 찾은 건 위 즐겨찾기뿐이에요.` : `「${search}」로 찾은 목소리가 없어요.`
}
