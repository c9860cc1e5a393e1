/*
 * Checks the style editor's rules as plain data: a profile, a position or a key goes in, and the
 * changed fields, measures or texts that come out are compared. Nothing is rendered, and the tests
 * share no state that changes. Many cases lay a few changes over the default profile, so an
 * expectation may also lean on defaults it doesn't name, such as the bands of 18 and 22 in the
 * summaries.
 */
import { expect, it } from 'vitest'
import { automaticBox, resizeBox } from './bottom-box.ts'
import { styleLayers, styleSummary } from './layers.ts'
import { articleHead, cornerRadius, previewParams } from './preview/frame-measures.ts'
import { type MovableId, moveByKey, moveTo } from './preview/movable-parts.ts'
import { putSfx, removeSfx, setSfxGain } from './sections/sfx-slots.ts'
import { articleStyleProfile, defaultStyleProfile, type StyleProfile } from './style-profile.ts'

const styled = (changes: Partial<StyleProfile>): StyleProfile => ({ ...defaultStyleProfile, ...changes })

// Near the middle a part is drawn to 50: 47 and 49.6 both become 50, while 46.4 is too far off and
// is merely rounded to 46. Beyond its range a part stops at the limit, so a title dropped at 70
// ends at 40.
it.each<[MovableId, number, number, Partial<StyleProfile>]>([
  ['title', 49.6, 9, { titleXPct: 50, titlePosPct: 9 }],
  ['title', 46.4, 70, { titleXPct: 46, titlePosPct: 40 }],
  ['title', 47, 47, { titleXPct: 50, titlePosPct: 40 }],
  ['bottom', -5, 48, { bottomXPct: 0, bottomPosPct: 45 }],
  ['mid', 120, 52.6, { midXPct: 100, midPosPct: 50 }],
])('keeps "%s", moved to %s, %s, where it may be', (id, x, y, expected) => {
  expect(moveTo(id, x, y)).toEqual(expected)
})

it('rounds the picture by its shorter side, and lets the head of an article follow its title', () => {
  // The bands leave 60 % of the height. The width of a 9:16 frame is 56.25 % of its height and so
  // the shorter side, and 6 % of that is 3.375.
  expect(cornerRadius([18, 22, 0, 0], 6)).toBeCloseTo(3.375)
  // Bands that add up to more than the whole height leave no picture, and the radius is then 0,
  // not negative.
  expect(cornerRadius([60, 60, 0, 0], 6)).toBe(0)
  const params = previewParams(articleStyleProfile)
  // The title's line is 4.67 % high.
  expect(articleHead(params, false)).toMatchObject({
    ruleTop: expect.closeTo(12.66, 2),
    byline: expect.closeTo(20.34, 2),
    ruleBottom: expect.closeTo(23.04, 2),
    logoHeight: expect.closeTo(3.953125),
    head: expect.closeTo(9.69, 2),
  })
  expect(articleHead(params, true).logoHeight).toBe(6)
})

it('moves by arrow keys the way they point, whichever way a part counts', () => {
  const style = styled({ midPosPct: 50, logoPosPct: 11 })
  // One step to 51 is drawn back to the middle, so only the larger step of 5 gets the part away
  // from 50.
  expect(moveByKey('mid', style, 'ArrowDown', false)).toMatchObject({ midPosPct: 50 })
  expect(moveByKey('mid', style, 'ArrowDown', true)).toMatchObject({ midPosPct: 55 })
  // The logo's position counts from below, so an arrow up raises the number.
  expect(moveByKey('logo', style, 'ArrowUp', false)).toMatchObject({ logoPosPct: 12 })
  expect(moveByKey('logo', style, 'ArrowLeft', true)).toMatchObject({ logoXPct: 45 })
  expect(moveByKey('logo', style, 'Enter', false)).toBeNull()
})

