import { isRecord, listOf, parseJson } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'

/** What the freelance longform members' work costs, in dollars: written scripts apart from synthesised voices. */
export interface PdLedger {
  /** The piece in the making. */
  readonly pieceUsd: number
  readonly pieceTtsUsd: number
  readonly totalUsd: number
  readonly totalTtsUsd: number
  readonly totalWorks: number
  /** The month that the next three belong to: 202612. */
  readonly monthKey: number
  readonly monthUsd: number
  readonly monthTtsUsd: number
  readonly monthWorks: number
  /** Finished pieces, the newest first. */
  readonly works: readonly LedgerWork[]
}

export interface LedgerWork {
  readonly title: string
  readonly durationSec: number
  readonly draftPath: string
  /** Milliseconds since the epoch. */
  readonly at: number
  /** Script and voices together. */
  readonly usd: number
}

const worksKept = 8

export const emptyLedger: PdLedger = {
  pieceUsd: 0,
  pieceTtsUsd: 0,
  totalUsd: 0,
  totalTtsUsd: 0,
  totalWorks: 0,
  monthKey: 0,
  monthUsd: 0,
  monthTtsUsd: 0,
  monthWorks: 0,
  works: [],
}

/** Null for what is no ledger at all; a field that can't be read counts as 0. */
export function parseLedger(text: string | null): PdLedger | null {
  const stored = text ? parseJson(text) : null
  if (typeof stored !== 'object' || stored === null) return null
  const field = (name: keyof PdLedger) => number(Reflect.get(stored, name))
  const works = listOf(Reflect.get(stored, 'works')).flatMap(readWork)
  return {
    pieceUsd: field('pieceUsd'),
    pieceTtsUsd: field('pieceTtsUsd'),
    totalUsd: field('totalUsd'),
    totalTtsUsd: field('totalTtsUsd'),
    totalWorks: field('totalWorks') || works.length,
    monthKey: field('monthKey'),
    monthUsd: field('monthUsd'),
    monthTtsUsd: field('monthTtsUsd'),
    monthWorks: field('monthWorks'),
    works,
  }
}

function readWork(value: unknown): readonly LedgerWork[] {
  if (!isRecord(value)) return []
  const { title, draftPath, durationSec, at, usd } = value
  if (typeof title !== 'string' || typeof draftPath !== 'string') return []
  return [{ title, draftPath, durationSec: number(durationSec), at: number(at), usd: number(usd) }]
}

export function currentMonthKey(now: number): number {
  const date = new Date(now)
  return date.getFullYear() * 100 + date.getMonth() + 1
}

/** Before anything is added: an older month's figures give way to those of the present one. */
export function rollLedgerMonth(ledger: PdLedger, now: number): PdLedger {
  const monthKey = currentMonthKey(now)
  return ledger.monthKey === monthKey ? ledger : { ...ledger, monthKey, monthUsd: 0, monthTtsUsd: 0, monthWorks: 0 }
}

/** What the present month has seen so far. The stored month may be an older one, since reading changes nothing. */
export function monthFigures(ledger: PdLedger, now: number): { readonly works: number; readonly usd: number } {
  const { monthWorks, monthUsd, monthTtsUsd } = rollLedgerMonth(ledger, now)
  return { works: monthWorks, usd: monthUsd + monthTtsUsd }
}

export function withWritingCost(ledger: PdLedger, usd: number): PdLedger {
  const { pieceUsd, monthUsd, totalUsd } = ledger
  return { ...ledger, pieceUsd: pieceUsd + usd, monthUsd: monthUsd + usd, totalUsd: totalUsd + usd }
}

export function withVoiceCost(ledger: PdLedger, usd: number): PdLedger {
  const { pieceTtsUsd, monthTtsUsd, totalTtsUsd } = ledger
  return {
    ...ledger,
    pieceTtsUsd: pieceTtsUsd + usd,
    monthTtsUsd: monthTtsUsd + usd,
    totalTtsUsd: totalTtsUsd + usd,
  }
}

export function withFinishedWork(ledger: PdLedger, work: LedgerWork): PdLedger {
  return {
    ...ledger,
    totalWorks: ledger.totalWorks + 1,
    monthWorks: ledger.monthWorks + 1,
    works: [work, ...ledger.works].slice(0, worksKept),
  }
}
