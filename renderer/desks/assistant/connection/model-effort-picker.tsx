/*
 * Lets the user choose the model and the thinking depth of the conversation on screen. Both values
 * come from the store by way of currentModelChoice and go back through setModelChoice, each change
 * naming only its own field. Without a connection or a list of models both fields are disabled.
 */
import { modelIdPrefix } from '../../../../common/assistant/agent-account.ts'
import { defaultModelId, shownTalk, useAssistantStore } from '../store/assistant-state.ts'
import { currentModelChoice, effortChoices, setModelChoice } from '../store/model-choice.ts'
import { effortLabel, effortOf } from './agent-texts.ts'
import styles from './connection-bar.module.css'

/** With which model the conversation goes on, and how long it thinks before it answers. */
export function ModelEffortPicker() {
  const models = useAssistantStore((state) => state.models)
  const isConnected = useAssistantStore(({ conn }) => conn.phase === 'connected')
  const model = useAssistantStore((state) => currentModelChoice(state, shownTalk(state)).model)
  const chosenEffort = useAssistantStore((state) => currentModelChoice(state, shownTalk(state)).effort)
  const isOff = !isConnected || models.length === 0
  // Undefined when the chosen model is not in the list. The select then gets an extra option for
  // it, since its value would otherwise match none; the label is the id without as many characters
  // as the prefix has.
  const entry = models.find(({ id }) => id === model)
  const efforts = effortChoices(models, model)
  // A single effort leaves nothing to choose. A stored effort that this model lacks is shown as
  // default, but the store keeps it.
  const hasNoChoice = efforts.length < 2
  return (
    <div className={styles.picker}>
      <label>
        모델
        <select
          value={model}
          disabled={isOff}
          title={entry?.description}
          onChange={(event) => setModelChoice({ model: event.target.value })}
        >
          {!entry && (
            <option value={model}>
              {model === defaultModelId ? 'Claude 추천' : model.slice(modelIdPrefix.length)}
            </option>
          )}
          {models.map(({ id, label }) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </select>
      </label>
      <label>
        생각 깊이
        <select
          value={efforts.includes(chosenEffort) ? chosenEffort : 'default'}
          disabled={isOff || hasNoChoice}
          title={!isOff && hasNoChoice ? '이 모델은 생각 깊이를 고를 수 없어요' : undefined}
          onChange={(event) => setModelChoice({ effort: effortOf(event.target.value) })}
        >
          {efforts.map((effort) => (
            <option key={effort} value={effort}>
              {effortLabel(effort)}
            </option>
          ))}
        </select>
      </label>
    </div>
  )
}
