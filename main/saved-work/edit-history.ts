/*
 * Keeps the wizard's history as one list file, history.json, plus a folder per entry holding
 * analysis.json and edits.json. Changes go through `history.change`, which hands over the current
 * entries and a `write` for the new list, and the list is written newest first. Loading looks an
 * entry up in the list and then reads its two files. A damaged list is rebuilt from its readable
 * entries and the folders, and the user is told by a toast.
 */
import { randomBytes } from 'node:crypto'
import { basename, dirname, join } from 'node:path'
import type { UnderPassingToken } from '../../common/app/run-token.ts'
import type { ToastRecord } from '../../common/app/toast.ts'
import { parseJson } from '../../common/json-fields.ts'
import {
  type HistoryEntry,
  type HistoryFacts,
  type HistorySession,
  readHistoryEntry,
} from '../../common/production/edit-history.ts'
import { atomicWrite, ensureDir } from '../files/atomic-write.ts'
import { JsonListFile } from '../files/json-list-file.ts'
import { readPatiently, removePatiently } from '../files/patience.ts'
import type { Call } from '../operations.ts'
import type { Platform, SystemFacts } from '../platform/platform.ts'
import { entriesIn, entriesOfFolders } from './list-rebuilding.ts'

export interface EditHistoryParts {
  readonly system: Pick<SystemFacts, 'folders'>
  readonly timers: Pick<Platform['timers'], 'now'>
  readonly showToast: (toast: ToastRecord) => void
}

type NewHistory = HistoryFacts & { readonly analysis: unknown; readonly edits: unknown }

/**
 * Absent or null `zip_paths` and `cut_count` leave the entry's earlier values in place, while
 * `draft_paths` replaces the old ones.
 */
export interface Completion {
  readonly draft_paths: readonly string[]
  readonly zip_paths?: readonly string[] | null
  readonly cut_count?: number | null
}

type EntryFile = 'analysis' | 'edits'

