import type { ApprovalDecision, PendingAsk } from '../../../../common/assistant/assistant-events.ts'
import { textOrNull } from '../../../../common/json-fields.ts'
import { type AssistantContext, type AssistantState, assistantStore } from './assistant-state.ts'

/** The agent wants to do something and waits for the user's word. */

export interface ApprovalSummary {
  /** Follows the agent's name. */
  readonly title: string
  readonly detail: string
  readonly reason: string | null
}

export function approvalSummary({ turns }: Pick<AssistantState, 'turns'>, ask: PendingAsk): ApprovalSummary {
  const reason = textOrNull(ask.params.reason) || null
  if (ask.method !== 'item/fileChange/requestApproval') {
    return { title: '명령을 실행하려고 해요', detail: textOrNull(ask.params.command) ?? '', reason }
  }
  const { threadId, turnId, itemId } = ask.params
  const item = turns[threadId]?.find(({ id }) => id === turnId)?.items.find(({ id }) => id === itemId)
  const paths = item?.type === 'fileChange' ? item.changes.map((change) => change.path) : []
  return { title: '파일을 고치려고 해요', detail: paths.join('\n'), reason }
}

/** The card goes at once, and comes back where the answer didn't get through: the agent still waits for it. */
export function answerApproval({ bridge }: AssistantContext, ask: PendingAsk, decision: ApprovalDecision): void {
  assistantStore.change((state) => ({ ...state, asks: withoutAsk(state.asks, ask.id) }))
  bridge.pobbinAnswer(ask.id, decision).catch(() => {
    assistantStore.change((state) => ({ ...state, asks: [...withoutAsk(state.asks, ask.id), ask] }))
  })
}

export const withoutAsk = (asks: AssistantState['asks'], id: string): AssistantState['asks'] =>
  asks.some((ask) => ask.id === id) ? asks.filter((ask) => ask.id !== id) : asks
