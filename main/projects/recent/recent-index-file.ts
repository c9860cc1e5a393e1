import { isRecord, type JsonRecord, parseJson } from '../../../common/json-fields.ts'
import type { JsonReadResult } from '../../files/json-read.ts'
import { normalizeRecentEntry, type RecentEntry } from './recent-entry.ts'

const indexVersion = 1

export interface RecentIndexContent {
  readonly rev: number
  readonly entries: readonly RecentEntry[]
  /**
   * newer: in a format of a later application; empty to everybody here, and never written. read_only: can be listed, but
   * only a later application may write it.
   */
  readonly lock: 'none' | 'read_only' | 'newer'
  /** The file is of no use: the next write sets it aside. */
  readonly quarantine: boolean
}

/** Null when the file is there but can't be read now. */
export function readIndexContent(read: JsonReadResult): RecentIndexContent | null {
  switch (read.kind) {
    case 'ok':
      return parseRecentIndex(read.value)
    case 'missing':
      return parseRecentIndex(read.recovered?.value ?? null)
    case 'parse_error': {
      const index = parseRecentIndex(read.recovered?.value ?? null)
      return { ...index, quarantine: index.lock !== 'newer' }
    }
    case 'io_error':
      return null
  }
}

function parseRecentIndex(document: JsonRecord | null): RecentIndexContent {
  const empty: RecentIndexContent = { rev: 0, entries: [], lock: 'none', quarantine: false }
  if (document === null) return empty
  const { v, minWriter, rev, entries } = document
  if (typeof v === 'number' && v > indexVersion) return { ...empty, lock: 'newer' }
  if (v !== indexVersion || !Array.isArray(entries)) return { ...empty, quarantine: true }
  const known = new Map<string, RecentEntry>()
  for (const value of entries) {
    const entry = isRecord(value) ? normalizeRecentEntry(value) : null
    if (entry && !known.has(entry.projectId)) known.set(entry.projectId, entry)
  }
  return {
    rev: typeof rev === 'number' && Number.isFinite(rev) && rev >= 0 ? Math.floor(rev) : 0,
    entries: [...known.values()],
    lock: typeof minWriter === 'number' && minWriter > indexVersion ? 'read_only' : 'none',
    quarantine: false,
  }
}

export function recentIndexDocument({ rev, entries }: Pick<RecentIndexContent, 'rev' | 'entries'>): JsonRecord {
  return { v: indexVersion, minWriter: indexVersion, rev, entries }
}

/** An entry as the list is written, between others that may be damaged. */
const writtenEntry = /^ {4}\{\n[\s\S]*?^ {4}\}/gm

/** What can still be read of a damaged list, and what only its older copy has. */
export function rescuedEntries(damaged: string, olderCopy: readonly RecentEntry[]): readonly RecentEntry[] {
  const readable = [...damaged.matchAll(writtenEntry)].flatMap(([text]) => normalizeRecentEntry(parseJson(text)) ?? [])
  const known = new Set(readable.map(({ projectId }) => projectId))
  return [...readable, ...olderCopy.filter(({ projectId }) => !known.has(projectId))]
}

const indexFilePattern = /^acct-([0-9a-f]{24})\.json$/

export function indexFileName(accountKey: string): string {
  return `acct-${accountKey}.json`
}

/** The account whose index the file is; the folder holds other files too. */
export function accountKeyOfFile(name: string): string | null {
  return indexFilePattern.exec(name)?.[1] ?? null
}
