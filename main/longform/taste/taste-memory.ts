import { join } from 'node:path'
import type { TasteMemory, TasteMemoryOp } from '../../../common/longform/taste-memory.ts'
import { SerialQueue } from '../../../common/races.ts'
import { adoptServerDoc, localDoc, reconcileTasteMemory } from './reconcile.ts'
import { tasteDocHash } from './taste-document.ts'
import {
  applyTasteEdit,
  readSyncMark,
  readTasteMemory,
  type TasteMemoryEdit,
  tasteAccountFolder,
  writeSyncMark,
} from './taste-files.ts'
import type { TasteServer } from './taste-server.ts'

export interface TasteMemoryParts {
  /** Holds a folder for each account. */
  readonly root: string
  /** Fails when nobody is signed in. */
  readonly account: () => Promise<{ readonly email: string; readonly credential: string }>
  readonly fallbackEmail: () => string | null
  readonly server: (credential: string) => TasteServer
  readonly warn: (text: string, error: unknown) => void
}

export interface TasteMemoryService {
  get(): Promise<TasteMemory>
  update(op: TasteMemoryOp): Promise<TasteMemory>
  /** Folder of the current account's notes. */
  dir(): Promise<string>
}

interface Place {
  readonly dir: string
  readonly server: TasteServer | null
}

const pushRounds = 3

/** The chat PD's notes. The files here always count; the account service only keeps several computers in step. */
export function createTasteMemory(parts: TasteMemoryParts): TasteMemoryService {
  const queue = new SerialQueue()

  const place = async (): Promise<Place> => {
    const account = await parts.account().catch(() => null)
    const email = account ? account.email : parts.fallbackEmail()
    return {
      dir: join(parts.root, 'Sabeth', tasteAccountFolder(email)),
      server: account && parts.server(account.credential),
    }
  }

  /** False when the account's copy is out of reach. A local file that can't be read ends the operation instead. */
  const synchronise = async ({ dir, server }: Place, complaint: string): Promise<boolean> => {
    if (!server) return false
    try {
      await reconcileTasteMemory(dir, server, await server.get())
      return true
    } catch (error) {
      parts.warn(complaint, error)
      return false
    }
  }

  const push = async (dir: string, server: TasteServer, edit: TasteMemoryEdit): Promise<void> => {
    for (let round = 0; round < pushRounds; round += 1) {
      const mark = await readSyncMark(dir)
      const doc = await localDoc(dir)
      const hash = tasteDocHash(doc)
      if (mark?.hash === hash) return
      const put = await server.put(doc, mark?.serverUpdatedAt ?? null)
      if (put.ok) return writeSyncMark(dir, { serverUpdatedAt: put.updatedAt, hash })
      if (put.current) {
        await adoptServerDoc(dir, put.current)
        await applyTasteEdit(dir, edit)
      } else {
        await writeSyncMark(dir, { serverUpdatedAt: null, hash: mark?.hash ?? '' })
      }
    }
  }

  return {
    get: () =>
      queue.run(async () => {
        const here = await place()
        await synchronise(here, '읽기 — 서버 대신 이 PC 파일')
        return readTasteMemory(here.dir)
      }),

    update: (op) =>
      queue.run(async () => {
        const here = await place()
        const { dir, server } = here
        const edit = await byText(dir, op)
        const reached = await synchronise(here, '저장 — 서버에 못 닿아 이 PC 에만(다음 읽기 때 올림)')
        await applyTasteEdit(dir, edit)
        if (server && reached) {
          await push(dir, server, edit).catch((error) => parts.warn('저장 — 서버에 못 올림(다음 읽기 때 다시)', error))
        }
        return readTasteMemory(dir)
      }),

    dir: () => queue.run(async () => (await place()).dir),
  }
}

/** The page removes a rule by its place, which the notes of another computer may shift. */
async function byText(dir: string, op: TasteMemoryOp): Promise<TasteMemoryEdit> {
  if (op.kind !== 'removeRule') return op
  return { kind: 'removeRuleText', text: op.text ?? (await readTasteMemory(dir)).rules[op.index] ?? null }
}
