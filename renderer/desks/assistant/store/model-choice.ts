import { updateThread } from './assistant-news.ts'
import { isModelId, isReasoningEffort, type ReasoningEffort } from './assistant-records.ts'
import {
  type AssistantState,
  assistantStore,
  defaultModelChoice,
  defaultModelId,
  type ModelChoice,
} from './assistant-state.ts'

/** With which model a conversation goes on, and how long it thinks. Without a conversation: the next new one. */
export function currentModelChoice(
  { threads, newChoice }: Pick<AssistantState, 'threads' | 'newChoice'>,
  id: string | null,
): ModelChoice {
  if (id === null) return newChoice
  const thread = threads.find((other) => other.id === id)
  if (!thread) return defaultModelChoice
  return {
    model: isModelId(thread.model) ? thread.model : defaultModelId,
    effort: isReasoningEffort(thread.effort) ? thread.effort : 'default',
  }
}

export function effortChoices(models: AssistantState['models'], model: string): readonly ReasoningEffort[] {
  return ['default', ...(models.find(({ id }) => id === model)?.efforts ?? [])]
}

/** Goes out with the next turn. */
export function setModelChoice(change: Partial<ModelChoice>): void {
  assistantStore.change((state) => {
    const { model, effort } = { ...currentModelChoice(state, state.activeId), ...change }
    const choice: ModelChoice = {
      model,
      effort: effortChoices(state.models, model).includes(effort) ? effort : 'default',
    }
    return state.activeId === null ? { ...state, newChoice: choice } : updateThread(state, state.activeId, choice)
  })
}
