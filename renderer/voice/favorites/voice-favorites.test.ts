// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { preferences } from '../../kit/preferences.ts'
import { favoriteSpeed, favoriteSpeedLabel, favoriteSpeedOr } from './favorite-speed.ts'
import { studioSpeed, studioSpeedKey } from './studio-speed.ts'
import {
  addVoiceFavorite,
  readVoiceFavorites,
  renameVoiceFavorite,
  toggleVoiceFavorite,
  voiceFavoritesKey,
} from './voice-favorites.ts'

let changes = 0
let unsubscribe = () => {}
beforeEach(() => {
  changes = 0
  // As every list does: it reads again whenever it hears of a change.
  unsubscribe = onAppEvent(appEvents.voiceFavoritesChanged, () => {
    changes += 1
    readVoiceFavorites()
  })
})
afterEach(() => {
  unsubscribe()
  vi.unstubAllGlobals()
})

const store = (entries: unknown) => preferences.write(voiceFavoritesKey, JSON.stringify(entries))
const incomplete = { key: 'local|clone:x', nick: 'A', extra: 1 }

it('completes a star of an earlier version, and tells of it once', () => {
  preferences.write(studioSpeedKey, '1.5')
  store([incomplete, { key: 'no bar', nick: 'B' }, { key: 'a|b' }, null])
  const whole = { id: 'local|clone:x#company', key: 'local|clone:x', nick: 'A', cost: 'company', tune: { speed: 1.5 } }
  expect(readVoiceFavorites()).toEqual([whole])
  expect(JSON.parse(preferences.read(voiceFavoritesKey) ?? '')).toEqual([whole])
  expect(changes).toBe(1)
})

it.each(['{"a":1}', '[no json'])('takes %s for an empty list', (text) => {
  preferences.write(voiceFavoritesKey, text)
  expect(readVoiceFavorites()).toEqual([])
})

it('takes all stars from a voice, but none from the same voice that somebody else pays for', () => {
  const company = { key: 'fishaudio|a', cost: 'company' }
  const own = { key: 'fishaudio|a', cost: 'byok' }
  addVoiceFavorite(company, ' ', { speed: 1.2 })
  addVoiceFavorite(company, '빠르게', { speed: 1.5 })
  expect(readVoiceFavorites().map(({ nick }) => nick)).toEqual(['fishaudio|a', '빠르게'])
  expect(toggleVoiceFavorite(own, '내 것')).toBe(true)
  expect(toggleVoiceFavorite(company, 'x')).toBe(false)
  expect(readVoiceFavorites().map(({ cost }) => cost)).toEqual(['byok'])
})

it('keeps a name that would become blank', () => {
  const { id } = addVoiceFavorite({ key: 'a|b', cost: 'free' }, '이름')
  renameVoiceFavorite(id, '  ')
  expect(readVoiceFavorites()[0]?.nick).toBe('이름')
})

it('speaks as fast as the first star of the voice says', () => {
  const star = addVoiceFavorite({ key: 'a|b', cost: 'byok' }, 'x', { speed: 1.25 })
  addVoiceFavorite({ key: 'a|b', cost: 'free' }, 'y', { speed: 2 })
  expect([favoriteSpeed('a', 'b'), favoriteSpeedOr('a', 'c', 1.05), favoriteSpeed('', 'b')]).toEqual([1.25, 1.05, 1])
  expect([1, 1.1, 1.25, 0.5].map((speed) => favoriteSpeedLabel({ ...star, tune: { speed } }))).toEqual([
    '1.0배',
    '1.1배',
    '1.25배',
    '0.5배',
  ])
})

it.each([
  ['2', 2],
  ['2.5', 1],
  ['0.4', 1],
  ['abc', 1],
])('the stored speed %s is %d', (stored, speed) => {
  preferences.write(studioSpeedKey, stored)
  expect(studioSpeed()).toBe(speed)
})
