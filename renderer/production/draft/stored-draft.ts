import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type { ProductionDraft } from './production-draft.ts'

/** A stored draft as it passed the test: whole, but for the proposed scripts, which were only seen to be a list. */
export type StoredDraft = Omit<ProductionDraft, 'scripts'> & {
  readonly scripts: (JsonRecord & { readonly variants: readonly unknown[] }) | null
}

export const isStoredDraft = (value: unknown): value is StoredDraft => wholeDraft(value)

type Check = (value: unknown) => boolean

const is =
  (...allowed: readonly unknown[]): Check =>
  (value) =>
    allowed.includes(value)
const text: Check = (value) => typeof value === 'string'
const flag: Check = (value) => typeof value === 'boolean'
const finite: Check = Number.isFinite
const orNull =
  (check: Check): Check =>
  (value) =>
    value === null || check(value)
const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check)
const fields =
  (checks: Readonly<Record<string, Check>>): Check =>
  (value) =>
    isRecord(value) && Object.entries(checks).every(([name, check]) => check(value[name]))

const kind = is('subtitle', 'na')
const sec = orNull(finite)

const wholeDraft = fields({
  v: is(1),
  scripts: orNull(fields({ variants: Array.isArray })),
  slots: listOf(fields({ sec, origSec: sec, line: orNull(fields({ text, kind })) })),
  refKinds: orNull(listOf(kind)),
  screenTexts: listOf(fields({ timecode: text, kind: text, text })),
  topText: text,
  refLines: orNull(
    listOf(
      fields({
        text,
        sec,
        origSec: sec,
        origin: is('extract', 'user'),
        delta: finite,
        tcRaw: (value) => value === undefined || text(value),
      }),
    ),
  ),
  refDirty: flag,
})
