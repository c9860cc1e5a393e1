/*
 * Checks how a style becomes the fields of an export request: once with nearly everything switched
 * on, and once with parts switched off or blank.
 */
import { expect, it } from 'vitest'
import { styleRenderParams } from './render-params.ts'
import { defaultStyleProfile, type StyleProfile } from './style-profile.ts'

/**
 * The changes come last and override the defaults. Numbers the tests don't set themselves, such as
 * the bands of 18 and 22, come from defaultStyleProfile, so a new default there changes what is
 * expected here.
 */
const params = (changes: Partial<StyleProfile>) => styleRenderParams({ ...defaultStyleProfile, ...changes })

it('sends what the user sees, each field in the unit of the runner', () => {
  // Covers the conversions: blanks around the caption go, a zoom of 150 becomes 1.5, and the band
  // colour goes up to 255 where the others stop at 1.
  const all = params({
    bandColor: '#FFFFFF',
    cornerPct: 6,
    zoomPct: 150,
    flipHorizontal: true,
    bottomOn: true,
    bottomText: ' 구독 ',
    bottomBoxManual: true,
    logoPath: '/logo.png',
  })
  const white = [1, 1, 1]
  expect(all).toEqual({
    final_cut_letterbox: [18, 22, 0, 0],
    final_cut_band_rgb: [255, 255, 255],
    final_cut_corner: 6,
    final_cut_mid: {
      size_pct: 4,
      pos_pct: 72,
      x_pct: 50,
      color: [1, expect.closeTo(0.482, 3), expect.closeTo(0.639, 3)],
      na_color: [1, expect.closeTo(0.839, 3), 0.2],
    },
    final_cut_screen: { size_pct: 3.5, pos_pct: 20, x_pct: 50, color: white },
    final_cut_bottom: {
      text: '구독',
      size_pct: 3.5,
      pos_pct: 20,
      x_pct: 50,
      color: white,
      box: true,
      box_color: [expect.closeTo(0.851, 3), expect.closeTo(0.169, 3), expect.closeTo(0.227, 3)],
      box_w_pct: 60,
      box_h_pct: 7,
      box_pos_pct: 20,
    },
    final_cut_zoom: 1.5,
    final_cut_flip: true,
    final_cut_logo: '/logo.png',
    final_cut_logo_scale: 14,
    final_cut_logo_pos: 11,
    final_cut_logo_x: 50,
    final_cut_title: {
      size_pt: 14,
      pos_pct: 9,
      x_pct: 50,
      color1: [expect.closeTo(0.961, 3), expect.closeTo(0.631, 3), expect.closeTo(0.118, 3)],
      color2: white,
    },
  })
})

it('leaves out what is switched off or empty', () => {
  // The caption is on but blank, and the logo has a place but no path; neither may leave a field
  // behind.
  const bare = params({ letterbox: false, screenOn: false, bottomOn: true, bottomText: '   ', logoPosPct: 40 })
  // Compares the order of the keys as well, so moving a field in styleRenderParams can fail this.
  expect(Object.keys(bare)).toEqual(['final_cut_mid', 'final_cut_zoom', 'final_cut_flip', 'final_cut_title'])
  // Sizing by hand counts only while the box itself is on.
  const unboxed = params({ bottomOn: true, bottomText: '구독', bottomBox: false, bottomBoxManual: true })
  expect(unboxed.final_cut_bottom).not.toHaveProperty('box_w_pct')
})
