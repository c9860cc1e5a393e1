/** What the assistant knows of the agent program: whether it is there, who is signed in to it, its models and limits. */

export const effortLevels = ['default', 'low', 'medium', 'high', 'xhigh', 'max'] as const

export const modelIdPrefix = 'claude:'
/** "claude:" and the agent's own name for a model. */
export const modelIdPattern = /^claude:[A-Za-z0-9._[\]-]{1,80}$/

export interface AgentModel {
  readonly id: string
  readonly model: string
  readonly displayName: string
  readonly description: string
  readonly hidden: false
  readonly isDefault: boolean
  readonly defaultReasoningEffort: string
  readonly supportedReasoningEfforts: readonly { readonly reasoningEffort: string; readonly description: '' }[]
  readonly provider: 'claude'
}

export interface ClaudeAccount {
  readonly authMethod: string | null
  readonly apiProvider: string | null
  readonly subscriptionType: string | null
  readonly email: string | null
}

/** Where the agent program was found. */
export type ClaudeSource = 'environment' | 'app' | 'app-previous' | 'official' | 'path'

export interface ClaudeStatus {
  /** Installed and signed in. */
  readonly ready: boolean
  readonly installed: boolean
  /** Null when it could not be told. */
  readonly signedIn: boolean | null
  readonly account: ClaudeAccount | null
  readonly path: string | null
  readonly source: ClaudeSource | null
  /** Stored conversations. */
  readonly threads: number
}

export interface UsageWindow {
  readonly id: string
  /** From 0 to 100. */
  readonly utilization: number
  /** ISO 8601. */
  readonly resetsAt: string | null
}

export interface ExtraUsage {
  readonly enabled: boolean
  readonly limit: number | null
  readonly used: number | null
  readonly utilization: number | null
  readonly currency: string
  readonly decimals: number
  /** Why it is switched off. */
  readonly reason: string | null
  readonly spendLimitReached: boolean
  readonly everEnabled: boolean
}

export interface UsageSnapshot {
  readonly available: boolean
  readonly subscriptionType: string | null
  readonly windows: readonly UsageWindow[]
  readonly extra: ExtraUsage | null
}

/** `code` of a call that failed on the agent's side. */
export const agentErrorCodes = {
  unknownMethod: -32601,
  badRequest: -32602,
  /** The agent program is missing. */
  setupRequired: -32020,
  /** Nobody is signed in to it. */
  authRequired: -32021,
  unavailable: -32022,
  downloadFailed: -32023,
  installFailed: -32024,
} as const
