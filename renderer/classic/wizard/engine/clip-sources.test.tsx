// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { mountForTest } from '../../../kit/mount-for-test.tsx'
import { findClipSource, useClipSource } from './clip-sources.ts'

const url = 'https://youtu.be/aaaaaaaaaaa'
/**
 * Prints the hook's state as JSON, so the test can read it from the page's text.
 */
const Source = () => JSON.stringify(useClipSource(url))

// The three searches share one link and build on each other: the first stores the answer that the
// failed one must keep beside its error and the stopped one must fall back to.
it('keeps what a paid search has found when another one fails or is stopped', async () => {
  const page = await mountForTest(<Source />)
  const shown = () => JSON.parse(page.container.textContent ?? '')
  const find = (answer: () => Promise<{ readonly text: string }>) => act(() => findClipSource(url, answer))
  await find(async () => ({ text: '어느 예능 3화' }))
  await find(() => Promise.reject(new Error('다시 찾지 못했어요')))
  expect(shown()).toEqual({ phase: 'failed', error: '다시 찾지 못했어요', answer: '어느 예능 3화' })
  await find(() => Promise.reject(new Error('cancelled by user')))
  expect(shown()).toEqual({ phase: 'found', answer: '어느 예능 3화' })
  await page.unmount()
})
