import { expect, test } from 'vitest'
import { channelGrade } from './channel-grade.ts'
import { chatPdFigureSignals, exportPhaseSummary, figurePhaseOf, runTimingSummary } from './standing-figure.ts'
import {
  clipDuration,
  compactCount,
  durationText,
  formatAgeHours,
  formatMonthDayTime,
  formatMultiple,
} from './video-texts.ts'
import { isLongVideo, speedTier, videoVph, viewTier } from './video-tiers.ts'

const now = Date.UTC(2026, 11, 21, 4, 40)
const hour = 3_600_000

test('tiers begin exactly at their marks', () => {
  expect(viewTier(9_999, false)).toBeNull()
  expect(viewTier(10_000, false)?.name).toBe('관심')
  expect(viewTier(10_000, true)?.name).toBe('히트')
  expect([0.99, 14.99, 15].map((multiple) => speedTier(multiple)?.label)).toEqual([undefined, '떡상', '초떡상'])
})

test('a video counts as an hour old at least, and as long when nothing is known of it', () => {
  expect(videoVph(6_000, now - hour / 2, null, now)).toBe(6_000)
  expect(videoVph(6_000, now - 4 * hour, now - 2 * hour, now)).toBe(3_000)
  expect(videoVph(6_000, 0, null, now)).toBeNull()
  expect([isLongVideo(181, true), isLongVideo(120), isLongVideo(0), isLongVideo(120, false)]).toEqual([
    true,
    false,
    true,
    true,
  ])
})

test('a channel is graded by its best figure among the latest ten videos', () => {
  const day = 24 * hour
  expect(channelGrade([], now)).toMatchObject({ g: '—', avg: 0 })
  expect(channelGrade([{ publishedMs: now - day, views: 10_000 }], now)).toMatchObject({ g: 'C', avg: 10_000 })
  const quiet = Array.from({ length: 10 }, (_, index) => ({ publishedMs: now - (40 + index) * day, views: 100 }))
  const oldHit = { publishedMs: now - 100 * day, views: 2_000_000 }
  expect(channelGrade([oldHit, ...quiet], now).g).toBe('D')
  expect(channelGrade([...quiet.slice(1), { ...oldHit, views: 500_000 }], now).g).toBe('A')
})

test('numbers, lengths and dates are written as people say them', () => {
  expect([123_456_789, 99_999, 10_000, 9_999].map(compactCount)).toEqual(['1.2억', '10만', '1만', '9,999'])
  expect([12.4, 2.46].map(formatMultiple)).toEqual(['12배', '2.5배'])
  expect([65.7, 0].map(clipDuration)).toEqual(['1:05', ''])
  expect([59.6, 125, 0.4, Number.NaN, 12].map(durationText)).toEqual(['1분', '2분 5초', '', '', '12초'])
  expect(formatMonthDayTime(now)).toBe('12.21 오후 1:40')
  expect(formatMonthDayTime(Date.UTC(2026, 11, 20, 15, 5))).toBe('12.21 오전 12:05')
  expect([now - 50 * hour, now + hour].map((at) => formatAgeHours(at, now))).toEqual(['2일 2시간', '0시간'])
})

test('the figure shows trouble first and joy for ten minutes', () => {
  const calm = { error: false, matching: false, exporting: false, processing: false, lastDoneAt: null }
  expect(figurePhaseOf({ ...calm, error: true, exporting: true }, now)).toBe('error')
  expect(figurePhaseOf({ ...calm, lastDoneAt: now - 599_000 }, now)).toBe('done')
  expect(figurePhaseOf({ ...calm, lastDoneAt: now - 600_000 }, now)).toBe('idle')
  const room = { phase: 'writing', failedAt: 5, prep: null }
  expect(figurePhaseOf(chatPdFigureSignals(room, null), now)).toBe('script')
  expect(figurePhaseOf(chatPdFigureSignals({ ...room, phase: 'done' }, null), now)).toBe('error')
})

test('timing lines name the steps that took a noticeable time', () => {
  expect(runTimingSummary({ extractSec: 12.2, matchSec: 0.4, exportSec: 95 })).toBe(
    '총 1분 47초 — 자막 읽기 12초 · 시안 만들기 1분 35초',
  )
  expect(runTimingSummary({ matchSec: 0.4 })).toBe('')
  expect(
    exportPhaseSummary({ 조립: 3.5, '원본 정렬': 0.9, '목소리 준비': 2 }, ['목소리 준비', '원본 정렬', '조립']),
  ).toBe('목소리 준비 2초 · 조립 4초')
})
