import { expect, it } from 'vitest'
import { initialMemberState } from '../../../office/state/member-state.ts'
import { shownPercent, statusLine } from './work-progress.ts'

const idle = initialMemberState('marlo')
const writing = { ...idle, lfPhase: 'writing' } as const

it.each([
  ['nothing is known yet', { lfPrepPct: null }, 0, 2],
  ['the film is half there', { lfPrepPct: 50 }, 100, 16],
  ['the film is there', { lfPrepPct: 100 }, 10, 30],
  ['the script takes its time', { lfPrepPct: 100 }, 200, 38],
  ['the script takes longer than usual', { lfPrepPct: 100 }, 900, 44],
])('while %s', (_, changes, elapsed, percent) => {
  expect(shownPercent({ ...writing, ...changes }, false, elapsed)).toBe(percent)
})

it('goes on from there while the video is assembled', () => {
  expect([0, 50, 90, 100].map((pct) => shownPercent({ ...idle, pct }, true, 0))).toEqual([45, 73, 95, 100])
})

it('says what happens, as far as anybody has said it', () => {
  expect(statusLine(writing, false)).toBe('재료를 준비하고 있어요')
  expect(statusLine({ ...writing, lfAgentLog: ['· 대본을 쓰고 있어요'] }, false)).toBe('대본을 쓰고 있어요')
  expect(statusLine({ ...writing, lfPrepPct: 20, lfPrepDetail: '영상 받는 중' }, false)).toBe('영상 받는 중')
  expect(statusLine(idle, true)).toBe('목소리 입히고 편집본을 맞추는 중이에요')
})
