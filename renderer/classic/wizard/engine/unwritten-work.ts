import { isRecord, recordOf, textsOf } from '../../../../common/json-fields.ts'
import { numberOrNull, text } from '../../../../common/json-shape.ts'
import { type HistoryEntry, type HistoryFacts, readHistoryEntry } from '../../../../common/production/edit-history.ts'
import { registerAccountReset } from '../../../kit/account-resets.ts'
import type { Completion } from './history-record.ts'
import { LeftNotes } from './left-notes.ts'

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

const notes = new LeftNotes('kestrelby:wizard-unwritten')
// Nobody sends them any more, until their account is back.
registerAccountReset('wizard-unwritten', () => notes.leave())

export const keepUnwritten = (name: string, { account, ...unwritten }: UnwrittenWork): void =>
  notes.keep(name, unwritten, account)

export const forgetUnwritten = (name: string): void => notes.forget(name)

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
  return notes.take().flatMap(([name, value]) => {
    const { at, entry, work, completion } = recordOf(value)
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
