// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { CostCard } from './cost-card.tsx'
import { ledgerBook } from './ledger-book.ts'

afterEach(() => vi.useRealTimers())

it('begins the new month while it is looked at', async () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 31, 23, 59, 30) })
  ledgerBook.addPieceUsd('marlo', 1)
  const card = await mountForTest(<CostCard member="marlo" name="Marlo" />)
  expect(card.container.textContent).toContain('1,350원 ($1.00)')
  await act(async () => vi.advanceTimersByTime(60_000))
  expect(card.container.textContent).toContain('비용0원 ($0.00)')
  await card.unmount()
})
