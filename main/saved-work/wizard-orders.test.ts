import { expect, it } from 'vitest'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import type { Call } from '../operations.ts'
import { keepWizardOrders } from './wizard-orders.ts'

it('carries an order out once at a time, and has its answer for a page that was loaded anew', async () => {
  const ends: ((answer: string) => void)[] = []
  const stopped = new Set<string>()
  const { sole, wizardOrderAnswer } = keepWizardOrders({ wasCancelled: (token) => stopped.has(token) })
  const extract = sole(
    'extract',
    (_call: Call, _request: { url: string; run_token?: string; agent_id?: string }) =>
      new Promise<string>((resolve) => ends.push(resolve)),
  )
  const url = 'https://youtu.be/abcdefghijk'
  void extract(call, { url, run_token: 'one' })
  await expect(extract(call, { url, run_token: 'two' })).rejects.toThrow('이미 하고 있는 작업이에요')
  // Another video, and a desk of the office, are other work.
  void extract(call, { url: 'https://youtu.be/bbbbbbbbbbb' })
  void extract(call, { url, agent_id: 'merrit' })
  expect(ends).toHaveLength(3)

  const late = wizardOrderAnswer(call, 'one')
  ends[0]?.('대본')
  expect(await late).toEqual({ answer: '대본' })
  expect(await wizardOrderAnswer(call, 'one')).toEqual({ answer: '대본' })
  expect(await wizardOrderAnswer(call, 'of another start')).toBeNull()
  void extract(call, { url, run_token: 'three' })
  expect(ends).toHaveLength(4)
  await expect(extract(call, { url, run_token: 'four' })).rejects.toThrow('이미 하고 있는 작업이에요')
  // Stopped, it is still ending when the same is ordered anew.
  stopped.add('three')
  void extract(call, { url, run_token: 'five' })
  expect(ends).toHaveLength(5)
  await expect(extract(call, { url, run_token: 'six' })).rejects.toThrow('이미 하고 있는 작업이에요')
})
