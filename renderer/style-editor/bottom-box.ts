import { clamp, clampRound } from './span.ts'
import type { StyleProfile } from './style-profile.ts'

/** The colour box behind the fixed line, in per cent of the frame. */

export const bottomBoxWidthRange = [10, 95] as const
export const bottomBoxHeightRange = [3, 25] as const
export const bottomPlaceRange = [2, 45] as const

type BoxSize = Pick<StyleProfile, 'bottomBoxWPct' | 'bottomBoxHPct'>

/** The box as it would be without being set by hand: what sizing it begins with. */
export function automaticBox(style: StyleProfile): BoxSize & Pick<StyleProfile, 'bottomBoxPosPct'> {
  const { bottomSizePct: size, bottomPosPct, bottomText } = style
  const letters = Math.max(1, [...bottomText.trim()].length)
  return {
    bottomBoxWPct: clampRound(((letters + 1.1) * size * 16) / 9, bottomBoxWidthRange),
    bottomBoxHPct: clampRound(size * 1.62, bottomBoxHeightRange),
    bottomBoxPosPct: clamp(bottomPosPct, bottomPlaceRange),
  }
}

/** Linked, both sides grow by the same amount. */
export function resizeBox(style: StyleProfile, side: keyof BoxSize, value: number): Partial<BoxSize> {
  const { bottomBoxWPct: width, bottomBoxHPct: height } = style
  if (!style.bottomBoxLink) return { [side]: value }
  return side === 'bottomBoxWPct'
    ? { bottomBoxWPct: value, bottomBoxHPct: clampRound(height + value - width, bottomBoxHeightRange) }
    : { bottomBoxHPct: value, bottomBoxWPct: clampRound(width + value - height, bottomBoxWidthRange) }
}
