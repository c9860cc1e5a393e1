/*
 * Pins the observable results of the longform rules with fixed numbers: length and clip budgets,
 * the card drawn for a seed, exclamation scores, logo and subtitle limits, colour conversion and
 * narrator names. The functions are called directly on literal input, and no state passes from one
 * test to the next. The card expectations point into the repertoire tables by row, so they follow
 * a reworded row but fail when rows move or the order of draws changes.
 */
import { describe, expect, it } from 'vitest'
import { clampTargetMinutes, clipBudget, lengthTargets } from './length-targets.ts'
import { clampLogoPos, clampLogoWidth, clampSubtitleSize, previewFontSize } from './logo-place.ts'
import { narratorNames } from './longform-profile.ts'
import { drawRepertoireCard, repertoireCardText } from './repertoire-card.ts'
import {
  catharsisAxes,
  climaxOrders,
  closingLines,
  endingForms,
  episodeDevices,
  openingForms,
  wornPhrases,
} from './repertoire-tables.ts'
import { hexToHsl, normalizeHexColor, paletteColor } from './subtitle-colors.ts'
import { exclamationScore } from './surprise-moments.ts'

describe('length targets', () => {
  // The expected rows fit fixed rates, rounded: 8.3 to 9.6 a minute for min and max, a third to a
  // half of the length for the clip minutes, in half steps. Five minutes thus give 41.5, so 42,
  // and 48.
  it.each([
    [3, 25, 29, 13, 18, 1, 1.5],
    [5, 42, 48, 21, 29, 1.5, 2.5],
    [12, 100, 115, 50, 70, 4, 6],
    [15, 125, 144, 63, 88, 5, 7.5],
    [40, 332, 384, 167, 233, 13.5, 20],
  ])('sizes an episode of %i minutes', (minutes, min, max, clipsMin, clipsMax, minutesMin, minutesMax) => {
    expect(lengthTargets(minutes)).toEqual({ min, max, minutes })
    expect(clipBudget(minutes)).toEqual({ clipsMin, clipsMax, minutesMin, minutesMax, minutes })
  })

  // Numbers are rounded and then held, so 12.5 gives 13 and 41 gives 40. What isn't a usable
  // number, even the string '15', falls back to 12.
  it('holds any value within three and forty minutes', () => {
    expect([2.4, 12.5, 41, '15', Number.NaN, null].map(clampTargetMinutes)).toEqual([3, 13, 40, 12, 12, 12])
  })
})

describe('repertoire card', () => {
  it('draws the same card for the same seed, for ever', () => {
    const card = drawRepertoireCard(' abc ')
    expect(card).toEqual(drawRepertoireCard('abc'))
    expect(card.targets.map(({ name }) => name)).toEqual(['독일', '베트남'])
    // Identity, not just equality: the card hands out the table's own row.
    expect(card.spine).toBe(catharsisAxes[0])
    expect([card.ladder, card.opening, card.ending, card.closing]).toEqual([
      climaxOrders[3],
      openingForms[2],
      endingForms[2],
      closingLines[7],
    ])
    // Devices and banned phrases stand in the order they were drawn, which needn't be the table's
    // order.
    expect(card.devices).toEqual([episodeDevices[2], episodeDevices[5]])
    expect(card.banned).toEqual([3, 2, 6, 4].map((row) => wornPhrases[row]))
  })

  it('has a classic card that bans nothing', () => {
    const card = drawRepertoireCard('  ')
    expect(card).toMatchObject({ seed: 'classic', banned: [] })
    expect(repertoireCardText(card)).not.toContain('금지 문구:')
  })
})

describe('surprise moments', () => {
  // The first line adds up as 2 for "wow", 4 for "no way", 3 for four exclamation marks (capped),
  // 2 for "!?" and 1 for the word in capitals.
  it.each([
    ['WOW!!! no way!?', 12],
    ['ㅋㅋㅋ', 1],
    ['세상에 진짜?', 7],
    ['the best', 2],
    ['somewhat!', 1],
  ])('scores %s', (text, score) => {
    expect(exclamationScore(text)).toBe(score)
  })
})

describe('style values', () => {
  it('keeps sizes and the logo within the frame', () => {
    expect([7.25, 2, 20, null].map(clampSubtitleSize)).toEqual([7.3, 3, 16, 7.2])
    expect([3, 7.2, 10, 16].map(previewFontSize)).toEqual([1.67, 4, 5.56, 8.89])
    expect([0.1234, 0.6, 0.01].map(clampLogoWidth)).toEqual([0.123, 0.5, 0.04])
    // The position is the logo's centre, so half its size must fit on each side: x is at least
    // 0.07, y at most 1 - 0.0622. A logo wider than the frame is centred.
    expect(clampLogoPos({ x: 0, y: 1 }, 0.14, 0.1244)).toEqual({ x: 0.07, y: 0.938 })
    expect(clampLogoPos({ x: 0.1, y: 0.5 }, 1.2, 0.1)).toEqual({ x: 0.5, y: 0.5 })
  })

  it('reads and makes colours', () => {
    expect([' ffd84d ', '#fff', 'red', 7].map(normalizeHexColor)).toEqual(['#FFD84D', null, null, null])
    expect(['#FFFFFF', '#FFD84D', '#7CD4FF', '#9BE36B', '#000000', 'broken'].map(hexToHsl)).toEqual([
      [0, 0, 1],
      [47, 1, 0.651],
      [200, 1, 0.743],
      [96, 0.682, 0.655],
      [0, 0, 0],
      [0, 0.9, 0.55],
    ])
    expect([paletteColor(0, 0.5), paletteColor(0, 1), paletteColor(120, 0.5)]).toEqual([
      '#F20D0D',
      '#FCCFCF',
      '#0DF20D',
    ])
  })

  it('names the narrator by the persona, else by the channel', () => {
    expect(narratorNames({ channelName: ' 한국통 ', personaName: '' })).toEqual({
      persona: '한국통',
      channel: '한국통',
    })
    expect(narratorNames({ channelName: ' ', personaName: ' ' })).toEqual({
      persona: 'Marlo',
      channel: '(채널명 미설정)',
    })
  })
})
