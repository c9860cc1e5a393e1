import { expect, it } from 'vitest'
import { draftTitle } from './draft-title.ts'

it.each([
  ['밤 산책', 'C:\\CapCut\\밤 산책 (2)', '밤 산책 (2)'],
  ['왜? 밤 산책', '/drafts/왜 밤 산책 (12)', '왜? 밤 산책 (12)'],
  ['밤 산책 (2)', '/drafts/밤 산책 (2)', '밤 산책 (2)'],
  ['밤 산책', '/drafts/밤 산책', '밤 산책'],
  ['밤 산책', undefined, '밤 산책'],
  ['', '/drafts/remake (2)', ''],
])('names the draft of "%s" as CapCut lists it', (title, folder, shown) => {
  expect(draftTitle(title, folder)).toBe(shown)
})
