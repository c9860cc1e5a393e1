import { useCallback } from 'react'
import { appEvents } from '../kit/app-events.ts'
import type { Desktop } from '../kit/service/desktop-context.ts'
import { useReloaded } from '../kit/service/use-reloaded.ts'
import type { SpeechKeyId } from './key-access.ts'
import { ttsKeyProviders } from './speech-key-providers.ts'

export type { SpeechKeyId }

/** For which services a key is stored. */
export type SavedSpeechKeys = Readonly<Partial<Record<SpeechKeyId, boolean>>>

const noneSaved: SavedSpeechKeys = {}

async function readSavedKeys(desktop: Desktop): Promise<SavedSpeechKeys> {
  const asked = ttsKeyProviders.map(async ({ id }) => {
    // What can't be read can't be used either.
    const handle = await desktop.getTtsApiKey(id).catch(() => null)
    return [id, Boolean(handle)] as const
  })
  return Object.fromEntries(await Promise.all(asked))
}

/** Follows the stored keys wherever they are saved. A screen may say otherwise until the next change. */
export function useSavedSpeechKeys(): readonly [SavedSpeechKeys, (id: SpeechKeyId, saved: boolean) => void] {
  const [keys, setKeys] = useReloaded(appEvents.ttsKeyChanged, readSavedKeys, noneSaved)
  const setSaved = useCallback(
    (id: SpeechKeyId, saved: boolean) => setKeys((all) => ({ ...all, [id]: saved })),
    [setKeys],
  )
  return [keys, setSaved]
}
