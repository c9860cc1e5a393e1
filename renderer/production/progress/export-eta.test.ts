import { expect, it } from 'vitest'
import { ExportEtaEstimator, exportPhaseBands, median, remainingTimeText } from './export-eta.ts'

function start(history = {}) {
  const clock = { sec: 0 }
  return { clock, estimator: new ExportEtaEstimator(history, () => clock.sec * 1_000) }
}

it('knows nothing before the first percent, and the usual time at the start', () => {
  const { estimator } = start()
  expect(estimator.etaSec()).toBeNull()
  estimator.update(0)
  expect(estimator.etaSec()).toBe(245)
  expect(remainingTimeText(245)).toBe('약 5분 남음')
})

it.each([
  ['too little of a stretch says nothing yet', 10, 5, 25 + 210],
  ['half of a stretch says how long the other half takes', 21.5, 20, 20 + 210],
  ['just begun, the last stretch takes what it usually does', 100, 1, 89],
  ['everything is covered', 100, 2, 0],
  ['more than everything is covered', 130, 10, 0],
])('%s', (_, percent, seconds, left) => {
  const { clock, estimator } = start()
  estimator.update(percent)
  clock.sec = seconds
  expect(estimator.etaSec()).toBeCloseTo(left)
})

it('learns each stretch that the export went through, but not the one it was given up in', () => {
  const { clock, estimator } = start({ prep: [1, 2, 3, 4, 5], tts: 'no list', later: [9] })
  estimator.update(0)
  clock.sec = 6
  estimator.update(8)
  clock.sec = 40
  estimator.update(82)
  clock.sec = 100
  estimator.update(97)
  const learned = { prep: [2, 3, 4, 5, 6], tts: [34], later: [9] }
  expect(estimator.finishRun(false)).toEqual(learned)
  expect(estimator.finishRun(true)).toEqual({ ...learned, build: [60] })
})

it('expects the middle of what was measured', () => {
  const { estimator } = start({ align: [40, 10, 30, 20], rescue: [7], build: ['7'] })
  expect(exportPhaseBands.map((band) => estimator.est(band))).toEqual([5, 30, 15, 25, 7, 90])
  expect(median([])).toBeNull()
})

it.each([
  [59, '1분 미만 남음'],
  [61, '약 2분 남음'],
  [3_600, '약 1시간 남음'],
  [5_400, '약 1시간 30분 남음'],
  [7_190, '약 2시간 남음'],
])('%d seconds: %s', (seconds, text) => {
  expect(remainingTimeText(seconds)).toBe(text)
})
