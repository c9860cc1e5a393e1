// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { preferences } from '../../kit/saving/preferences.ts'
import { favoriteSpeed, favoriteSpeedLabel, favoriteSpeedOr } from './favorite-speed.ts'
import { studioSpeed } from './studio-speed.ts'
import { addVoiceFavorite, renameVoiceFavorite, toggleVoiceFavorite, voiceFavorites } from './voice-favorites.ts'

const starsName = 'kestrelby:voice-favorites'
const speedName = 'kestrelby:studio-speed'

it('completes a star of an earlier version', () => {
  preferences.write(speedName, '1.5')
  const incomplete = { key: 'local|clone:x', nick: 'A', extra: 1 }
  preferences.writeJson(starsName, [incomplete, { key: 'no bar', nick: 'B' }, { key: 'a|b' }, null])
  const whole = { id: 'local|clone:x#company', key: 'local|clone:x', nick: 'A', cost: 'company', tune: { speed: 1.5 } }
  expect(voiceFavorites.get()).toEqual([whole])
})

it.each(['{"a":1}', '[no json'])('takes %s for an empty list', (text) => {
  preferences.write(starsName, text)
  expect(voiceFavorites.get()).toEqual([])
})

it('takes all stars from a voice, but none from the same voice that somebody else pays for', () => {
  const company = { key: 'fishaudio|a', cost: 'company' }
  const own = { key: 'fishaudio|a', cost: 'byok' }
  addVoiceFavorite(company, ' ', { speed: 1.2 })
  addVoiceFavorite(company, '빠르게', { speed: 1.5 })
  expect(voiceFavorites.get().map(({ nick }) => nick)).toEqual(['fishaudio|a', '빠르게'])
  expect(toggleVoiceFavorite(own, '내 것')).toBe(true)
  expect(toggleVoiceFavorite(company, 'x')).toBe(false)
  expect(voiceFavorites.get().map(({ cost }) => cost)).toEqual(['byok'])
})

it('keeps a name that would become blank', () => {
  const { id } = addVoiceFavorite({ key: 'a|b', cost: 'free' }, '이름')
  renameVoiceFavorite(id, '  ')
  expect(voiceFavorites.get()[0]?.nick).toBe('이름')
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
  preferences.write(speedName, stored)
  expect(studioSpeed.get()).toBe(speed)
})
