import { isRecord, textsOf } from '../json-fields.ts'
import { number, shape, text, words } from '../json-shape.ts'

/** Earlier work of the shorts wizard: one entry for each analysed video. */
export interface HistoryEntry extends HistoryFacts {
  readonly id: string
  readonly created_at: string
  readonly updated_at: string
  /** "editing" until the first finished draft. */
  readonly status: string
  readonly draft_paths?: readonly string[]
  readonly zip_paths?: readonly string[]
}

/** What the wizard says of its work. */
export interface HistoryFacts {
  /** A, B or C. */
  readonly mode: string
  readonly title: string
  readonly source_url: string
  readonly thumb_url?: string
  readonly short_count: number
  readonly cut_count: number
}

export interface HistorySession {
  readonly entry: HistoryEntry
  /** Both as the wizard gave them. */
  readonly analysis: unknown
  readonly edits: unknown
}

const readPresentFields = shape<Omit<HistoryEntry, 'thumb_url' | 'draft_paths' | 'zip_paths'>>({
  id: text,
  created_at: text,
  updated_at: text,
  mode: text,
  title: words,
  source_url: text,
  status: text,
  short_count: number,
  cut_count: number,
})

/** Null for what is no entry. An entry's id is the name of its folder, so it can be nothing else than a plain name. */
export function readHistoryEntry(value: unknown): HistoryEntry | null {
  if (!isRecord(value) || typeof value.id !== 'string' || !/^[\w-]+$/.test(value.id)) return null
  const { thumb_url, draft_paths, zip_paths, ...present } = value
  return {
    ...readPresentFields(present),
    ...(typeof thumb_url === 'string' && { thumb_url }),
    ...(Array.isArray(draft_paths) && { draft_paths: textsOf(draft_paths) }),
    ...(Array.isArray(zip_paths) && { zip_paths: textsOf(zip_paths) }),
  }
}
