/*
 * Turns what the agent program says of its models into the application's own model records. An
 * unchecked list is first read into entries, where unusable ones drop out and gaps are filled;
 * each entry then gets its prefixed id, shown name and effort choices. The built-in entries have
 * the same shape and so can take the same way. Nothing here keeps state.
 */
import { type AgentModel, modelIdPrefix } from '../../../common/assistant/agent-account.ts'
import { isRecord, listOf, textOrNull, textsOf } from '../../../common/json-fields.ts'

/** A model as the agent program names it. */
export interface ModelEntry {
  /**
   * The bare name, such as `sonnet`; the prefix is added only in `toAgentModel`.
   */
  readonly value: string
  readonly displayName: string
  readonly description: string
  readonly supportedEffortLevels?: readonly string[]
  readonly supportsAutoMode?: boolean
}

const usualEfforts = ['low', 'medium', 'high']

/** Serves until the agent has named its own. */
export const builtInModels: readonly ModelEntry[] = [
  {
    value: 'default',
    displayName: 'Default (recommended)',
    description: '',
    supportedEffortLevels: usualEfforts,
    supportsAutoMode: true,
  },
  {
    value: 'sonnet',
    displayName: 'Sonnet',
    description: '',
    supportedEffortLevels: usualEfforts,
    supportsAutoMode: true,
  },
  { value: 'haiku', displayName: 'Haiku', description: '' },
]

/** Leaves out what has no value to call it by. */
export function readModelEntries(list: unknown): readonly ModelEntry[] {
  return listOf(list).flatMap((entry) => {
    const value = isRecord(entry) ? textOrNull(entry.value) : null
    // A value can only come from a record, so the second check is there for the type checker.
    if (!value || !isRecord(entry)) return []
    // Fields of the wrong type count as missing. An entry with only the value `new` gets `new` as
    // its name too, and a `supportsAutoMode` that is no boolean is left out.
    const { displayName, description, supportedEffortLevels, supportsAutoMode } = entry
    return [
      {
        value,
        displayName: textOrNull(displayName) ?? value,
        description: textOrNull(description) ?? '',
        ...(Array.isArray(supportedEffortLevels) && { supportedEffortLevels: textsOf(supportedEffortLevels) }),
        ...(typeof supportsAutoMode === 'boolean' && { supportsAutoMode }),
      },
    ]
  })
}

/** "Claude 추천 (Opus 4.8)", "Claude Sonnet 5": the description begins with the family and its version. */
export function modelDisplayName({ value, displayName, description }: ModelEntry): string {
  const name = (displayName || value).trim()
  const beginning = description.split('·', 1)[0]?.trim() ?? ''
  // From "Opus 4.8 · best" this takes Opus and 4.8. Without a capitalised word followed by a
  // number both stay undefined, and the name is shown without a version.
  const [, family, version] = /^([A-Z][A-Za-z]+) (\d+(?:\.\d+)*)/.exec(beginning) ?? []
  if (value === 'default' || /^default/i.test(name)) {
    return family ? `Claude 추천 (${family} ${version})` : 'Claude 추천'
  }
  // The version goes in only where no number follows the family: "Sonnet" becomes "Sonnet 5",
  // while "Sonnet 5" doesn't become "Sonnet 5 5".
  const named = family ? name.replace(new RegExp(`\\b${family}\\b(?! \\d)`, 'i'), `${family} ${version}`) : name
  return /^claude/i.test(name) ? named : `Claude ${named}`
}

/**
 * The first entry counts as default too, so a list without `default` still has one. The preferred
 * effort is medium, or else the first offered: low and high give low. With none offered it is
 * medium beside an empty choice.
 */
export function toAgentModel(entry: ModelEntry, position: number): AgentModel {
  const id = modelIdPrefix + entry.value
  const efforts = entry.supportedEffortLevels ?? []
  return {
    id,
    model: id,
    displayName: modelDisplayName(entry),
    description: entry.description,
    hidden: false,
    isDefault: entry.value === 'default' || position === 0,
    defaultReasoningEffort: efforts.includes('medium') ? 'medium' : (efforts[0] ?? 'medium'),
    supportedReasoningEfforts: efforts.map((reasoningEffort) => ({ reasoningEffort, description: '' })),
    provider: 'claude',
  }
}
