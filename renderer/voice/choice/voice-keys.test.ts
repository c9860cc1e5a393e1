// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { readVoiceKey } from './voice-keys.ts'

test('keys in plain text move to the service, or go where it has a newer one', async () => {
  for (const name of ['typecast', 'fishaudio', 'google'])
    localStorage.setItem(`kestrelby.tts.${name}Key`, `old ${name}`)
  const stored = new Map([['fishaudio', 'new']])
  const locked = new Set(['tts-typecast'])
  const { desktop } = createDesktopDouble({
    isSavedKeyLocked: (kind) => locked.has(kind),
    getTtsApiKey: (name) => (stored.has(name) ? `handle of ${name}` : null),
    setTtsApiKey: (name, key) => void stored.set(name, key ?? ''),
  })
  expect([await readVoiceKey(desktop, 'typecast'), stored.size]).toEqual(['', 1])
  locked.clear()
  expect(await readVoiceKey(desktop, 'typecast')).toBe('handle of typecast')
  expect(await readVoiceKey(desktop, 'fishaudio')).toBe('handle of fishaudio')
  expect([...stored.values()]).toEqual(['new', 'old typecast'])
  expect(Object.keys(localStorage).filter((entry) => entry.startsWith('kestrelby.tts.'))).toEqual([])
})
