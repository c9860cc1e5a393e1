/*
 * Turns loosely typed answers about conversations, turns, models, usage and the signed-in account
 * into readonly records with known fields. A reader gives null, or leaves an entry out of its
 * list, when what identifies it is missing, and replaces other unusable fields with null or a
 * plain default. So one bad field doesn't cost the whole record, and screens needn't check types
 * again. The readers keep no state and can be called in any order. Thread items are the exception:
 * they pass through unchanged once their id and type are found to be text.
 */
import { effortLevels, modelIdPattern, type UsageWindow } from '../../../../common/assistant/agent-account.ts'
import { type AssistantEdition, isRegionPreset } from '../../../../common/assistant/editions.ts'
import type { ThreadItem, TurnStatus } from '../../../../common/assistant/thread-records.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../../common/json-fields.ts'

/** What the screen knows of conversations and of the agent program, read field by field from what the service tells. */

export interface AssistantThread {
  readonly id: string
  readonly name: string | null
  /** The beginning of what the user first wrote. */
  readonly preview: string
  /** Whole seconds since the epoch. */
  readonly updatedAt: number
  /** A turn is running. */
  readonly active: boolean
  readonly model: string | null
  readonly effort: string | null
  /**
   * Null also when the service names a preset that isRegionPreset doesn't accept.
   */
  readonly preset: AssistantEdition | null
  /** The production preset with which it was opened. */
  readonly prodPreset: string | null
  /** The conversation's folder. */
  readonly cwd: string | null
}

export interface AssistantTurn {
  readonly id: string
  readonly status: TurnStatus
  readonly items: readonly ThreadItem[]
  readonly error: string | null
  readonly durationMs: number | null
}

/**
 * Follows the list of levels, so a level added there widens this type and what isReasoningEffort
 * accepts.
 */
export type ReasoningEffort = (typeof effortLevels)[number]

export interface AssistantModel {
  readonly id: string
  readonly label: string
  readonly description: string
  /** Without "default", which every model has. */
  readonly efforts: readonly ReasoningEffort[]
  readonly isDefault: boolean
}

/** How much of the user's subscription is used up. */
export interface UsageWindows {
  readonly available: boolean
  readonly windows: readonly UsageWindow[]
}

/** Who is signed in to the agent program. */
export interface AgentAccount {
  readonly email: string | null
  readonly subscriptionType: string | null
  readonly authMethod: string | null
  readonly apiProvider: string | null
}

/**
 * Empty text counts as missing, so callers can rely on null alone and use ?? for a fallback.
 */
const filledText = (value: unknown): string | null => textOrNull(value) || null
const numberOr = <Fallback>(value: unknown, fallback: Fallback): number | Fallback =>
  typeof value === 'number' ? value : fallback

export function isReasoningEffort(value: unknown): value is ReasoningEffort {
  return effortLevels.some((effort) => effort === value)
}

export function isModelId(value: unknown): value is string {
  return typeof value === 'string' && modelIdPattern.test(value)
}

/**
 * Without a filled id there is nothing to address the conversation by, so the whole record is
 * dropped. A missing time becomes 0, and only the status type 'active' counts as running.
 */
export function normaliseThread(value: unknown): AssistantThread | null {
  const view = recordOf(value)
  const id = filledText(view.id)
  if (id === null) return null
  return {
    id,
    name: filledText(view.name),
    preview: textOrNull(view.preview) ?? '',
    updatedAt: numberOr(view.updatedAt, 0),
    active: recordOf(view.status).type === 'active',
    model: filledText(view.model),
    effort: filledText(view.effort),
    preset: isRegionPreset(view.preset) ? view.preset : null,
    prodPreset: filledText(view.prodPreset),
    cwd: filledText(view.cwd),
  }
}

/**
 * Typed as unknown so that includes takes any value, while satisfies still has the compiler check
 * the spelling of each status.
 */
const turnStatuses: readonly unknown[] = ['inProgress', 'completed', 'interrupted', 'failed'] satisfies TurnStatus[]
const isTurnStatus = (value: unknown): value is TurnStatus => turnStatuses.includes(value)

/**
 * A missing or unknown status is read as 'completed', so such a turn never appears to be running.
 * Items without a text id and type are left out, and of an error only its message is kept.
 */
export function normaliseTurn(value: unknown): AssistantTurn | null {
  const { id, status, items, error, durationMs } = recordOf(value)
  if (typeof id !== 'string') return null
  return {
    id,
    status: isTurnStatus(status) ? status : 'completed',
    items: listOf(items).filter(isThreadItem),
    error: filledText(recordOf(error).message),
    durationMs: numberOr(durationMs, null),
  }
}

/** Items are kept as they come. What the screen draws of one is for the component of its type to judge. */
export function isThreadItem(value: unknown): value is ThreadItem {
  return isRecord(value) && typeof value.id === 'string' && typeof value.type === 'string'
}

export function normaliseModels(result: unknown): readonly AssistantModel[] {
  return listOf(recordOf(result).data).map(recordOf).flatMap(readModel)
}

/**
 * Gives a list of one or none, so that flatMap drops unusable and hidden models in the same pass.
 * Efforts named 'high', 'default' and an unknown word leave just 'high'.
 */
function readModel(entry: JsonRecord): readonly AssistantModel[] {
  const { id, hidden } = entry
  if (!isModelId(id) || hidden === true) return []
  const efforts = listOf(entry.supportedReasoningEfforts).map((effort) => recordOf(effort).reasoningEffort)
  return [
    {
      id,
      label: filledText(entry.displayName) ?? id,
      description: textOrNull(entry.description) ?? '',
      efforts: efforts.filter(isReasoningEffort).filter((effort) => effort !== 'default'),
      isDefault: entry.isDefault === true,
    },
  ]
}

/**
 * Null means that the answer couldn't be read, which differs from a readable answer saying that
 * usage isn't available.
 */
export function normaliseUsage(result: unknown): UsageWindows | null {
  const { available, windows } = recordOf(result)
  if (typeof available !== 'boolean') return null
  return { available, windows: listOf(windows).map(recordOf).flatMap(readWindow) }
}

/**
 * Keeps the share within 0 to 100: 130 becomes 100 and -5 becomes 0. A window without a text id or
 * a numeric share is dropped.
 */
function readWindow({ id, utilization, resetsAt }: JsonRecord): readonly UsageWindow[] {
  if (typeof id !== 'string' || typeof utilization !== 'number') return []
  return [{ id, utilization: Math.min(100, Math.max(0, utilization)), resetsAt: filledText(resetsAt) }]
}

/**
 * An empty object means no account. One with unusable fields still gives a record, with null in
 * their place.
 */
export function normaliseAgentAccount(value: unknown): AgentAccount | null {
  if (!isRecord(value) || Object.keys(value).length === 0) return null
  return {
    email: filledText(value.email),
    subscriptionType: filledText(value.subscriptionType),
    authMethod: filledText(value.authMethod),
    apiProvider: filledText(value.apiProvider),
  }
}