/** The wizard's earlier work, which the user reopens, finishes and deletes: a list, and a folder for each entry. */
export function editHistoryOperations({ system, timers, showToast }: EditHistoryParts) {
  const { userData } = system.folders
  const history = new JsonListFile<HistoryEntry>({
    path: join(userData, 'history.json'),
    temporaryName: 'history.json.tmp',
    read: readHistoryEntry,
    onDamaged: async (asideName, text) => {
      // Entries still readable in the text are only used for folders that exist; the other folders
      // get an entry derived from their files.
      const found = newestFirst(await entriesOfFolders(join(userData, 'sessions'), entriesIn(text)))
      const news = `결과물 목록(history.json)이 손상돼서 남아 있는 작업 ${found.length}개로 다시 만들었어요.`
      showToast({ kind: 'info', text: `${news} 원래 파일은 ${asideName}로 남겨 뒀어요.`, hold: true })
      return found
    },
  })
  const folderOf = (id: string) => join(userData, 'sessions', id)
  const fileOf = (id: string, file: EntryFile) => join(folderOf(id), `${file}.json`)
  const isoNow = () => new Date(timers.now()).toISOString()
  // A folder that can't be removed doesn't fail the caller: the list has already been settled, or
  // an earlier error matters more.
  const removeFolder = (id: string) => removePatiently(folderOf(id)).catch(() => {})

  const listed = async () => {
    try {
      return await history.settledEntries()
    } catch (cause) {
      throw new Error('만든 결과물 목록을 읽지 못했어요. 잠시 후 다시 열어 주세요.', { cause })
    }
  }

  // Replaces one entry and stamps it with the time after `work` has ended. An unknown id gives
  // null, and neither `work` nor `write` runs. If `work` throws, the list stays as it was.
  const change = (id: string, work: (entry: HistoryEntry) => Promise<HistoryEntry> | HistoryEntry) =>
    history.change(async (entries, write) => {
      const entry = entries.find((other) => other.id === id)
      if (!entry) return null
      const changed = { ...(await work(entry)), updated_at: isoNow() }
      await write(newestFirst(entries.map((other) => (other === entry ? changed : other))))
      return changed
    })

  /** Returns the number of entries that were there. */
  const deleteHistoryEntries = (ids: ReadonlySet<string>) =>
    history.change(async (entries, write) => {
      // Folders are chosen by the ids of listed entries, not by the ids passed in, so an id that
      // is not in the list removes nothing and isn't counted.
      const removed = entries.filter(({ id }) => ids.has(id))
      if (removed.length === 0) return 0
      // The list goes first: if this write fails, the folders are still there for the entries that
      // remain.
      await write(entries.filter((entry) => !removed.includes(entry)))
      await Promise.all(removed.map(({ id }) => removeFolder(id)))
      return removed.length
    })

  return {
    historyList: (_call: Call) => listed(),

    historyCreate: (_call: Call, work: NewHistory & UnderPassingToken): Promise<HistoryEntry> => {
      const now = isoNow()
      // Picks the fields one by one, so that anything else the caller sends stays out of the list.
      // `analysis` and `edits` go to their own files.
      const { mode, title, source_url, thumb_url, short_count, cut_count } = work
      const entry: HistoryEntry = {
        id: newHistoryId(),
        created_at: now,
        updated_at: now,
        mode,
        title,
        source_url,
        ...(thumb_url !== undefined && { thumb_url }),
        status: 'editing',
        short_count,
        cut_count,
      }
      return history.change(async (entries, write) => {
        try {
          // Both files are written before the list names them, so a failure here leaves no entry
          // without its files.
          await writeJsonViaTmp(fileOf(entry.id, 'analysis'), work.analysis)
          await writeJsonViaTmp(fileOf(entry.id, 'edits'), work.edits)
          await write(newestFirst([...entries, entry]))
        } catch (error) {
          // Without its entry nobody would ever find the folder again.
          await removeFolder(entry.id)
          throw error
        }
        return entry
      })
    },

    /** With the number of cuts where the edits change it. */
    historySaveEdits: (_call: Call, id: string, edits: unknown, cut_count?: number) =>
      change(id, async (entry) => {
        // The edits are on disk before the list gets its new time and cut count.
        await writeJsonViaTmp(fileOf(id, 'edits'), edits)
        return { ...entry, cut_count: cut_count ?? entry.cut_count }
      }),

    historyMarkCompleted: (_call: Call, id: string, { draft_paths, zip_paths, cut_count }: Completion) =>
      change(id, (entry) => ({
        ...entry,
        status: 'completed',
        draft_paths,
        ...(zip_paths && { zip_paths }),
        cut_count: cut_count ?? entry.cut_count,
      })),

    historyLoad: async (_call: Call, id: string): Promise<HistorySession | null> => {
      const entry = (await listed()).find((other) => other.id === id)
      if (!entry) return null
      const [analysis, edits] = await Promise.all([
        readEntryFile(fileOf(id, 'analysis')),
        readEntryFile(fileOf(id, 'edits')),
      ])
      // An entry whose files can't both be read counts as not loadable, even though it stays in
      // the list.
      return analysis === undefined || edits === undefined ? null : { entry, analysis, edits }
    },

    historyDelete: async (_call: Call, id: string) => (await deleteHistoryEntries(new Set([id]))) > 0,
    historyDeleteMany: (_call: Call, ids: readonly string[]) => deleteHistoryEntries(new Set(ids)),
  }
}

function newHistoryId(): string {
  return `sess_${randomBytes(8).toString('hex')}`
}

function newestFirst(entries: readonly HistoryEntry[]): readonly HistoryEntry[] {
  // ISO times in UTC have a fixed layout, so comparing them as text orders them by time:
  // "…T10:00:01.000Z" comes before "…T10:00:00.000Z" here. Equal times keep their given order.
  const order = (one: string, other: string) => (one < other ? 1 : one > other ? -1 : 0)
  return entries.toSorted((one, other) => order(one.updated_at, other.updated_at))
}

async function writeJsonViaTmp(path: string, value: unknown): Promise<void> {
  await ensureDir(dirname(path))
  // A value that the caller left out is kept as none.
  await atomicWrite(path, JSON.stringify(value ?? null, null, 2), { temporaryName: `${basename(path)}.tmp` })
}

/** Undefined for a file that is missing or damaged. */
async function readEntryFile(path: string): Promise<unknown> {
  return readPatiently(path, 'utf8').then(parseJson, () => undefined)
}
