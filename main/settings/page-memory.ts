import { join } from 'node:path'
import type { ToastRecord } from '../../common/app/toast.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { SingleFlight } from '../../common/races.ts'
import { readableFields, readJsonFile, readOrRecovered } from '../files/json-read.ts'
import type { JsonStore } from '../files/json-store.ts'
import { stylesWithMovedLogos } from '../files/kept-logos.ts'
import { readPatiently } from '../files/patience.ts'
import type { Call } from '../operations.ts'
import type { SystemFacts } from '../platform/platform.ts'

const maxBytes = 64 * 1024 * 1024

interface PageMemoryParts {
  readonly system: Pick<SystemFacts, 'id' | 'folders'>
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly showToast: (toast: ToastRecord) => void
}

/** In the file beside the texts: the number of the last change that it has. */
const countName = 'kestrelby:changes'

const lossText =
  '화면에 적어 둔 글과 설정 파일(page-memory.json)이 깨져 있어 읽히는 것만 남겼어요 — 적어 둔 글과 스타일을 확인해 주세요.'

export interface PageMemoryChanges {
  /** By name; null for what is gone. */
  readonly texts: JsonRecord
  /** The number of the newest. */
  readonly count: number
}

/** All that the page remembers on this computer, in one file. */
export function pageMemoryOperations({ system, json, showToast }: PageMemoryParts) {
  const path = join(system.folders.userData, 'page-memory.json')
  let known: Map<string, unknown> | null = null
  /** Numbers of the last change that is known here, and of the last that the disk has. */
  let newest = 0
  let stored = 0
  let isDamaged = false
  let isLossTold = true

  const reading = new SingleFlight<Map<string, unknown>>()
  const entries = async () => known ?? reading.run(readEntries)
  const readEntries = async () => {
    const read = await readJsonFile(path, { maxBytes })
    // It may be whole, and must not be replaced by less.
    if (read.kind === 'io_error') throw new Error('화면에 적어 둔 것을 지금 읽을 수 없어요 — 잠시 뒤 다시 해 주세요.')
    isDamaged = read.kind === 'parse_error'
    isLossTold = !isDamaged
    const isAlone = read.kind === 'parse_error' && !read.recovered
    const content = isAlone ? readableFields(await readPatiently(path, 'utf8')) : readOrRecovered(read)
    const { [countName]: count, ...texts } = content
    stored = newest = Number(count) || 0
    const moved = await stylesWithMovedLogos(texts, system)
    known = new Map(Object.entries({ ...texts, ...moved }))
    if (Object.keys(moved).length > 0) await write(known)
    return known
  }
  /** Tells whether the disk has all of it. */
  const write = async (all: ReadonlyMap<string, unknown>): Promise<boolean> => {
    const content = () => ({ ...Object.fromEntries(all), [countName]: `${newest}` })
    const { ok } = await json.writeJsonFile(path, content, { maxBytes, mode: 0o600, quarantineExisting: isDamaged })
    if (ok) isDamaged = false
    return ok
  }

  return {
    /** A page that is loaded anew on a full disk has the newest texts, and goes on sending what the disk has not got. */
    pageMemoryRead: async (_call: Call) => ({ texts: Object.fromEntries(await entries()), count: stored }),
    /** Takes over what has changed. Tells whether the disk has it. */
    pageMemoryKeep: async (_call: Call, { texts, count }: PageMemoryChanges): Promise<boolean> => {
      const all = await entries()
      // By now the page is there to show it.
      if (!isLossTold) showToast({ kind: 'error', text: lossText, hold: true })
      isLossTold = true
      for (const [name, text] of Object.entries(recordOf(texts))) {
        if (typeof text === 'string') all.set(name, text)
        else all.delete(name)
      }
      newest = Math.max(newest, count)
      if (!(await write(all))) return false
      stored = Math.max(stored, count)
      return true
    },
  }
}
