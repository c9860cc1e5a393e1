import type { ToolCall } from './app-tools.ts'
import type { AssistantEdition } from './editions.ts'
import type {
  CommandAction,
  ThreadItem,
  ThreadStatus,
  ThreadView,
  TokenUsage,
  TurnError,
  TurnRecord,
} from './thread-records.ts'

/** What the service tells the page about the assistant, as it happens. */
export type AssistantEvent =
  | { readonly [Method in NotificationMethod]: NotifyEvent<Method> }[NotificationMethod]
  | ({ readonly type: 'ask' } & PendingAsk)
  /** The question was answered, or nobody waits for its answer any more. */
  | { readonly type: 'askDone'; readonly id: string }
  | ({ readonly type: 'tool' } & ToolCall)
  /** The agent no longer waits for that tool call. */
  | { readonly type: 'toolCancel'; readonly id: string }

export interface NotifyEvent<Method extends NotificationMethod> {
  readonly type: 'notify'
  readonly method: Method
  readonly params: AssistantNotifications[Method]
}

export type NotificationMethod = keyof AssistantNotifications

export interface InTurn {
  readonly threadId: string
  readonly turnId: string
}

/** News of conversations and of the agent program, by name. */
export interface AssistantNotifications {
  readonly 'thread/started': { readonly thread: ThreadView }
  readonly 'thread/status/changed': { readonly threadId: string; readonly status: ThreadStatus }
  /** Without `threadName` the name was taken away. */
  readonly 'thread/name/updated': { readonly threadId: string; readonly threadName?: string }
  readonly 'thread/archived': { readonly threadId: string }
  readonly 'thread/unarchived': { readonly threadId: string }
  readonly 'thread/deleted': { readonly threadId: string }
  readonly 'turn/started': { readonly threadId: string; readonly turn: TurnRecord }
  /** Once for each turn. */
  readonly 'turn/completed': { readonly threadId: string; readonly turn: TurnRecord }
  /** Comes again under the same id while the agent writes what a tool is to do. */
  readonly 'item/started': InTurn & { readonly item: ThreadItem; readonly startedAtMs: number }
  readonly 'item/completed': InTurn & { readonly item: ThreadItem; readonly completedAtMs: number }
  readonly 'item/agentMessage/delta': InTurn & { readonly itemId: string; readonly delta: string }
  readonly 'item/reasoning/summaryPartAdded': InTurn & { readonly itemId: string; readonly summaryIndex: number }
  readonly 'item/reasoning/summaryTextDelta': InTurn & {
    readonly itemId: string
    readonly delta: string
    readonly summaryIndex: number
  }
  readonly 'thread/tokenUsage/updated': InTurn & {
    readonly tokenUsage: { readonly total: TokenUsage; readonly last: TokenUsage; readonly modelContextWindow: null }
  }
  /** Right before the end of a turn that failed. */
  readonly error: InTurn & { readonly error: TurnError; readonly willRetry: false }
  readonly 'claude/updated': { readonly from: string; readonly to: string }
  readonly 'claude/install/progress': InstallProgress
  readonly 'claude/login/completed': { readonly signedIn: boolean }
}

export type InstallProgress =
  { readonly receivedBytes: number; readonly totalBytes: number | null } | { readonly stage: 'official_script' }

/** The agent waits for the user's word. */
export type PendingAsk = { readonly id: string } & ApprovalRequest

export type ApprovalRequest =
  | { readonly method: 'item/commandExecution/requestApproval'; readonly params: CommandApproval }
  | { readonly method: 'item/fileChange/requestApproval'; readonly params: FileApproval }

export interface CommandApproval extends InTurn {
  readonly itemId: string
  readonly startedAtMs: number
  readonly reason: string | null
  readonly command: string
  readonly cwd: string
  readonly commandActions: readonly CommandAction[] | null
}

export interface FileApproval extends InTurn {
  readonly itemId: string
  readonly reason: string | null
  readonly grantRoot: null
}

/** accept: this once. acceptForSession: and what the agent suggests to allow from now on. cancel: and stop the turn. */
export const approvalDecisions = ['accept', 'acceptForSession', 'decline', 'cancel'] as const
export type ApprovalDecision = (typeof approvalDecisions)[number]

/** A conversation's folder says what it was opened with. */
export interface ConversationMarker {
  readonly preset: AssistantEdition | null
  readonly prodPreset: string | null
}

/** Tells the page, or whoever stands between. */
export type EmitNotification = <Method extends NotificationMethod>(
  method: Method,
  params: AssistantNotifications[Method],
) => void
