import type { Timer, Timers } from '../../common/races.ts'
import type { Desktop } from './desktop-context.ts'
import { onLastMoment } from './last-moments.ts'
import { type Preferences, preferences } from './preferences.ts'
import { noteSaved, noteUnsaved } from './unsaved-work.tsx'

/**
 * The browser throws away all that the page has stored when the disk has been full for a while. So the service process has
 * a copy, which also tells whether the disk takes anything.
 */

type Memory = Pick<Desktop, 'pageMemoryRead' | 'pageMemoryKeep'>

/** As long as it is there the browser has lost nothing. */
const mark = 'kestrelby:storage-is-whole'
const firstCopyAfterMs = 5_000
const copyAfterMs = 1_000
const name = 'page memory'

/** Earlier versions left API keys here in plain text, which belong into no other file. */
const isKept = (entry: string) => entry !== mark && !/key$/i.test(entry)

/** Tells whether something was lost and is there again; who has read it before has to begin anew. */
export async function bringBackPreferences(desktop: Memory, storage: Preferences = preferences): Promise<boolean> {
  if (storage.read(mark) !== null) return false
  const copy = await desktop.pageMemoryRead().catch(() => null)
  if (!copy) return false
  const lost = Object.entries(copy).filter(([entry]) => storage.read(entry) === null)
  for (const [entry, text] of lost) if (typeof text === 'string') storage.write(entry, text)
  return storage.write(mark, '1') && lost.length > 0
}

let copyNow: () => Promise<boolean> = async () => true

/** Whether the disk has all that was remembered until now. */
export const arePreferencesStored = (): Promise<boolean> => copyNow()

/** Has the service process copy what changes, and once everything. Returns the function that ends it. */
export function copyPreferences(desktop: Memory, timers: Timers, storage: Preferences = preferences): () => void {
  const changed = new Set(storage.keys().filter(isKept))
  let timer: Timer | null = null
  let last = Promise.resolve(true)
  const copy = async (entries: readonly string[]): Promise<boolean> => {
    const texts = Object.fromEntries(entries.map((entry) => [entry, storage.read(entry)]))
    const isStored = await desktop.pageMemoryKeep(texts).catch(() => false)
    if (isStored) noteSaved(name)
    else {
      for (const entry of entries) changed.add(entry)
      noteUnsaved(name, { what: '화면에 적어 둔 글과 설정', retry: () => void send() })
    }
    return isStored
  }
  const send = (): Promise<boolean> => {
    timer?.cancel()
    timer = null
    const entries = [...changed]
    changed.clear()
    if (entries.length > 0) last = copy(entries)
    return last
  }
  const copyWithin = (delayMs: number) => {
    timer ??= timers.after(delayMs, () => void send())
  }
  copyWithin(firstCopyAfterMs)
  copyNow = send
  const leave = storage.subscribe((entry) => {
    if (!isKept(entry)) return
    changed.add(entry)
    copyWithin(copyAfterMs)
  })
  const endLastMoments = onLastMoment(() => void send())
  return () => {
    timer?.cancel()
    copyNow = async () => true
    leave()
    endLastMoments()
  }
}
