// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { watchPageErrors } from './page-errors.ts'

test('what nobody caught is reported, but not that a size is told a frame later', () => {
  const page = new EventTarget()
  const reported: unknown[] = []
  watchPageErrors(page, (error) => reported.push(error))
  const failure = new Error('failed')
  page.dispatchEvent(new ErrorEvent('error', { message: 'Uncaught Error: failed', error: failure }))
  const notice = 'ResizeObserver loop completed with undelivered notifications.'
  page.dispatchEvent(new ErrorEvent('error', { message: notice }))
  expect(reported).toEqual([failure])
})
