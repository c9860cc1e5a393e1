import { join } from 'node:path'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { readJsonFile, readOrRecovered } from '../files/json-read.ts'
import type { JsonStore } from '../files/json-store.ts'
import type { Call } from '../operations.ts'
import type { SystemFacts } from '../platform/platform.ts'

const maxBytes = 64 * 1024 * 1024

interface PageMemoryParts {
  readonly system: Pick<SystemFacts, 'folders'>
  readonly json: Pick<JsonStore, 'writeJsonFile'>
}

/** All that the page remembers on this computer, in one file. */
export function pageMemoryOperations({ system, json }: PageMemoryParts) {
  const path = join(system.folders.userData, 'page-memory.json')
  let known: Map<string, unknown> | null = null
  let isDamaged = false

  const entries = async (): Promise<Map<string, unknown>> => {
    if (known) return known
    const read = await readJsonFile(path, { maxBytes })
    // It may be whole, and must not be replaced by less.
    if (read.kind === 'io_error') throw new Error('화면에 적어 둔 것을 지금 읽을 수 없어요 — 잠시 뒤 다시 해 주세요.')
    isDamaged = read.kind === 'parse_error'
    known ??= new Map(Object.entries(readOrRecovered(read)))
    return known
  }

  return {
    pageMemoryRead: async (_call: Call): Promise<JsonRecord> => Object.fromEntries(await entries()),
    /** Takes over what has changed; null for what is gone. Tells whether the disk has it. */
    pageMemoryKeep: async (_call: Call, changes: JsonRecord): Promise<boolean> => {
      const all = await entries()
      for (const [name, text] of Object.entries(recordOf(changes))) {
        if (typeof text === 'string') all.set(name, text)
        else all.delete(name)
      }
      const content = () => Object.fromEntries(all)
      const { ok } = await json.writeJsonFile(path, content, { maxBytes, mode: 0o600, quarantineExisting: isDamaged })
      if (ok) isDamaged = false
      return ok
    },
  }
}
