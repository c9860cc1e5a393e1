import type { AccountSession } from '../../../../common/account/account-session.ts'
import { modelIdPrefix } from '../../../../common/assistant/agent-account.ts'
import type { PendingAsk } from '../../../../common/assistant/assistant-events.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { accountScope, registerAccountReset } from '../../../kit/account/account-resets.ts'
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
  /** The edition of the desk on show. */
  readonly desk: AssistantEdition | null
  /** What stands on each desk, by account and edition. */
  readonly talks: Readonly<Record<string, DeskTalk>>
  /** Newest first. */
  readonly threads: readonly AssistantThread[]
  /** A conversation without an entry hasn't been loaded. */
  readonly turns: Readonly<Record<string, readonly AssistantTurn[]>>
  /** What waits for the user's word, in every conversation. */
  readonly asks: readonly PendingAsk[]
}

/** A desk as its account left it. */
export interface DeskTalk {
  /** The open conversation; without one the next message begins it. */
  readonly activeId: string | null
  /** The one that lay here before it. */
  readonly leftId: string | null
  /** For the next new conversation. */
  readonly newChoice: ModelChoice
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
  desk: null,
  talks: {},
  threads: [],
  turns: {},
  asks: [],
}
const emptyTalk: DeskTalk = {
  activeId: null,
  leftId: null,
  newChoice: defaultModelChoice,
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

// —— One desk ————————————————————————————————————————————————————————————————————————————————————————————————————————

/** Names the account's desk. Whatever it has set off is told there, whoever's desk is on show by then. */
export type TalkPlace = string

export const talkPlace = (edition: AssistantEdition | null): TalkPlace => `${accountScope()} ${edition ?? 'none'}`
export const shownPlace = (state = assistantStore.get()): TalkPlace => talkPlace(state.desk)

export const talkOf = (state: Pick<AssistantState, 'talks'>, place: TalkPlace): DeskTalk =>
  state.talks[place] ?? emptyTalk
export const shownTalk = (state: AssistantState): DeskTalk => talkOf(state, shownPlace(state))

export function withTalk(state: AssistantState, place: TalkPlace, changes: Partial<DeskTalk>): AssistantState {
  return { ...state, talks: { ...state.talks, [place]: { ...talkOf(state, place), ...changes } } }
}

export function patchTalk(place: TalkPlace, changes: Partial<DeskTalk>): void {
  assistantStore.change((state) => withTalk(state, place, changes))
}

/** The program and its sign-in belong to the computer; what was said belongs to whoever said it. */
registerAccountReset('assistant', () => patchAssistantState({ threads: [], turns: {}, asks: [] }))

/** What the assistant's actions work with. */
export interface AssistantContext extends Pick<DeskContext, 'bridge' | 'timers'> {
  readonly session: () => Pick<AccountSession, 'status'>
}
