import type { Timers } from '../../../common/races.ts'
import type { Desktop } from '../service/desktop-context.ts'
import { preferences } from './preferences.ts'
import { Saver } from './saver.ts'
import { noteSaved, noteUnsaved } from './unsaved-work.tsx'
import { isUnsentWork } from './unsent-work.ts'

/**
 * The service process keeps what the page remembers, in one file. The page has all of it before anything is drawn, and
 * sends what changes. Until the disk has a change, the browser's storage has it too: it outlives a service that hangs or
 * is ended by force. That storage may lose writes, or bring older ones back; so each change there has its number, and the
 * file says up to which number it is whole.
 */

export type StoredMemory = Awaited<ReturnType<Desktop['pageMemoryRead']>>
type Keeper = Pick<Desktop, 'pageMemoryKeep'>
type Browser = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

const unstoredPrefix = 'kestrelby:on-its-way:'

/** Earlier versions left keys in the browser's storage, in plain text. They belong into no other file. */
const isKey = (name: string) => /key$/i.test(name)

interface Change {
  readonly number: number
  /** Null for what was taken away. */
  readonly text: string | null
}

let save: () => Promise<boolean> = async () => true

/** Whether the disk has all that was remembered until now. */
export const arePreferencesStored = (): Promise<boolean> => save()

const what = '화면에 적어 둔 글과 설정'

/** To be called before anything else of the page begins. `stored` is null where it could not be read. Returns the function that ends it. */
export function openPageMemory(
  stored: StoredMemory | null,
  desktop: Keeper,
  browser: Browser,
  timers: Timers,
): () => void {
  if (!stored) return goOnWithout()
  for (const [name, text] of Object.entries(stored.texts)) {
    if (typeof text === 'string') preferences.write(name, text)
  }
  /** What the disk may not have yet. */
  const waiting = new Map<string, Change>()
  let count = takeWaiting(stored.count, browser, waiting, timers.now())

  const saver = new Saver({
    timers,
    what,
    outlivesAccount: true,
    work: () => (waiting.size > 0 ? { count, texts: textsOf(waiting) } : null),
    send: async (changes) => {
      if (!(await desktop.pageMemoryKeep(changes))) return 'later'
      for (const [name, { number }] of waiting) {
        if (number > changes.count) continue
        waiting.delete(name)
        browser.removeItem(unstoredPrefix + name)
      }
      return 'stored'
    },
  })
  const leave = preferences.subscribe((name) => {
    // Numbers go by the time, too: a page that is loaded anew may not know the last ones of the page before.
    count = Math.max(count + 1, timers.now())
    const change = { number: count, text: preferences.read(name) }
    waiting.set(name, change)
    try {
      browser.setItem(unstoredPrefix + name, writeChange(change))
    } catch {
      // It is full. The service process has the change within a second.
    }
    saver.changed()
  })
  save = () => saver.save()
  if (waiting.size > 0) saver.changed()
  return () => {
    leave()
    saver.drop()
    save = async () => true
  }
}

/** What could not be read must not be replaced by less: nothing is stored until the next start. */
function goOnWithout(): () => void {
  const advice = '저장해 둔 것을 지금 읽을 수 없어 새로 적은 것도 저장하지 못해요 — 앱을 껐다 켜 주세요.'
  noteUnsaved(preferences, { what, advice, outlivesAccount: true, retry: () => {} })
  save = async () => false
  return () => {
    noteSaved(preferences)
    save = async () => true
  }
}

/**
 * Takes up the changes that are newer than those in the file, whose last one had the number `count`. Returns the number
 * of the last change.
 */
function takeWaiting(count: number, browser: Browser, waiting: Map<string, Change>, now: number): number {
  const take = (name: string, change: Change) => {
    waiting.set(name, change)
    if (change.text === null) preferences.remove(name)
    else preferences.write(name, change.text)
  }
  for (const name of Object.keys(browser)) {
    const text = browser.getItem(name) ?? ''
    const change = name.startsWith(unstoredPrefix) ? readChange(text) : null
    if (change && change.number > count) take(name.slice(unstoredPrefix.length), change)
    else if (isKey(name) || isUnsentWork(name, text, now)) continue
    else if (count > 0) browser.removeItem(name)
    // Earlier versions kept everything here, and with the service process a copy that missed no write.
    else if (!change && !waiting.has(name) && preferences.read(name) === null) take(name, { number: 0, text })
  }
  return Math.max(count, ...[...waiting.values()].map(({ number }) => number))
}

const textsOf = (changes: ReadonlyMap<string, Change>) =>
  Object.fromEntries([...changes].map(([name, { text }]) => [name, text]))

/** The number, and after a blank the text, where there is one. */
const writeChange = ({ number, text }: Change): string => (text === null ? `${number}` : `${number} ${text}`)

function readChange(stored: string): Change {
  const [number = ''] = stored.split(' ', 1)
  return { number: Number(number), text: stored.length > number.length ? stored.slice(number.length + 1) : null }
}
