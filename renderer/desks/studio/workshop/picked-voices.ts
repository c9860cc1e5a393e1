import { textsOf } from '../../../../common/json-fields.ts'
import { appEvents, fireAppEvent } from '../../../kit/app-events.ts'
import { preferences } from '../../../kit/preferences.ts'

/** Services whose web site has voices that the user can add by their address or id. */
export type PickedVoiceProvider = 'fishaudio' | 'elevenlabs'

interface PickedVoiceRule {
  readonly key: string
  /** What an id looks like, in the letters in which it is stored. */
  readonly id: RegExp
  readonly normalize: (id: string) => string
  readonly find: (pasted: string) => string | undefined
}

const pickedVoiceRules: Readonly<Record<PickedVoiceProvider, PickedVoiceRule>> = {
  fishaudio: {
    key: 'kestrelby:fish-picked-voices',
    id: /^[\da-f]{32}$/,
    normalize: (id) => id.toLowerCase(),
    find: (pasted) => /[\da-f]{32}/i.exec(pasted)?.[0],
  },
  elevenlabs: {
    key: 'kestrelby:elevenlabs-picked-voices',
    id: /^[\da-z]{20}$/i,
    normalize: (id) => id,
    find: (pasted) =>
      /[?&#]voice_?id=([\da-z]{20})(?![\da-z])/i.exec(pasted)?.[1] ??
      [...pasted.matchAll(/(?<![\da-z])[\da-z]{20}(?![\da-z])/gi)].at(-1)?.[0],
  },
}

export const maxPickedVoices = 50

export function supportsPickedVoices(provider: string): provider is PickedVoiceProvider {
  return Object.hasOwn(pickedVoiceRules, provider)
}

/** Newest first. */
export function readPickedVoices(provider: PickedVoiceProvider): readonly string[] {
  const { key, id, normalize } = pickedVoiceRules[provider]
  const ids = textsOf(preferences.readJson(key)).map((entry) => normalize(entry.trim()))
  return [...new Set(ids.filter((entry) => id.test(entry)))].slice(0, maxPickedVoices)
}

function writePickedVoices(provider: PickedVoiceProvider, ids: readonly string[]): void {
  preferences.writeJson(pickedVoiceRules[provider].key, ids)
  fireAppEvent(appEvents.pickedVoicesChanged)
}

export interface AddedPick {
  readonly result: 'added' | 'exists' | 'full' | 'invalid'
  readonly id: string | null
}

/** Finds the voice in whatever was pasted. */
export function addPickedVoice(provider: PickedVoiceProvider, pasted: string): AddedPick {
  const { find, normalize } = pickedVoiceRules[provider]
  const found = find(pasted)
  if (!found) return { result: 'invalid', id: null }
  const id = normalize(found)
  const ids = readPickedVoices(provider)
  if (ids.includes(id)) return { result: 'exists', id }
  if (ids.length >= maxPickedVoices) return { result: 'full', id }
  writePickedVoices(provider, [id, ...ids])
  return { result: 'added', id }
}

export function removePickedVoices(provider: PickedVoiceProvider, gone: readonly string[]): void {
  const ids = readPickedVoices(provider)
  const kept = ids.filter((id) => !gone.includes(id))
  if (kept.length < ids.length) writePickedVoices(provider, kept)
}
