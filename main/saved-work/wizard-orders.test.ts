/*
 * Checks that the answer to an order nobody awaited can be fetched later by its run token, wrapped
 * in an object, and that an unknown token gives null.
 */
import { expect, it } from 'vitest'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import type { Call } from '../operations.ts'
import { keepWizardOrders } from './wizard-orders.ts'

it('has the answer to an order for a page that was loaded anew', async () => {
  const { kept, wizardOrderAnswer } = keepWizardOrders()
  const order = kept(async (_call: Call, _request: { readonly run_token?: string }) => '대본')
  void order(call, { run_token: 'one' })
  expect(await wizardOrderAnswer(call, 'one')).toEqual({ answer: '대본' })
  expect(await wizardOrderAnswer(call, 'of another start')).toBeNull()
})
