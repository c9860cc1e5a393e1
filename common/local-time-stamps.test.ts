/*
 * Checks the stamp forms, and the job name built on one of them, against one fixed date.
 */
import { expect, it } from 'vitest'
import { localTimeStamp, stampedName, type TimeStampForm } from './local-time-stamps.ts'

/**
 * Months count from 0, so 2 is March; the one-digit fields would show any missing zero padding.
 */
const date = new Date(2026, 2, 1, 9, 5, 7)

it.each<[TimeStampForm, string]>([
  ['YYYY-MM-DD_HH-MM-SS', '2026-03-01_09-05-07'],
  ['YYYYMMDD_HHMMSS', '20260301_090507'],
  ['YYYYMMDD-HHMMSS', '20260301-090507'],
  ['YYYYMMDD-HHMM', '20260301-0905'],
  ['YYYYMMDD', '20260301'],
  ['YYYY-MM-DD HH:MM:SS', '2026-03-01 09:05:07'],
])('writes %s with every field at its full width', (form, text) => {
  expect(localTimeStamp(date, form)).toBe(text)
})

it('names jobs after their kind and start', () => {
  expect(stampedName('issue', date)).toBe('issue_2026-03-01_09-05-07')
})
