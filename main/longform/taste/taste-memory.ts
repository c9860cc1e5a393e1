import { join } from 'node:path'
import type { TasteMemory, TasteMemoryOp } from '../../../common/longform/taste-memory.ts'
import { SerialQueue } from '../../../common/races.ts'
import { editsBetween, localDoc, notesHere, takeOver, type UnsentEdits } from './reconcile.ts'
import { tasteDocHash } from './taste-document.ts'
import {
  applyTasteEdit,
  readTasteMemory,
  type TasteMemoryEdit,
  tasteAccountFolder,
  writeSyncMark,
} from './taste-files.ts'
import type { TasteServer } from './taste-server.ts'

export interface TasteMemoryParts {
  /** Holds a folder for each account. */
  readonly root: string
  /** Whose notes they are; null when nobody is known. */
  readonly email: () => string | null
  /** Fails when nobody is signed in. May have to wait for the account service. */
  readonly credential: () => Promise<string>
  readonly server: (credential: string) => TasteServer
  readonly warn: (text: string, error: unknown) => void
}

export interface TasteMemoryService {
  get(): Promise<TasteMemory>
  /** The change is in the files before anything is waited for. */
  update(op: TasteMemoryOp): Promise<TasteMemory>
  /** Folder of the current account's notes. */
  dir(): string
  /** Resolves once every change that was asked for is in the files. */
  settled(): Promise<void>
}

const sendingRounds = 3

interface Complaints {
  readonly unreached: string
  readonly unsent: string
}
const readingLabel = '읽기 — 서버 대신 이 PC 파일'
const reading: Complaints = { unreached: readingLabel, unsent: readingLabel }
const saving: Complaints = {
  unreached: '저장 — 서버에 못 닿아 이 PC 에만(다음 읽기 때 올림)',
  unsent: '저장 — 서버에 못 올림(다음 읽기 때 다시)',
}

/** The chat PD's notes. The files here always count; the account service only keeps several computers in step. */
export function createTasteMemory(parts: TasteMemoryParts): TasteMemoryService {
  /** Nothing in this queue waits for the account service. */
  const files = new SerialQueue()
  const exchanges = new SerialQueue()
  /** By the account's folder. */
  const unsent = new Map<string, UnsentEdits>()

  const dirNow = () => join(parts.root, 'Sabeth', tasteAccountFolder(parts.email()))

  const serverFor = async (dir: string): Promise<TasteServer | null> => {
    const credential = await parts.credential().catch(() => null)
    // Another account may have come while this was waited for.
    return credential !== null && dir === dirNow() ? parts.server(credential) : null
  }

  const unsentIn = async (dir: string): Promise<Omit<UnsentEdits, 'after'>> => {
    const here = await notesHere(dir)
    const known = unsent.get(dir)
    if (!known) return { before: here, edits: [] }
    const byHand = known.after ? editsBetween(known.after, here.doc) : []
    return { before: known.before, edits: [...known.edits, ...byHand] }
  }

  const change = (dir: string, op: TasteMemoryOp) =>
    files.run(async () => {
      const edit = await byText(dir, op)
      const { before, edits } = await unsentIn(dir)
      await applyTasteEdit(dir, edit)
      unsent.set(dir, { before, edits: [...edits, edit], after: await localDoc(dir) })
    })

  /** Never fails: what the account's copy lacks is sent the next time. */
  const exchange = (dir: string, complaints: Complaints) =>
    exchanges.run(async () => {
      let complaint = complaints.unreached
      try {
        const server = await serverFor(dir)
        if (!server) return
        let theirs = await server.get()
        for (let round = 0; round < sendingRounds; round += 1) {
          const current = theirs
          const taken = await files.run(async () => {
            const { before, edits } = await unsentIn(dir)
            if (edits.length > 0) unsent.set(dir, { before, edits, after: null })
            const { before: from, send } = await takeOver(dir, current, { before, edits })
            if (!send) unsent.delete(dir)
            else if (edits.length > 0) unsent.set(dir, { before: from, edits, after: send.doc })
            return send && { ...send, edits: edits.length }
          })
          if (!taken) return
          complaint = complaints.unsent
          const { doc, base } = taken
          const put = await server.put(doc, base)
          if (put.ok) {
            return await files.run(async () => {
              const known = unsent.get(dir)
              const edits = known?.edits.slice(taken.edits) ?? []
              const before = { doc, changedAt: Date.parse(put.updatedAt) }
              if (known && edits.length > 0) unsent.set(dir, { ...known, before, edits })
              else unsent.delete(dir)
              await writeSyncMark(dir, { serverUpdatedAt: put.updatedAt, hash: tasteDocHash(doc) })
            })
          }
          theirs = put.current
        }
      } catch (error) {
        parts.warn(complaint, error)
      }
    })

  const read = (dir: string) => files.run(() => readTasteMemory(dir))

  return {
    get: async () => {
      const dir = dirNow()
      await exchange(dir, reading)
      return read(dir)
    },
    update: async (op) => {
      const dir = dirNow()
      await change(dir, op)
      await exchange(dir, saving)
      return read(dir)
    },
    dir: dirNow,
    settled: () => files.settled(),
  }
}

/** The page removes a rule by its place, which the notes of another computer may shift. */
async function byText(dir: string, op: TasteMemoryOp): Promise<TasteMemoryEdit> {
  if (op.kind !== 'removeRule') return op
  return { kind: 'removeRuleText', text: op.text ?? (await readTasteMemory(dir)).rules[op.index] ?? null }
}