it('sizes the box behind the fixed line from its text, then both sides together', () => {
  const box = automaticBox(styled({ bottomText: ' 구독 ', bottomSizePct: 3.5, bottomPosPct: 20 }))
  expect(box).toEqual({ bottomBoxWPct: 19, bottomBoxHPct: 6, bottomBoxPosPct: 20 })
  const linked = (width: number, height: number) => styled({ bottomBoxWPct: width, bottomBoxHPct: height })
  // Linked sides grow by the same amount, not in proportion: 10 more in width gives 7 + 10 = 17 in
  // height.
  expect(resizeBox(linked(60, 7), 'bottomBoxWPct', 70)).toEqual({ bottomBoxWPct: 70, bottomBoxHPct: 17 })
  // The height would become 29 but stops at 25, and the width still gets its full change.
  expect(resizeBox(linked(90, 24), 'bottomBoxWPct', 95)).toEqual({ bottomBoxWPct: 95, bottomBoxHPct: 25 })
  expect(resizeBox(styled({ bottomBoxLink: false }), 'bottomBoxHPct', 9)).toEqual({ bottomBoxHPct: 9 })
})

it('keeps each sound with its volume', () => {
  // The volumes may be fewer than the sounds; a missing one counts as 0, and each result is filled
  // up to the number of sounds.
  const three = { sfxFiles: ['a', 'b', 'c'], sfxGainDb: [1, 2] }
  expect(putSfx(three, 3, 'd')).toEqual({ sfxFiles: ['a', 'b', 'c', 'd'], sfxGainDb: [1, 2, 0, 0] })
  expect(putSfx(three, 1, 'x')).toEqual({ sfxFiles: ['a', 'x', 'c'], sfxGainDb: [1, 2, 0] })
  expect(removeSfx(three, 0)).toEqual({ sfxFiles: ['b', 'c'], sfxGainDb: [2, 0] })
  // Volumes go in steps of a half, so 3.3 becomes 3.5, and the next case shows the lower limit of
  // -30.
  expect(setSfxGain(three, 2, 3.3).sfxGainDb).toEqual([1, 2, 3.5])
  expect(setSfxGain(three, 0, -45).sfxGainDb).toEqual([-30, 2, 0])
})

it('says in the list what each layer does to the video', () => {
  const summaries = (
    changes: Partial<StyleProfile>,
    desk: { photos?: boolean; article?: boolean; keyCount?: number },
  ) => {
    const facts = { photos: false, article: false, keyCount: 0, voice: '새벽', ...desk, style: styled(changes) }
    // Brackets mark a layer that isn't lit, so one string checks both its text and its state.
    return Object.fromEntries(styleLayers(facts).map(({ id, summary, lit }) => [id, lit ? summary : `(${summary})`]))
  }
  expect(summaries({}, {})).toEqual({
    prep: '(제작 무료 · 목소리 키는 선택)',
    voice: '(새벽)',
    letterbox: '위·아래 18·22%',
    frame: '반전 없음 · 줌 0%',
    screen: '상단 14pt · 화면 텍스트 3.5%',
    subs: '크기 4% · 위에서 72%',
    caption: '(안 써요)',
    logo: '(없음)',
    deliver: '캡컷으로 받기',
  })
  // The bottom text is only a space, which counts as empty: its layer stays unlit although it is
  // switched on. The channel name loses the spaces around it.
  const changes: Partial<StyleProfile> = {
    letterboxLeft: 3,
    cornerPct: 6,
    screenOn: false,
    bottomOn: true,
    bottomText: ' ',
    channelName: ' 신사들 ',
    sfxFiles: ['/a.wav'],
    deliverTo: 'premiere',
  }
  expect(summaries(changes, { photos: true, article: true, keyCount: 2 })).toMatchObject({
    prep: '제작 무료 · 목소리 키 2개',
    letterbox: '위·아래 18·22% · 옆 3·0% · 둥근 모서리',
    screen: '상단 14pt · 화면 텍스트 끔',
    caption: '(글을 적어야 나가요)',
    logo: '로고 없음 · 신사들',
    sfx: '1개',
    deliver: '프리미어로 받기',
  })
  expect(summaries({}, { photos: true })).not.toHaveProperty('frame')
  const bare = { style: styled({ letterbox: false, zoomPct: 150 }), voice: '새벽' }
  // Zoom is told as what exceeds 100, so 150 reads as 50 %.
  expect(styleSummary({ ...bare, photos: false })).toBe('🎙 새벽 · 꽉 채우기 · 줌 50% · 완성본 캡컷')
  // Exports of photos always have their bands.
  expect(styleSummary({ ...bare, photos: true })).toContain('레터박스 18/22')
})
