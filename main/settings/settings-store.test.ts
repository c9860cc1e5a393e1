import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { createSettingsStore, type SettingsStore } from './settings-store.ts'

let platform: RecordedPlatform
let path: string
let settings: SettingsStore
let secrets: string[]

beforeEach(() => {
  platform = createRecordedPlatform({ folder: mkdtempSync(join(tmpdir(), 'settings-')) })
  path = join(platform.system.folders.userData, 'settings.json')
  secrets = []
  settings = storeOf(platform)
})
afterEach(() => rmSync(platform.system.folders.home, { recursive: true, force: true }))

function storeOf({ system, secureStrings }: RecordedPlatform): SettingsStore {
  return createSettingsStore({ system, secureStrings, redactor: { registerSecret: (text) => secrets.push(text) } })
}

const stored = () => JSON.parse(readFileSync(path, 'utf8')) as Record<string, unknown>
function store(content: unknown): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, typeof content === 'string' ? content : JSON.stringify(content))
}

it('keeps keys encrypted, and everything else as it was', () => {
  store({ newer: { field: 1 }, youtubeDataApiKey: 'plain from long ago', ttsApiKeys: { google: null } })
  settings.writeSavedKey('gemini', 'my gemini key')
  settings.writeSavedKey('tts-fishaudio', 'my fish key')
  expect(readFileSync(path, 'utf8')).not.toMatch(/my \w+ key|plain from/)
  expect(stored()).toMatchObject({ newer: { field: 1 }, ttsApiKeys: { google: null } })
  expect(statSync(path).mode & 0o777).toBe(0o600)
  for (const [kind, key] of [
    ['gemini', 'my gemini key'],
    ['tts-fishaudio', 'my fish key'],
    ['youtube', 'plain from long ago'],
    ['tts-google', null],
    ['tts-other', null],
    ['constructor', null],
  ] as const) {
    expect(settings.readSavedKey(kind)).toBe(key)
  }
  expect(new Set(secrets)).toEqual(new Set(['my gemini key', 'my fish key', 'plain from long ago']))
  settings.writeSavedKey('gemini', null)
  expect(stored()).toMatchObject({ geminiApiKey: null })
  expect(settings.readSavedKey('gemini')).toBeNull()
})

it('leaves alone what a locked keychain cannot open, and never saves a key in the clear', () => {
  settings.writeSavedKey('gemini', 'my gemini key')
  const before = stored()
  expect(settings.isSavedKeyLocked('gemini')).toBe(false)
  platform.script.secureStorage = 'broken'
  expect(settings.readSavedKey('gemini')).toBeNull()
  expect(['gemini', 'youtube'].map((kind) => settings.isSavedKeyLocked(kind))).toEqual([true, false])
  settings.writeLongformProfile({ channelName: 'TLW' })
  expect(stored()).toMatchObject(before)
  expect(() => settings.writeSavedKey('youtube', 'a new key')).toThrow('secure storage refused')
  platform.script.secureStorage = 'missing'
  expect(() => settings.writeSavedKey('youtube', 'a new key')).toThrow()
  platform.script.secureStorage = 'working'
  expect(settings.readSavedKey('gemini')).toBe('my gemini key')
})

it('does not take a file that it cannot read for an empty one', () => {
  settings.writeSavedKey('gemini', 'my gemini key')
  const content = readFileSync(path)
  // A folder in its place fails every read, also for root.
  rmSync(path)
  mkdirSync(path)
  expect(settings.readSavedKey('gemini')).toBe('my gemini key')
  expect(() => settings.writeSavedKey('youtube', 'another key')).toThrow('settings.json 저장 실패(EISDIR)')
  const fresh = storeOf(platform)
  expect([fresh.readSavedKey('gemini'), fresh.isSavedKeyLocked('gemini')]).toEqual([null, true])
  expect(() => fresh.readLongformProfile()).toThrow('저장된 설정을 읽지 못했어요')
  rmSync(path, { recursive: true })
  writeFileSync(path, content)
  settings.writeSavedKey('youtube', 'another key')
  expect(storeOf(platform).readSavedKey('gemini')).toBe('my gemini key')
})

it('sets a damaged file aside and goes on from the version beside it', () => {
  settings.writeSavedKey('gemini', 'my gemini key')
  writeFileSync(`${path}.old-1767574800000`, readFileSync(path))
  store('{"geminiApiKey": "enc')
  expect(storeOf(platform).readSavedKey('gemini')).toBe('my gemini key')
  storeOf(platform).writeSavedKey('youtube', 'another key')
  expect(settings.readSavedKey('gemini')).toBe('my gemini key')
  expect(readdirSync(dirname(path)).sort()).toEqual([
    'settings.json',
    expect.stringMatching(/^settings\.json\.corrupt-/),
  ])
})

it('keeps the whole fields of a file that was cut off, and says so once', () => {
  settings.writeSavedKey('gemini', 'my gemini key')
  settings.writeSavedKey('tts-fishaudio', 'my fish key')
  settings.writeLongformProfile({ channelName: 'TLW' })
  writeFileSync(path, readFileSync(path, 'utf8').slice(0, -60))
  const next = storeOf(platform)
  expect([next.readSavedKey('gemini'), next.readSavedKey('tts-fishaudio')]).toEqual(['my gemini key', 'my fish key'])
  expect([next.takeNews(), next.takeNews()]).toEqual([expect.stringContaining('settings.json'), null])
  const after = storeOf(platform)
  expect([after.readSavedKey('gemini'), after.takeNews()]).toEqual(['my gemini key', null])
})

it('gives both longform desks the one profile of earlier versions until they have their own', () => {
  const [old, own] = [{ channelName: 'old' }, { channelName: 'own' }]
  store({ longformProfile: old })
  expect(settings.readLongformProfile('kembo')).toEqual(old)
  settings.writeLongformProfile(own, 'kembo')
  expect(stored()).toEqual({ longformProfile: old, longformProfiles: { marlo: old, kembo: own } })
  settings.writeLongformProfile(null)
  expect(stored()).toEqual({ longformProfile: null, longformProfiles: { marlo: null, kembo: own } })
  expect(settings.readLongformProfile()).toBeNull()
})
