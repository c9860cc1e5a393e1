import type { AgentModel, ClaudeStatus, UsageSnapshot } from './agent-account.ts'
import type { PendingAsk } from './assistant-events.ts'
import type { AssistantEdition } from './editions.ts'
import type { GuidelineCheck, PresetEdit } from './guideline-edits.ts'
import type { ThreadView, TurnRecord, UserInput } from './thread-records.ts'

/**
 * What the page may ask of the assistant. Each call belongs to one scope, and the service answers it in no other: looking,
 * the agent program's account, work, and stopping work.
 */

type None = Readonly<Record<string, never>>
type Call<Params, Result> = { readonly params: Params; readonly result: Result }
type OfThread<More = unknown> = { readonly threadId: string } & More

interface OpenedThread {
  readonly thread: ThreadView
  readonly model: string
  readonly modelProvider: 'claude'
  readonly cwd: string
}

/** What a conversation is opened with, and what its guideline is made of. */
interface GuidelineChoice {
  readonly preset?: AssistantEdition
  readonly edits?: readonly PresetEdit[]
}

/** Presets and deleted ones, as the account keeps them; the page knows what stands in them. */
export interface PresetDocument {
  readonly presets: readonly Readonly<Record<string, unknown>>[]
  readonly trash: readonly Readonly<Record<string, unknown>>[]
}

export interface AssistantCalls {
  readonly view: {
    readonly 'claude/status': Call<{ readonly fresh?: boolean }, ClaudeStatus>
    readonly 'claude/usage': Call<{ readonly fresh?: boolean }, UsageSnapshot>
    /** Empty unless somebody is signed in to the agent program. */
    readonly 'model/list': Call<None, { readonly data: readonly AgentModel[]; readonly nextCursor: null }>
    readonly 'thread/list': Call<
      {
        readonly archived?: boolean
        readonly searchTerm?: string
        readonly cursor?: string
        readonly limit?: number
        readonly sortKey?: 'created_at' | 'updated_at'
        readonly sortDirection?: 'asc' | 'desc'
      },
      { readonly data: readonly ThreadView[]; readonly nextCursor: string | null }
    >
    readonly 'thread/read': Call<OfThread<{ readonly includeTurns?: boolean }>, { readonly thread: ThreadView }>
    readonly 'thread/resume': Call<
      OfThread<{ readonly excludeTurns?: boolean }>,
      OpenedThread & { readonly reasoningEffort: string | null }
    >
    /** Approvals that wait for an answer, oldest first. */
    readonly 'pobbin/pending': Call<None, readonly PendingAsk[]>
    /** The page listens to the assistant's events: from now on the agent's tool calls reach it. */
    readonly 'pobbin/ready': Call<None, None>
    readonly 'pobbin/guideline': Call<GuidelineChoice, GuidelineCheck>
    readonly 'pobbin/presets/get': Call<
      None,
      { readonly account: string; readonly doc: PresetDocument | null; readonly updatedAt: string | null }
    >
  }
  readonly account: {
    readonly 'claude/install': Call<
      None,
      { readonly installed: true; readonly path: string; readonly version: string | null }
    >
    readonly 'claude/login': Call<None, { readonly terminal: true; readonly alreadyOpen?: true }>
    readonly 'claude/logout': Call<None, { readonly signedIn: boolean | null }>
  }
  readonly work: {
    readonly 'thread/start': Call<
      GuidelineChoice & { readonly model?: string; readonly effort?: string; readonly prodPreset?: string },
      OpenedThread
    >
    readonly 'turn/start': Call<
      OfThread<{
        readonly input: readonly UserInput[]
        readonly model?: string
        readonly effort?: string
        readonly clientUserMessageId?: string
      }>,
      { readonly turn: TurnRecord }
    >
    readonly 'turn/steer': Call<
      OfThread<{
        readonly input: readonly UserInput[]
        readonly expectedTurnId?: string
        readonly clientUserMessageId?: string
      }>,
      { readonly turnId: string }
    >
    readonly 'thread/name/set': Call<OfThread<{ readonly name: string }>, None>
    readonly 'thread/archive': Call<OfThread, None>
    readonly 'thread/unarchive': Call<OfThread, { readonly thread: ThreadView }>
    readonly 'thread/delete': Call<OfThread, None>
    readonly 'pobbin/presets/put': Call<
      { readonly doc: PresetDocument; readonly base: string | null; readonly account: string },
      | { readonly saved: true; readonly updatedAt: string }
      /** Another computer was faster: the account's document as it is now. */
      | { readonly saved: false; readonly doc: PresetDocument | null; readonly updatedAt: string | null }
    >
    readonly 'pobbin/thread/bind': Call<OfThread<{ readonly prodPreset: string }>, { readonly prodPreset: string }>
  }
  readonly stop: {
    readonly 'turn/interrupt': Call<OfThread<{ readonly turnId?: string }>, None>
  }
}

