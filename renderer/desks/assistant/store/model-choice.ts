import { updateThread } from './assistant-news.ts'
import { isModelId, isReasoningEffort, type ReasoningEffort } from './assistant-records.ts'
import {
  type AssistantState,
  assistantStore,
  type DeskTalk,
  defaultModelChoice,
  defaultModelId,
  type ModelChoice,
  shownPlace,
  shownTalk,
  withTalk,
} from './assistant-state.ts'

/** With which model a desk's conversation goes on, and how long it thinks. Without a conversation: the next new one. */
export function currentModelChoice(
  { threads }: Pick<AssistantState, 'threads'>,
  { activeId: id, newChoice }: Pick<DeskTalk, 'activeId' | 'newChoice'>,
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
    const talk = shownTalk(state)
    const { model, effort } = { ...currentModelChoice(state, talk), ...change }
    const choice: ModelChoice = {
      model,
      effort: effortChoices(state.models, model).includes(effort) ? effort : 'default',
    }
    return talk.activeId === null
      ? withTalk(state, shownPlace(state), { newChoice: choice })
      : updateThread(state, talk.activeId, choice)
  })
}
