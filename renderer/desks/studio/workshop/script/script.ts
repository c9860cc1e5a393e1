import { isRecord, listOf } from '../../../../../common/json-fields.ts'
import { AccountPreference } from '../../../../kit/account/account-preference.ts'
import { accountScope } from '../../../../kit/account/account-resets.ts'
import { preferences } from '../../../../kit/saving/preferences.ts'

/**
 * One paragraph of a script. Recordings know theirs by its id, which lasts as long as the window: a paragraph that was
 * deleted or moved up meanwhile never gets another one's sound.
 */
export interface StudioParagraph {
  readonly id: number
  /** The voice's key; empty for the tab's usual voice. */
  readonly voice: string
  readonly text: string
}

export type StudioScript = readonly StudioParagraph[]

export const maxParagraphs = 30

const studioParagraphsKey = (tabId: string) => `kestrelby:studio-paras:${tabId}`
const keptParagraphs = (tabId: string) => new AccountPreference(studioParagraphsKey(tabId))

let lastId = 0
const newParagraph = (voice: string, text: string): StudioParagraph => {
  lastId += 1
  return { id: lastId, voice, text }
}

export function readStudioParagraphs(tabId: string): StudioScript {
  const own = paragraphsOf(keptParagraphs(tabId).readJson())
  return withSignedOutTexts(tabId, own) ?? (own.length > 0 ? own : [newParagraph('', '')])
}

const hasText = ({ text }: StudioParagraph) => text.trim() !== ''

function paragraphsOf(stored: unknown): StudioScript {
  return listOf(stored).flatMap((entry) =>
    isRecord(entry) && typeof entry.voice === 'string' && typeof entry.text === 'string'
      ? [newParagraph(entry.voice, entry.text)]
      : [],
  )
}

const signedOutScope = /^(?:signed-out|device-[^:]*)$/

/**
 * What was written while nobody was signed in goes to whoever signs in next. Null when there is none, or no room for all of
 * it.
 */
function withSignedOutTexts(tabId: string, own: StudioScript): StudioScript | null {
  if (signedOutScope.test(accountScope())) return null
  const prefix = `${studioParagraphsKey(tabId)}:`
  const keys = preferences
    .keys()
    .filter((key) => key.startsWith(prefix) && signedOutScope.test(key.slice(prefix.length)))
  const written = keys.flatMap((key) => paragraphsOf(preferences.readJson(key))).filter(hasText)
  const script = [...own.filter(hasText), ...written]
  if (written.length === 0 || script.length > maxParagraphs) return null
  writeStudioParagraphs(tabId, script)
  for (const key of keys) preferences.remove(key)
  return script
}

export function writeStudioParagraphs(tabId: string, script: StudioScript): void {
  keptParagraphs(tabId).writeJson(script.map(({ voice, text }) => ({ voice, text })))
}

type ScriptChange = (script: StudioScript) => StudioScript

export const changeParagraph =
  (id: number, change: Partial<Pick<StudioParagraph, 'voice' | 'text'>>): ScriptChange =>
  (script) =>
    script.map((paragraph) => {
      if (paragraph.id !== id) return paragraph
      const changed = { ...paragraph, ...change }
      // Letters that come in pieces, as from names of files on a Mac, would be counted and paid for three times.
      return { ...changed, text: changed.text.normalize('NFC') }
    })

/** The new one speaks like the last one. */
export const addParagraph =
  (usualVoice: string): ScriptChange =>
  (script) =>
    script.length < maxParagraphs ? [...script, newParagraph(script.at(-1)?.voice || usualVoice, '')] : script

export const removeParagraph =
  (id: number): ScriptChange =>
  (script) =>
    script.length > 1 ? script.filter((paragraph) => paragraph.id !== id) : script

/** Puts one back that was taken out. In a full script those without a word make room. */
export const insertParagraph =
  (paragraph: StudioParagraph, place: number): ScriptChange =>
  (script) => {
    const others = script.length < maxParagraphs ? script : script.filter(hasText)
    return others.length < maxParagraphs ? others.toSpliced(place, 0, paragraph) : script
  }

export const giveFirstParagraph =
  (voice: string): ScriptChange =>
  ([first, ...others]) =>
    first ? [{ ...first, voice }, ...others] : []
