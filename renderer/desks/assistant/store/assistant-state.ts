import { modelIdPrefix } from '../../../../common/assistant/agent-account.ts'
import type { PendingAsk } from '../../../../common/assistant/assistant-events.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { FrameStore, nextPageFrame } from '../../../kit/frame-store.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type {
  AgentAccount,
  AssistantModel,
  AssistantThread,
  AssistantTurn,
  ReasoningEffort,
  UsageWindows,
} from './assistant-records.ts'

/**
 * All that the assistant's desks show of the agent and its conversations, for as long as the page lives: who leaves a desk
 * finds everything as it goes on. The production presets and the video in the making have stores of their own.
 */
export interface AssistantState {
  readonly conn: ConnectionState
  readonly usage: UsageWindows | null
  /** Milliseconds since the epoch. */
  readonly usageAskedAt: number
  readonly models: readonly AssistantModel[]
  /** For the next new conversation. */
  readonly newChoice: ModelChoice
  readonly newPreset: AssistantEdition | null
  /** The edition of the desk on show. */
  readonly desk: AssistantEdition | null
  /** The conversation that was open when each desk was left. */
  readonly deskActive: Readonly<Record<string, string | null>>
  /** Newest first. */
  readonly threads: readonly AssistantThread[]
  readonly activeId: string | null
  /** A conversation without an entry hasn't been loaded. */
  readonly turns: Readonly<Record<string, readonly AssistantTurn[]>>
  /** What waits for the user's word, in every conversation. */
  readonly asks: readonly PendingAsk[]
  /** A new turn is being started. */
  readonly sending: boolean
  /** One line under the conversation: what failed, or why something isn't done. */
  readonly note: string | null
}

export type ConnectionPhase =
  'checking' | 'needs_install' | 'installing' | 'needs_login' | 'awaiting_login' | 'connected'

export interface ConnectionState {
  readonly phase: ConnectionPhase
  readonly account: AgentAccount | null
  /** Bytes, while the agent program is being fetched. */
  readonly install: { readonly received: number; readonly total: number | null } | null
  readonly note: string | null
}

export interface ModelChoice {
  readonly model: string
  readonly effort: ReasoningEffort
}

export const defaultModelId = `${modelIdPrefix}default`
export const defaultModelChoice: ModelChoice = { model: defaultModelId, effort: 'default' }

export const initialAssistantState: AssistantState = {
  conn: { phase: 'checking', account: null, install: null, note: null },
  usage: null,
  usageAskedAt: 0,
  models: [],
  newChoice: defaultModelChoice,
  newPreset: null,
  desk: null,
  deskActive: {},
  threads: [],
  activeId: null,
  turns: {},
  asks: [],
  sending: false,
  note: null,
}

/** Streamed text is folded in as it comes and drawn once per picture. */
export const assistantStore = new FrameStore(nextPageFrame, initialAssistantState)

export function patchAssistantState(changes: Partial<AssistantState>): void {
  assistantStore.change((state) => ({ ...state, ...changes }))
}

export function useAssistantStore<Part>(select: (state: AssistantState) => Part): Part {
  return useStore(assistantStore.shown, select)
}

/** What the assistant's actions work with. */
export type AssistantContext = Pick<DeskContext, 'bridge' | 'timers'>