export type AssistantScope = keyof AssistantCalls
export type MethodOf<Scope extends AssistantScope> = keyof AssistantCalls[Scope] & string
export type AssistantMethod = { readonly [Scope in AssistantScope]: MethodOf<Scope> }[AssistantScope]

/** Which calls each scope answers. */
export const hostMethodScopes: { readonly [Scope in AssistantScope]: readonly MethodOf<Scope>[] } = {
  view: [
    'claude/status',
    'claude/usage',
    'model/list',
    'thread/list',
    'thread/read',
    'thread/resume',
    'pobbin/pending',
    'pobbin/ready',
    'pobbin/guideline',
    'pobbin/presets/get',
  ],
  account: ['claude/install', 'claude/login', 'claude/logout'],
  work: [
    'thread/start',
    'turn/start',
    'turn/steer',
    'thread/name/set',
    'thread/archive',
    'thread/unarchive',
    'thread/delete',
    'pobbin/presets/put',
    'pobbin/thread/bind',
  ],
  stop: ['turn/interrupt'],
}

/** Expected failures are answers too. */
export type AgentCallResult<Result = unknown> = { readonly ok: true; readonly result: Result } | AgentCallFailure

export interface AgentCallFailure {
  readonly ok: false
  /** One of `agentErrorCodes`, where the agent's side failed. */
  readonly code: number | null
  readonly reason: string
  readonly message: string
}

type ParamsOf<Scope extends AssistantScope, Method extends keyof AssistantCalls[Scope]> =
  AssistantCalls[Scope][Method] extends Call<infer Params, unknown> ? Params : never
type ResultOf<Scope extends AssistantScope, Method extends keyof AssistantCalls[Scope]> =
  AssistantCalls[Scope][Method] extends Call<unknown, infer Result> ? Result : never

type AskAssistant = (method: string, params?: unknown) => Promise<AgentCallResult>

/** The operations of the service that lead to the assistant, one for each scope. */
export interface AssistantOperations {
  readonly pobbinView: AskAssistant
  readonly pobbinAccount: AskAssistant
  readonly pobbinWork: AskAssistant
  readonly pobbinStop: AskAssistant
}

/** Asks the assistant with the types of the call: `assistantCaller(desktop)('view', 'thread/list', { limit: 100 })`. */
export function assistantCaller(desktop: AssistantOperations) {
  const operations = {
    view: desktop.pobbinView,
    account: desktop.pobbinAccount,
    work: desktop.pobbinWork,
    stop: desktop.pobbinStop,
  }
  return <Scope extends AssistantScope, Method extends MethodOf<Scope>>(
    scope: Scope,
    method: Method,
    params: ParamsOf<Scope, Method>,
  ): Promise<AgentCallResult<ResultOf<Scope, Method>>> =>
    // The service's handlers are held against the same table.
    operations[scope](method, params) as Promise<AgentCallResult<ResultOf<Scope, Method>>>
}
