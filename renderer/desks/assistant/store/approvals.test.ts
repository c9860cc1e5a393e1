/*
 * Checks what an approval request for a file change tells the user: the paths come from the item
 * in the loaded turn, found by the ids in the request.
 */
import { expect, it } from 'vitest'
import type { FileChangeItem } from '../../../../common/assistant/thread-records.ts'
import { approvalSummary } from './approvals.ts'
import type { AssistantTurn } from './assistant-records.ts'

const change = (path: string) => ({ path, kind: { type: 'add' as const }, diff: '' })
const item: FileChangeItem = {
  type: 'fileChange',
  id: 'i',
  status: 'inProgress',
  changes: [change('/videos/대본.txt'), change('/videos/plan.json')],
}
const turn: AssistantTurn = { id: 't', status: 'inProgress', items: [item], error: null, durationMs: null }

it('names the files that the agent wants to change, as far as they are known', () => {
  const params = { threadId: 'a', turnId: 't', itemId: 'i', reason: '대본을 저장해요', grantRoot: null }
  // `as const` keeps the method a literal type, by which the kinds of requests are told apart.
  const ask = { id: 'one', method: 'item/fileChange/requestApproval', params } as const
  const title = '파일을 고치려고 해요'
  expect(approvalSummary({ turns: { a: [turn] } }, ask)).toEqual({
    title,
    detail: '/videos/대본.txt\n/videos/plan.json',
    reason: '대본을 저장해요',
  })
  // Without the turn there are no paths, yet the title stays.
  expect(approvalSummary({ turns: {} }, ask)).toMatchObject({ title, detail: '' })
})
