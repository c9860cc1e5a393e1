// @vitest-environment happy-dom
import { act, useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { findByText, mountForTest, press, typeInto } from '../kit/mount-for-test.tsx'
import { lifeRecordForTests, rightsModelForTests } from './life-records-for-tests.ts'
import { WorkCalendarCard, type WorkCalendarChoice } from './work-calendar-card.tsx'

/**
 * `Date.UTC` counts months from 0, so 11 is December. Both videos came out two days earlier, well
 * inside the period of either view.
 */
const now = Date.UTC(2026, 11, 23)
const publishedAt = '2026-12-21T00:00:00Z'
const { rows } = rightsModelForTests([
  lifeRecordForTests('a', { work: '타짜', publishedAt }),
  lifeRecordForTests('b', { work: '괴물', publishedAt }),
])

/**
 * Keeps the choice as a parent would, merging partial changes into the latest state.
 */
function Card() {
  const [choice, setChoice] = useState<WorkCalendarChoice>({ view: 'trend', search: '' })
  return (
    <WorkCalendarCard
      rows={rows}
      workOf={({ creditWork }) => creditWork ?? ''}
      days={30}
      onDaysChange={() => undefined}
      choice={choice}
      onChoose={(change) => setChoice((before) => ({ ...before, ...change }))}
      now={now}
    />
  )
}

// Runs after a failed test too, so the fake clock can't leak into another one.
afterEach(() => void vi.useRealTimers())

test('a search begins once the typing pauses, and leaves the view that was chosen meanwhile', async () => {
  vi.useFakeTimers({ now })
  const page = await mountForTest(<Card />)
  await typeInto(findByText('input', '영화 제목으로 찾기'), '괴')
  // Changes the view while the search is still waiting. If the search reported a whole choice, the
  // trend view would come back with it.
  await press(findByText('button', '달력'))
  await act(async () => vi.advanceTimersByTime(250))
  // Only the calendar view writes the period in days; the trend view would say 1개월.
  expect(page.container.textContent).toContain('최근 30일')
  expect(page.container.textContent).toContain('「괴」로 찾은 작품 1개')
  expect(page.container.textContent).not.toContain('타짜')
  await page.unmount()
})
