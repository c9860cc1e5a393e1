// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type MountedForTest, mountForTest } from '../../kit/mount-for-test.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { ExportActivityCard } from './export-activity-card.tsx'
import { readBandSeconds, writeBandSeconds } from './export-eta.ts'
import { ProgressCard } from './progress-card.tsx'
import { expectedPhaseSeconds, expectedTrackSeconds, recordWaitSample } from './wait-history.ts'
import { shownPercent } from './wait-progress.ts'
import { remainingWaitText, typicalWaitLabel } from './wait-texts.ts'

let mounted: MountedForTest
beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 11, 23) })
})
afterEach(async () => {
  await mounted?.unmount()
  vi.useRealTimers()
})

const shown = () => mounted.container.textContent
const pass = (seconds: number) => act(() => vi.advanceTimersByTime(seconds * 1_000))

it('tells the time left of the whole production, and keeps to it when others learn meanwhile', async () => {
  mounted = await mountForTest(<ProgressCard stage="match" title="찾는 중" startedAt={Date.now() - 100_000} pctOnNow />)
  expect(shown()).toContain('7분 35초보통 10분')
  expect(shown()).toContain('장면 찾기 32%')
  recordWaitSample('match', 1_000)
  await pass(1)
  expect(shown()).toContain('7분 34초보통 10분')
})

it('says that nothing has moved, until something does', async () => {
  const card = (live: string) => (
    <ProgressCard
      stage="match"
      title="t"
      live={live}
      startedAt={Date.now()}
      stallNote="기다려요."
      stallNoteLong="끝."
    />
  )
  mounted = await mountForTest(card('one'))
  await pass(419)
  expect(shown()).not.toContain('같은 자리')
  await pass(1)
  expect(shown()).toContain('⚠ 7분째 같은 자리예요. 기다려요.')
  await pass(13 * 60)
  expect(shown()).toContain('⚠ 20분째 같은 자리예요. 기다려요. 끝.')
  await mounted.render(card('two'))
  expect(shown()).not.toContain('같은 자리')
})

it('counts no standstill from before the work began', async () => {
  const card = (startedAt?: number) => (
    <ProgressCard stage="export" title="t" startedAt={startedAt} stallNote="기다려요." />
  )
  mounted = await mountForTest(card())
  await pass(30 * 60)
  await mounted.render(card(Date.now()))
  await pass(2)
  expect(shown()).not.toContain('같은 자리')
})

it.each([
  ['time alone never ends a wait', null, 400, 96],
  ['time runs only a little ahead of what is real', 30, 24, 38],
  ['what is real counts', 99, 24, 99],
  ['nothing is known', null, 0, 0],
])('%s', (_, real, elapsed, percent) => {
  expect(shownPercent(real, elapsed, 40)).toBe(percent)
})

it.each([
  [159, 100, '거의 다 됐어요'],
  [160, 100, '예상보다 길어지고 있어요'],
  [94, 100, '6초'],
  [0, 120, '2분'],
  [50, 0, null],
])('after %d of %d seconds: %s', (elapsed, expected, text) => {
  expect(remainingWaitText(elapsed, expected)).toBe(text)
})

it('rounds what is usual', () => {
  expect([45, 44, 90].map(typicalWaitLabel)).toEqual(['보통 50초', '보통 40초', '보통 2분'])
})

it('learns from the last five waits that can have been real', () => {
  for (const seconds of [2.9, 3_601, Number.NaN]) recordWaitSample('export', seconds)
  expect(expectedPhaseSeconds('export')).toBe(245)
  for (const seconds of [1_000, 3.4, 4, 4, 4, 4]) recordWaitSample('export', seconds)
  expect(expectedPhaseSeconds('export')).toBe(4)
  preferences.write('kestrelby.wait.avg.v1', '{"export":{},"match":[10]}')
  expect(expectedTrackSeconds()).toBe(40 + 10 + 245)
  preferences.write('kestrelby.wait.avg.v1', '[no json')
  expect(expectedTrackSeconds('shopping')).toBe(300)
})

it('follows an export, and adds what it took to what others learned meanwhile', async () => {
  let succeeded = false
  const card = { who: 'Pelby', hasSucceeded: () => succeeded }
  mounted = await mountForTest(<ExportActivityCard {...card} stage="tts" detail="" pct={0} />)
  expect(shown()).toContain('Pelby가 TTS를 생성하고 있어요준비 중…0%남은 시간 계산 중…')
  await pass(10)
  expect(shown()).toContain('약 4분 남음')
  await mounted.render(<ExportActivityCard {...card} stage="export" detail="조립" pct={90} />)
  expect(shown()).toContain('조립90%')
  await pass(20)
  writeBandSeconds({ prep: [5] })
  succeeded = true
  await mounted.render(null)
  expect(readBandSeconds()).toEqual({ prep: [5, 10], build: [20] })
})
