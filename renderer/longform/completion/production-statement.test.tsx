// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { readLongformResult } from '../../../common/longform/longform-result.ts'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { ProductionStatement } from './production-statement.tsx'

it.each([
  ['elevenlabs', false, '목소리 합성일레븐랩스약 405원'],
  ['local', false, '목소리 합성약 405원'],
  ['local', true, '목소리 합성무료 목소리0원'],
])(
  'names the voice of a bill, and calls none free that has cost something: %s, %s',
  async (ttsProvider, ttsFree, row) => {
    const { invoice } = readLongformResult({ invoice: { ttsSynthChars: 900, ttsUsd: 0.3, ttsFree } })
    const bill = await mountForTest(
      <ProductionStatement invoice={invoice} writeCost={null} ttsProvider={ttsProvider} />,
    )
    expect(bill.container.textContent).toContain(row)
    await bill.unmount()
  },
)
