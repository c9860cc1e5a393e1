import { expect, it } from 'vitest'
import { foldNotices, referenceFallbackNotice, splitFallbackNotice, withFallbackNotice } from './export-notices.ts'

it('folds repeated warnings in order of their first appearance', () => {
  expect(
    foldNotices(['느려요', '자막 — 무시: 3줄', '하나', '느려요', '자막 — 무시: 9줄', '소리 — 무시: 1', '느려요']),
  ).toEqual(['느려요 — 같은 알림 3건', '자막 — 2곳은 그대로 뒀어요', '하나', '소리 — 무시: 1'])
  expect(foldNotices(null)).toEqual([])
})

it('warns of the fallback only where the original was wanted', () => {
  expect(withFallbackNotice(true, 0, ['a'])).toEqual([referenceFallbackNotice, 'a'])
  expect(withFallbackNotice(true, 2, ['a'])).toEqual(['a'])
  expect(withFallbackNotice(false, 0, ['a'])).toEqual(['a'])
  expect(splitFallbackNotice([referenceFallbackNotice, 'a', 'b'])).toEqual({
    notice: referenceFallbackNotice,
    live: 'a',
  })
  expect(splitFallbackNotice([])).toEqual({ notice: null, live: null })
})
