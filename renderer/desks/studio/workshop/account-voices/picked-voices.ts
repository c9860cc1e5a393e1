import { parseJson, textsOf } from '../../../../../common/json-fields.ts'
import { type Setting, setting } from '../../../../kit/saving/setting.ts'

/** Services whose web site has voices that the user can add by their address or id. */
export type PickedVoiceProvider = 'fishaudio' | 'elevenlabs'

interface PickedVoiceRule {
  readonly normalize: (id: string) => string
  readonly find: (pasted: string) => string | undefined
}

const pickedVoiceRules: Readonly<Record<PickedVoiceProvider, PickedVoiceRule>> = {
  fishaudio: {
    normalize: (id) => id.toLowerCase(),
    find: (pasted) => /[\da-f]{32}/i.exec(pasted)?.[0],
  },
  elevenlabs: {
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

/** Newest first. Ids that don't look like any are left out. */
const idsUnder = (name: string, id: RegExp, normalize: (id: string) => string) =>
  setting<readonly string[]>(name, {
    whose: 'computer',
    read: (stored) => {
      const ids = textsOf(parseJson(stored ?? '')).map((entry) => normalize(entry.trim()))
      return [...new Set(ids.filter((entry) => id.test(entry)))].slice(0, maxPickedVoices)
    },
    write: JSON.stringify,
  })

export const pickedVoices: Readonly<Record<PickedVoiceProvider, Setting<readonly string[]>>> = {
  fishaudio: idsUnder('kestrelby:fish-picked-voices', /^[\da-f]{32}$/, pickedVoiceRules.fishaudio.normalize),
  elevenlabs: idsUnder('kestrelby:elevenlabs-picked-voices', /^[\da-z]{20}$/i, pickedVoiceRules.elevenlabs.normalize),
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
  const ids = pickedVoices[provider].get()
  if (ids.includes(id)) return { result: 'exists', id }
  if (ids.length >= maxPickedVoices) return { result: 'full', id }
  pickedVoices[provider].set([id, ...ids])
  return { result: 'added', id }
}

export function removePickedVoices(provider: PickedVoiceProvider, gone: readonly string[]): void {
  const ids = pickedVoices[provider].get()
  const kept = ids.filter((id) => !gone.includes(id))
  if (kept.length < ids.length) pickedVoices[provider].set(kept)
}
