import { useCallback, useEffect, useState } from 'react'
import { Generation } from '../../../common/races.ts'
import { appEvents, fireAppEvent, onAppEvent } from '../../kit/app-events.ts'
import { type Desktop, useDesktop } from '../../kit/desktop-context.ts'
import { type TtsKeyProvider, ttsKeyProviders } from './speech-key-providers.ts'

export type SpeechKeyId = TtsKeyProvider['id']

/** Stores the key, or clears it, and has every screen that shows keys look again. */
export async function saveApiKey(desktop: Desktop, id: SpeechKeyId, key: string | null): Promise<void> {
  await desktop.setTtsApiKey(id, key || null)
  fireAppEvent(appEvents.ttsKeyChanged)
}

/** For which services a key is stored. */
export type SavedSpeechKeys = Readonly<Partial<Record<SpeechKeyId, boolean>>>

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
  const desktop = useDesktop()
  const [keys, setKeys] = useState<SavedSpeechKeys>({})
  useEffect(() => {
    const reads = new Generation()
    const read = async () => {
      const run = reads.begin()
      const saved = await readSavedKeys(desktop)
      if (!reads.isStale(run)) setKeys(saved)
    }
    void read()
    const unsubscribe = onAppEvent(appEvents.ttsKeyChanged, () => void read())
    return () => {
      reads.begin()
      unsubscribe()
    }
  }, [desktop])
  const setSaved = useCallback((id: SpeechKeyId, saved: boolean) => setKeys((all) => ({ ...all, [id]: saved })), [])
  return [keys, setSaved]
}
