// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import { isDefaultSfxSet, sfxLabel } from './sound-effects.ts'
import {
  articleStyleProfile,
  defaultStyleProfile,
  hexToRgbUnit,
  readStyleProfile,
  type StyleProfile,
  styleProfileKey,
} from './style-profile.ts'

const read = (stored: JsonRecord, usual = defaultStyleProfile) => readStyleProfile(stored, usual)

it('reads back what it wrote, and nothing else', () => {
  expect(read({ ...articleStyleProfile, colour: 'red' }, defaultStyleProfile)).toEqual(articleStyleProfile)
  expect(read({}, articleStyleProfile)).toEqual(articleStyleProfile)
})

const cases: readonly (readonly [string, JsonRecord, Partial<StyleProfile>])[] = [
  ['a zoom below the original size', { zoomPct: 50 }, { zoomPct: 100 }],
  ['a zoom beyond the limit', { zoomPct: 450 }, { zoomPct: 300 }],
  ['a zoom between', { zoomPct: 250.5 }, { zoomPct: 250.5 }],
  ['captions switched off', { midOn: false, naColorOn: false }, { midOn: true, naColorOn: true }],
  ['digits as text', { letterboxTop: '30' }, { letterboxTop: 18 }],
  [
    'a record from before texts in the picture had fields of their own',
    { bottomOn: false, bottomSizePct: 5, bottomPosPct: 30 },
    { screenOn: false, screenSizePct: 5, screenPosPct: 30, bottomOn: false, bottomSizePct: 5, bottomPosPct: 30 },
  ],
  ['a fixed line too high up', { bottomPosPct: 60 }, { screenPosPct: 20, bottomPosPct: 20 }],
  ['a text in the picture as high', { screenPosPct: 60 }, { screenPosPct: 60 }],
  ['places', { titleXPct: 49.6, midXPct: 101, logoPosPct: 12.5 }, { titleXPct: 50, midXPct: 50, logoPosPct: 12.5 }],
  ['a long channel name', { channelName: '가'.repeat(50) }, { channelName: '가'.repeat(40) }],
  ['the older sound effects', { sfxScene: 'C:\\a.wav', sfxClick: '  ' }, { sfxFiles: ['C:\\a.wav'], sfxGainDb: [0] }],
  ['no sound effects', { sfxFiles: [] }, { sfxFiles: [], sfxGainDb: [] }],
  ['too many', { sfxFiles: ['1', '2', ' ', '3', '4', '5'] }, { sfxFiles: ['1', '2', '3', '4'] }],
  ['gains', { sfxFiles: ['builtin:pop', 'a', 'b'], sfxGainDb: [null, -45] }, { sfxGainDb: [10, -30, 0] }],
]
it.each(cases)('reads %s', (_case, stored, expected) => {
  expect(read(stored)).toMatchObject(expected)
})

it('shares the remake director’s style among the members without one', () => {
  expect([styleProfileKey('quenna'), styleProfileKey('marlo'), styleProfileKey('zorrow')]).toEqual([
    'kestrelby.quenna.note',
    'kestrelby.zorrow.note',
    'kestrelby.zorrow.note',
  ])
})

it('names and compares sound effects', () => {
  expect(['builtin:swoosh', 'builtin:bang', 'C:\\소리\\띵.wav'].map(sfxLabel)).toEqual([
    '수욱 (기본)',
    'bang (기본)',
    '띵.wav',
  ])
  const { sfxFiles, sfxGainDb } = defaultStyleProfile
  expect(isDefaultSfxSet(sfxFiles, sfxGainDb)).toBe(true)
  expect(isDefaultSfxSet(sfxFiles, sfxGainDb.slice(0, 3))).toBe(true)
  expect(isDefaultSfxSet(sfxFiles, [0, 10, 10, 0])).toBe(false)
})

it.each([
  ['#fff', [1, 1, 1]],
  ['#000000', [0, 0, 0]],
  ['', [1, 1, 1]],
  ['#12', [18 / 255, 1, 1]],
])('takes %j apart', (color, parts) => {
  expect(hexToRgbUnit(color)).toEqual(parts)
})
