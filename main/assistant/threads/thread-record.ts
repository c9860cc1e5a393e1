import type { ThreadFacts, ThreadItem, ThreadStatus, TurnRecord } from '../../../common/assistant/thread-records.ts'
import { isRecord, listOf, parseJson, textOrNull } from '../../../common/json-fields.ts'
import { flag, number, oneOf, orNull, type Reader, shape, text } from '../../../common/json-shape.ts'

/**
 * A conversation as its file keeps it, without its turns: those may be long, and most conversations rest. A status of
 * "active" on the disk means that a turn was running when it was written.
 */
export interface ThreadHead extends ThreadFacts {
  /** The agent's own name for the conversation, by which it goes on. */
  readonly sessionId: string | null
  readonly developerInstructions: string | null
  readonly archived: boolean
}

export const threadIdPattern = /^claude-[A-Za-z0-9-]{8,64}$/

const readHead: Reader<ThreadHead> = shape<ThreadHead>({
  id: text,
  name: textOrNull,
  preview: text,
  createdAt: number,
  updatedAt: number,
  status: (value) => (isRecord(value) && value.type === 'active' ? { type: 'active', activeFlags: [] } : idle),
  cwd: text,
  model: text,
  modelProvider: oneOf('claude'),
  effort: orNull(text),
  ephemeral: () => false,
  sessionId: textOrNull,
  developerInstructions: textOrNull,
  archived: flag,
})

export const idle: ThreadStatus = { type: 'idle' }

/** The turns' key stands last, so the rest can be read from the file's beginning. Within a text its quotes are escaped. */
const turnsKey = ',"turns":['
const fileEnd = ']}'

export interface ThreadFile {
  readonly head: ThreadHead
  /** The turns as they stand in the file, joined by commas. */
  readonly turns: string
}

export function threadFileText({ head, turns }: ThreadFile): string {
  return `${JSON.stringify(head).slice(0, -1)}${turnsKey}${turns}${fileEnd}`
}

/**
 * Reads a thread from the beginning and the last characters of its file. Null when the turns don't stand last in it, as in
 * files of older versions, or when it is no whole file.
 */
export function readThreadHead(beginning: string, end: string): ThreadHead | null {
  const turnsAt = end.endsWith(fileEnd) ? beginning.indexOf(turnsKey) : -1
  const head = turnsAt < 0 ? undefined : parseJson(`${beginning.slice(0, turnsAt)}}`)
  return isRecord(head) && typeof head.id === 'string' ? readHead(head) : null
}

/** Null for a text that is no thread. */
export function readThreadFile(content: string): ThreadFile | null {
  const file = content.trimEnd()
  const head = readThreadHead(file, file)
  if (head) return { head, turns: file.slice(file.indexOf(turnsKey) + turnsKey.length, -fileEnd.length) }
  const parsed = parseJson(file)
  if (!isRecord(parsed) || !Array.isArray(parsed.turns)) return null
  const { turns, ...rest } = parsed
  return { head: readHead(rest), turns: JSON.stringify(turns).slice(1, -1) }
}

/** Our own writing, so its shape is known. */
export function parseTurns(turns: string): readonly TurnRecord[] {
  return listOf(JSON.parse(`[${turns}]`)) as readonly TurnRecord[]
}

/** What a turn has become that was running when the application ended. */
export function interruptedTurn(turn: TurnRecord): TurnRecord {
  if (turn.status !== 'inProgress') return turn
  const completedAt = turn.completedAt ?? turn.startedAt
  return { ...turn, status: 'interrupted', completedAt, items: turn.items.map(endedItem) }
}

function endedItem(item: ThreadItem): ThreadItem {
  if (item.type === 'agentMessage') return item.phase === null ? { ...item, phase: 'commentary' } : item
  if (!('status' in item) || item.status !== 'inProgress') return item
  const { quDraft: _, ...rest } = item
  return rest.type === 'commandExecution' ? { ...rest, status: 'failed', exitCode: 1 } : { ...rest, status: 'failed' }
}
