import { isRecord, listOf } from '../json-fields.ts'
import { wholeNumberOrNull } from '../json-shape.ts'
import type { VideoForm } from './monitor-records.ts'

/** How long videos lived on the platform before they vanished. All days are YYYY-MM-DD. */

/** One stretch of days in which a video was public. */
export interface LifeEpisode {
  /** 1 is the first publication. */
  readonly episode: number
  readonly first: string
  readonly last: string
  readonly gone: string | null
}

export interface DeletionRecord {
  readonly videoId: string
  readonly url: string
  readonly title: string
  readonly channelId: string
  readonly channelTitle: string
  readonly thumbnailUrl: string
  readonly publishedAt: string | null
  readonly durationSec: number
  readonly form: VideoForm | null
  /** First and last day on which it was seen to be public, and the first on which it was found gone. */
  readonly first: string
  readonly last: string
  readonly gone: string | null
  /** How often it came back. */
  readonly returns: number
  readonly episodes: readonly LifeEpisode[]
  readonly work: string | null
  readonly viewCount: number | null
  /** From the list that all accounts share. */
  readonly external?: true
}

export interface LifeFeed {
  readonly asOf: string
  readonly records: readonly DeletionRecord[]
  readonly feed: {
    /** Records that came from the shared list. */
    readonly got: number
    readonly partial: boolean
    /** An older copy is shown, or nothing of the shared list. */
    readonly failed: boolean
    /** The account's own records couldn't be read. */
    readonly localFailed: boolean
  }
}

/** Told by what changes whenever records do; comparing thousands of them each time would cost more than it saves. */
export const isSameLifeFeed = (one: LifeFeed, other: LifeFeed): boolean => signature(one) === signature(other)

function signature({ asOf, records, feed }: LifeFeed): string {
  const gone = records.filter((record) => record.gone).length
  const named = records.filter((record) => record.work).length
  return JSON.stringify([asOf, records.length, gone, named, records.at(-1)?.videoId, feed])
}

const dayMs = 86_400_000

/** The day's midnight in UTC; null for what is no day of the calendar. */
export function parseIsoDay(day: unknown): number | null {
  if (typeof day !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(day)) return null
  const at = Date.parse(`${day}T00:00:00Z`)
  // The 30th of February is read as a day in March.
  return new Date(at).getUTCDate() === Number(day.slice(8)) ? at : null
}

export function daysBetween(from: unknown, to: unknown): number | null {
  const start = parseIsoDay(from)
  const end = parseIsoDay(to)
  return start === null || end === null || end < start ? null : (end - start) / dayMs
}

/** The local calendar day. */
export function isoDay(epochMs: number): string {
  const at = new Date(epochMs)
  const digits = (value: number, length = 2) => String(value).padStart(length, '0')
  return `${digits(at.getFullYear(), 4)}-${digits(at.getMonth() + 1)}-${digits(at.getDate())}`
}

/** The last days up to today, the oldest first. */
export const lastNDays = (now: number, count: number): readonly string[] =>
  Array.from({ length: count }, (_, index) => isoDay(now - (count - 1 - index) * dayMs))

export const formatDays = (days: number): string => (Number.isInteger(days) ? String(days) : days.toFixed(1))

function normalizeLifeEpisode(value: unknown, place: number): LifeEpisode | null {
  if (!isRecord(value)) return null
  const { first, last } = value
  const gone = value.gone ?? null
  if (typeof first !== 'string' || typeof last !== 'string' || daysBetween(first, last) === null) return null
  if (gone !== null && (typeof gone !== 'string' || daysBetween(last, gone) === null)) return null
  const episode = wholeNumberOrNull(value.episode, 1)
  return { episode: Number.isSafeInteger(episode) ? Number(episode) : place, first, last, gone }
}

type Lived = Pick<DeletionRecord, 'first' | 'last' | 'gone' | 'episodes'>

export function lifeEpisodes(record: Lived): readonly LifeEpisode[] {
  const episodes = listOf(record.episodes)
    .flatMap((entry, index) => normalizeLifeEpisode(entry, index + 1) ?? [])
    .sort((one, other) => one.episode - other.episode)
  if (episodes.length > 0) return episodes
  const { first, last, gone } = record
  const whole = normalizeLifeEpisode({ first, last, gone }, 1)
  return whole ? [whole] : []
}

export interface SurvivalSpan {
  /** How long the video is known to have lived. */
  readonly minDays: number
  /** The longest that it can have lived; null while it is public. */
  readonly maxDays: number | null
}

export function survivalSpan({ first, last, gone }: LifeEpisode): SurvivalSpan | null {
  const minDays = daysBetween(first, last)
  if (minDays === null) return null
  if (gone === null) return { minDays, maxDays: null }
  const maxDays = daysBetween(first, gone)
  return maxDays === null || maxDays < minDays ? null : { minDays, maxDays }
}

export interface TakedownPeriod {
  readonly episode: LifeEpisode
  readonly period: { readonly minDays: number; readonly maxDays: number }
}

export function takedownPeriods(records: readonly Lived[]): readonly TakedownPeriod[] {
  return records.flatMap(lifeEpisodes).flatMap((episode) => {
    const span = survivalSpan(episode)
    return span && span.maxDays !== null ? [{ episode, period: { ...span, maxDays: span.maxDays } }] : []
  })
}

export function medianOf(values: readonly number[]): number | null {
  const sorted = values.filter(Number.isFinite).sort((one, other) => one - other)
  const upper = sorted[Math.floor(sorted.length / 2)]
  const lower = sorted[Math.ceil(sorted.length / 2) - 1]
  return upper === undefined || lower === undefined ? null : (lower + upper) / 2
}

export function survivalSpanText(record: Lived): string {
  const episode = lifeEpisodes(record).at(-1)
  const span = episode && survivalSpan(episode)
  if (!span) return '기간 확인 중'
  const least = formatDays(span.minDays)
  if (span.maxDays === null) return `${least}일째 공개 확인`
  return span.maxDays === span.minDays ? `${least}일 공개` : `${least}~${formatDays(span.maxDays)}일 사이`
}

export type SurvivalRisk = keyof typeof survivalRiskTexts

export const survivalRiskTexts = {
  safe: '아직 안 내려감',
  watch: '일부 내려감',
  risky: '많이 내려감',
  unknown: '표본 적음',
} as const

export function survivalRisk({ total, gone }: { readonly total: number; readonly gone: number }): SurvivalRisk {
  if (total < 3) return 'unknown'
  if (gone === 0) return 'safe'
  return gone / total < 0.25 ? 'watch' : 'risky'
}
