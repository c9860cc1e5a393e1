/*
 * Rebuilds history entries when the list itself is damaged. `entriesIn` rescues whole entries from
 * the text, and `entriesOfFolders` matches them to the session folders, deriving an entry from
 * analysis.json and edits.json where none was rescued.
 */
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { listOf, parseJson, recordOf } from '../../common/json-fields.ts'
import { text } from '../../common/json-shape.ts'
import { readCutAnalysis } from '../../common/production/cut-analysis.ts'
import { type HistoryEntry, readHistoryEntry } from '../../common/production/edit-history.ts'
import { readPatiently } from '../files/patience.ts'

/** An entry of a list as it is written, between other ones that may be damaged. */
const listedEntry = /^ {2}\{\n[\s\S]*?^ {2}\}/gm

/** What can still be read in a damaged list. */
export function entriesIn(damaged: string): readonly HistoryEntry[] {
  // The pattern relies on a list indented by two spaces: an entry ends at a brace indented by
  // exactly two, so deeper ones don't end it. An entry cut off at the end of the text has no such
  // brace and is skipped.
  return [...damaged.matchAll(listedEntry)].flatMap(([entry]) => readHistoryEntry(parseJson(entry)) ?? [])
}

/** The entries whose folders lie there, with all that is known of them. */
export async function entriesOfFolders(
  sessions: string,
  known: readonly HistoryEntry[],
): Promise<readonly HistoryEntry[]> {
  const folders = await readdir(sessions, { withFileTypes: true }).catch(() => [])
  const ids = folders.filter((folder) => folder.isDirectory()).map(({ name }) => name)
  // A rescued entry is preferred because it holds what the files don't, such as its completion and
  // draft paths.
  const found = ids.map(async (id) => known.find((entry) => entry.id === id) ?? entryOfFolder(join(sessions, id), id))
  return (await Promise.all(found)).filter((entry) => entry !== null)
}

async function entryOfFolder(folder: string, id: string): Promise<HistoryEntry | null> {
  const read = (name: string) => readPatiently(join(folder, name), 'utf8').then(parseJson, () => undefined)
  const [analysis, edits] = await Promise.all([read('analysis.json'), read('edits.json')])
  const saved = await stat(join(folder, 'edits.json')).catch(() => null)
  if (analysis === undefined || edits === undefined || !saved) return null
  return readHistoryEntry({
    id,
    created_at: saved.birthtime.toISOString(),
    updated_at: saved.mtime.toISOString(),
    status: 'editing',
    ...factsOf(analysis, edits),
  })
}

function factsOf(analysis: unknown, edits: unknown) {
  const remake = recordOf(recordOf(edits).remake)
  // Edits with a remake address take precedence over the analysis; two remake lines give a
  // `cut_count` of 2.
  if (remake.url) {
    const source_url = text(remake.url)
    const title = text(recordOf(remake.extract).title) || source_url
    return { mode: 'C', title, source_url, short_count: 1, cut_count: listOf(remake.lines).length }
  }
  const { mode, variants } = recordOf(analysis)
  const title = '제목 없음'
  if (mode === 'C') return { mode, title, short_count: listOf(variants).length, cut_count: 0 }
  const { mode: cutMode, shorts, subtitles } = readCutAnalysis(analysis)
  // Outside mode A the cuts are spread over the shorts: shorts with 3 and 2 subtitles give 5.
  const cuts = cutMode === 'A' ? subtitles : shorts.flatMap((short) => short.subtitles)
  return {
    mode: cutMode,
    title: shorts.find((short) => short.title)?.title ?? title,
    short_count: Math.max(1, shorts.length),
    cut_count: cuts.length,
  }
}
