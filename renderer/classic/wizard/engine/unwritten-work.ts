import { isRecord, recordOf, textsOf } from '../../../../common/json-fields.ts'
import { numberOrNull, text } from '../../../../common/json-shape.ts'
import { type HistoryEntry, type HistoryFacts, readHistoryEntry } from '../../../../common/production/edit-history.ts'
import { accountScope, registerAccountReset } from '../../../kit/account-resets.ts'
import { preferences } from '../../../kit/preferences.ts'
import type { Completion } from './history-record.ts'

/** Work that the history's disk refuses, for the page that comes after this one. */
export interface UnwrittenWork {
  readonly account: string
  /** When it was refused. */
  readonly at: string
  /** Its entry, where there is one already. */
  readonly entry: string | null
  readonly work: HistoryFacts & { readonly analysis: unknown; readonly edits: unknown }
  /** What was made of it, as far as that isn't noted in its entry yet. */
  readonly completion: Completion | null
}

const storageKey = 'kestrelby:wizard-unwritten'
/** Each names its account. They lie together, because work may be refused when its account has left. */
const all = () => recordOf(preferences.readJson(storageKey))
/** Of this page, which sends them again itself. */
const own = new Set<string>()
// Nobody sends them any more, until their account is back.
registerAccountReset('wizard-unwritten', () => own.clear())

export function keepUnwritten(name: string, unwritten: UnwrittenWork): void {
  if (unwritten.account === accountScope()) own.add(name)
  preferences.writeJson(storageKey, { ...all(), [name]: unwritten })
}

export function forgetUnwritten(name: string): void {
  const { [name]: known, ...others } = all()
  if (known !== undefined) preferences.writeJson(storageKey, others)
}

export interface FoundWork {
  readonly name: string
  readonly at: string
  readonly entry: string | null
  readonly facts: HistoryEntry
  readonly analysis: unknown
  readonly edits: unknown
  readonly completion: Completion | null
}

/** The account's work that no page sends any more. From now on this one does. */
export function takeUnwritten(): readonly FoundWork[] {
  return Object.entries(all()).flatMap(([name, value]) => {
    const { account, at, entry, work, completion } = recordOf(value)
    if (own.has(name) || account !== accountScope()) return []
    own.add(name)
    const { analysis, edits, ...told } = recordOf(work)
    const id = text(entry)
    const facts = readHistoryEntry({ ...told, id: id || 'new' })
    const found = { name, at: text(at), entry: id || null, analysis, edits, completion: readCompletion(completion) }
    return facts ? [{ ...found, facts }] : []
  })
}

function readCompletion(value: unknown): Completion | null {
  if (!isRecord(value)) return null
  const cut_count = numberOrNull(value.cut_count)
  const files = { draft_paths: textsOf(value.draft_paths), zip_paths: textsOf(value.zip_paths) }
  return cut_count === null ? files : { ...files, cut_count }
}
