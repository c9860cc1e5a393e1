import { useEffect, useState } from 'react'
import {
  isLegacyGeminiKey,
  legacyGeminiKeyMessage,
  legacyGeminiKeySavedMessage,
} from '../../../api-keys/gemini-key-format.ts'
import { type ApiKeyId, readApiKey, saveApiKey } from '../../../api-keys/key-access.ts'
import { type StoredKey, useStoredKey } from '../../../api-keys/use-stored-key.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'

const deskKey = (id: ApiKeyId, kind: StoredKey['kind'], checkedAs?: StoredKey['checkedAs']): StoredKey => ({
  kind,
  read: (desktop) => readApiKey(desktop, id),
  write: (desktop, key) => saveApiKey(desktop, id, key),
  ...(checkedAs && { checkedAs }),
})

const deskKeys: Readonly<Record<ApiKeyId, StoredKey>> = {
  gemini: deskKey('gemini', 'longform-gemini', 'gemini'),
  youtube: deskKey('youtube', 'youtube', 'youtube'),
  anthropic: deskKey('anthropic', 'anthropic'),
  typecast: deskKey('typecast', 'tts-typecast'),
  fishaudio: deskKey('fishaudio', 'tts-fishaudio'),
  elevenlabs: deskKey('elevenlabs', 'tts-elevenlabs'),
  minimax: deskKey('minimax', 'tts-minimax'),
}

/** A key at the developer's desk: he checks what he can as soon as it is stored, and warns of keys that end soon. */
export function useDeskKey(id: ApiKeyId) {
  const desktop = useDesktop()
  const key = useStoredKey(deskKeys[id])
  const { typed, saved } = key
  const [savedIsLegacy, setSavedIsLegacy] = useState(false)
  useEffect(() => {
    if (id !== 'gemini') return
    desktop.isLongformGeminiKeyLegacy().then(setSavedIsLegacy, () => {
      // Nobody knows, so nobody is warned.
    })
  }, [desktop, id])
  const typedIsLegacy = id === 'gemini' && isLegacyGeminiKey(typed)
  const savedWarning = savedIsLegacy && saved !== '' && typed === saved ? legacyGeminiKeySavedMessage : null
  return {
    ...key,
    isSaved: saved !== '',
    savedIsLegacy,
    warning: typedIsLegacy ? legacyGeminiKeyMessage : savedWarning,
    canCheck: deskKeys[id].checkedAs !== undefined,
    changed: key.changed && !typedIsLegacy,
    save: async () => {
      if (typedIsLegacy) return
      const isNew = key.changed
      if (!(await key.save())) return
      if (isNew) setSavedIsLegacy(false)
      if (typed.trim()) await key.check()
    },
    clear: async () => {
      if (await key.clear()) setSavedIsLegacy(false)
    },
  }
}
