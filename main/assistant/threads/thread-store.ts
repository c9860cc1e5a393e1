import { open, readdir } from 'node:fs/promises'
import path from 'node:path'
import type { TurnRecord } from '../../../common/assistant/thread-records.ts'
import { parseJson } from '../../../common/json-fields.ts'
import { KeyedQueue } from '../../../common/races.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { patiently, readPatiently, removePatiently } from '../../files/patience.ts'
import {
  idle,
  interruptedTurn,
  parseTurns,
  readThreadFile,
  readThreadHead,
  type ThreadHead,
  threadFileText,
  threadIdPattern,
} from './thread-record.ts'

/** The turns of a thread that is being written: those before the last one stay the text that they were on the disk. */
interface OpenTurns {
  readonly earlier: string
  readonly last: { readonly id: string; readonly text: string; readonly isRunning: boolean } | null
}

/** Holds all of a thread but its turns, instructions included. */
const beginningBytes = 16 * 1024
const filesAtOnce = 32

/** The assistant's conversations, a file each. Only their heads stay in memory, and the turns of those in use. */
export class ThreadStore {
  readonly #folder: string
  readonly #heads = new Map<string, ThreadHead>()
  readonly #open = new Map<string, OpenTurns>()
  readonly #writes = new KeyedQueue()

  constructor(folder: string) {
    this.#folder = folder
  }

  /** Also ends what was running when the application ended. Files that can't be read stay where they are. */
  async load(): Promise<void> {
    await ensureDir(this.#folder)
    const names = (await readdir(this.#folder))
      .filter((name) => name.endsWith('.json'))
      .map((name) => name.slice(0, -5))
    const ids = names.filter((name) => threadIdPattern.test(name))
    for (let from = 0; from < ids.length; from += filesAtOnce) {
      const heads = await Promise.all(ids.slice(from, from + filesAtOnce).map((id) => this.#loadHead(id)))
      for (const head of heads) if (head) this.#heads.set(head.id, head)
    }
  }

  list(): readonly ThreadHead[] {
    return [...this.#heads.values()]
  }

  get(id: unknown): ThreadHead | null {
    return typeof id === 'string' ? (this.#heads.get(id) ?? null) : null
  }

  async create(head: ThreadHead): Promise<ThreadHead> {
    if (!threadIdPattern.test(head.id)) throw new Error('thread_id_invalid')
    this.#heads.set(head.id, head)
    this.#open.set(head.id, { earlier: '', last: null })
    try {
      await this.#write(head.id)
      return head
    } catch (error) {
      this.#heads.delete(head.id)
      this.#open.delete(head.id)
      throw error
    }
  }

  /** The thread as it is from now on; null when there is none. */
  async update(id: string, fields: Partial<ThreadHead>): Promise<ThreadHead | null> {
    const head = this.#change(id, fields)
    if (head) await this.#write(id)
    return head
  }

  /** The stored turns, in order of their start. */
  turns(id: string): Promise<readonly TurnRecord[]> {
    return this.#writes.run(id, async () => parseTurns(joined(await this.#openTurns(id))))
  }

  /** Keeps a turn, which may still change, in place of what was kept of it before. */
  async putTurn(id: string, turn: TurnRecord, fields: Partial<ThreadHead> = {}): Promise<ThreadHead | null> {
    const head = this.#change(id, fields)
    if (head) await this.#write(id, turn)
    return head
  }

  async remove(id: string): Promise<boolean> {
    if (!this.#heads.delete(id)) return false
    await this.#writes.run(id, async () => {
      this.#open.delete(id)
      await removePatiently(this.#file(id))
    })
    return true
  }

  /** Every write has ended, in one way or the other. */
  flush(): Promise<void> {
    return this.#writes.settled()
  }

  #change(id: string, fields: Partial<ThreadHead>): ThreadHead | null {
    const head = this.#heads.get(id)
    if (!head) return null
    const changed = { ...head, ...fields }
    this.#heads.set(id, changed)
    return changed
  }

  #write(id: string, turn?: TurnRecord): Promise<void> {
    return this.#writes.run(id, async () => {
      let turns = await this.#openTurns(id)
      const head = this.#heads.get(id)
      if (!head) return
      if (turn) {
        const last = { id: turn.id, text: JSON.stringify(turn), isRunning: turn.status === 'inProgress' }
        turns = turns.last?.id === turn.id ? { ...turns, last } : { earlier: joined(turns), last }
        this.#open.set(id, turns)
      }
      await ensureDir(this.#folder)
      await atomicWrite(this.#file(id), threadFileText({ head, turns: joined(turns) }), { mode: 0o600 })
      // Nothing more comes to a turn that is over, so the file is enough.
      if (!turns.last?.isRunning) this.#open.delete(id)
    })
  }

  async #openTurns(id: string): Promise<OpenTurns> {
    const open = this.#open.get(id)
    if (open) return open
    const file = readThreadFile(await readPatiently(this.#file(id), 'utf8'))
    // Whatever joined turns that can't be read would be lost with them.
    if (!file || !isListOfTurns(file.turns)) throw new Error('thread_file_damaged')
    return { earlier: file.turns, last: null }
  }

  async #loadHead(id: string): Promise<ThreadHead | null> {
    try {
      const head = readThreadHead(...(await this.#edges(id)))
      if (head?.status.type === 'idle') return head.id === id ? head : null
      return await this.#recover(id)
    } catch {
      return null
    }
  }

  /** The file's beginning and its last characters. */
  async #edges(id: string): Promise<readonly [string, string]> {
    const file = await patiently(() => open(this.#file(id)))
    try {
      const { size } = await file.stat()
      const read = async (length: number, position: number) => {
        const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(length), position })
        return buffer.toString('utf8', 0, bytesRead)
      }
      return [await read(beginningBytes, 0), await read(2, Math.max(0, size - 2))]
    } finally {
      await file.close()
    }
  }

  /** Reads a file whole, for it may hold a turn that was running. */
  async #recover(id: string): Promise<ThreadHead | null> {
    const file = readThreadFile(await readPatiently(this.#file(id), 'utf8'))
    if (file?.head.id !== id) return null
    const head = { ...file.head, status: idle }
    const turns = parseTurns(file.turns)
    const wasRunning = file.head.status.type === 'active' || turns.some(({ status }) => status === 'inProgress')
    if (wasRunning) {
      const ended = JSON.stringify(turns.map(interruptedTurn)).slice(1, -1)
      await atomicWrite(this.#file(id), threadFileText({ head, turns: ended }), { mode: 0o600 })
    }
    return head
  }

  #file(id: string): string {
    return path.join(this.#folder, `${id}.json`)
  }
}

const isListOfTurns = (turns: string) => Array.isArray(parseJson(`[${turns}]`))
const joined = ({ earlier, last }: OpenTurns) => [earlier, last?.text ?? ''].filter(Boolean).join(',')
