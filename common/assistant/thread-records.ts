import type { AssistantEdition } from './editions.ts'

/**
 * The assistant's conversations as the service keeps them and the page shows them: a thread has turns, a turn has items.
 * Times are whole seconds since the epoch; names that end in "Ms" are milliseconds.
 */

export type ThreadStatus =
  { readonly type: 'idle' } | { readonly type: 'active'; readonly activeFlags: readonly 'waitingOnApproval'[] }

/** What a conversation is, wherever it is shown or kept. */
export interface ThreadFacts {
  readonly id: string
  /** The user's own name for the conversation. */
  readonly name: string | null
  /** The beginning of what the user first wrote. */
  readonly preview: string
  readonly createdAt: number
  readonly updatedAt: number
  readonly status: ThreadStatus
  /** The conversation's folder. */
  readonly cwd: string
  /** A model id, "claude:" and the agent's name for the model. */
  readonly model: string
  readonly modelProvider: 'claude'
  readonly effort: string | null
  readonly ephemeral: false
}

export interface ThreadView extends ThreadFacts {
  /** Only where the call asked for them. */
  readonly turns?: readonly TurnRecord[]
  /** The edition that the conversation was opened with, and its production preset. */
  readonly preset?: AssistantEdition
  readonly prodPreset?: string
}

export type TurnStatus = 'inProgress' | 'completed' | 'interrupted' | 'failed'

export interface TurnRecord {
  readonly id: string
  /** Empty in news of a turn: there the items travel by themselves. */
  readonly items: readonly ThreadItem[]
  readonly status: TurnStatus
  readonly error: TurnError | null
  readonly startedAt: number
  readonly completedAt: number | null
  readonly durationMs: number | null
}

export interface TurnError {
  /** Korean, for the user. */
  readonly message: string
  readonly codexErrorInfo: null
  readonly additionalDetails: null
}

export type ToolStatus = 'inProgress' | 'completed' | 'failed' | 'declined'

/** How far the agent is in writing what it wants the tool to do. */
export interface ToolDraft {
  readonly chars: number
  /** Name of the file that it will write, once known. */
  readonly target: string | null
}

export interface UserMessageItem {
  readonly type: 'userMessage'
  readonly id: string
  /** The sender's own id for the message. */
  readonly clientId: string | null
  readonly content: readonly UserInput[]
}

export interface AgentMessageItem {
  readonly type: 'agentMessage'
  readonly id: string
  readonly text: string
  /** Null while the text still comes. */
  readonly phase: 'commentary' | 'final_answer' | null
}

export interface ReasoningItem {
  readonly type: 'reasoning'
  readonly id: string
  readonly summary: readonly string[]
  readonly content: readonly never[]
}

export interface CommandItem {
  readonly type: 'commandExecution'
  readonly id: string
  readonly command: string
  readonly cwd: string
  readonly processId: null
  readonly source: 'agent'
  readonly status: ToolStatus
  readonly commandActions: readonly CommandAction[]
  readonly aggregatedOutput: string | null
  readonly exitCode: number | null
  readonly durationMs: number | null
  readonly quDraft?: ToolDraft
}

export type CommandAction =
  | { readonly type: 'read'; readonly command: string; readonly name: string; readonly path: string }
  | { readonly type: 'search'; readonly command: string; readonly query: string | null; readonly path: string | null }
  | { readonly type: 'unknown'; readonly command: string }

export interface FileChangeItem {
  readonly type: 'fileChange'
  readonly id: string
  readonly changes: readonly FileChange[]
  readonly status: ToolStatus
  readonly quDraft?: ToolDraft
}

export interface FileChange {
  readonly path: string
  readonly kind: { readonly type: 'add' } | { readonly type: 'update'; readonly move_path: null }
  /** The whole text of a new file, else the changed passages as a unified diff. */
  readonly diff: string
}

export interface WebSearchItem {
  readonly type: 'webSearch'
  readonly id: string
  readonly query: string
  readonly action:
    | { readonly type: 'openPage'; readonly url: string | null }
    | { readonly type: 'search'; readonly query: string | null; readonly queries: null }
  readonly quDraft?: ToolDraft
}

export interface ToolCallItem {
  readonly type: 'mcpToolCall'
  readonly id: string
  readonly server: string
  readonly tool: string
  readonly status: Exclude<ToolStatus, 'declined'>
  readonly arguments: Readonly<Record<string, unknown>>
  readonly result: {
    readonly content: readonly { readonly type: 'text'; readonly text: string }[]
    readonly structuredContent: null
  } | null
  readonly error: { readonly message: string } | null
  readonly durationMs: number | null
  readonly quDraft?: ToolDraft
}

export type ToolItem = CommandItem | FileChangeItem | WebSearchItem | ToolCallItem
export type ThreadItem = UserMessageItem | AgentMessageItem | ReasoningItem | ToolItem

/** What a message is made of. From the page only texts get through. */
export type UserInput =
  | { readonly type: 'text'; readonly text: string }
  | { readonly type: 'localImage'; readonly path: string }
  | { readonly type: 'image'; readonly url: string }
  | { readonly type: string; readonly path: string }

export interface TokenUsage {
  readonly totalTokens: number
  readonly inputTokens: number
  readonly cachedInputTokens: number
  readonly outputTokens: number
  readonly reasoningOutputTokens: number
}
