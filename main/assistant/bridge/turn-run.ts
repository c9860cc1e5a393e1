import { randomUUID } from 'node:crypto'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { listOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import type { Timer } from '../../../common/races.ts'
import { describeClaudeFailure } from '../turns/failure-text.ts'
import { StreamRouter } from '../turns/stream-router.ts'
import { type AssemblerOptions, TurnAssembler } from '../turns/turn-assembler.ts'

/** A turn while it runs. */
export class TurnRun {
  readonly id: string
  readonly assembler: TurnAssembler
  readonly router: StreamRouter
  /** Names of the messages that the agent has yet to answer, oldest first. */
  readonly #pending: string[] = []
  /** Give up each question that waits for the user. */
  readonly cancellers = new Set<() => void>()
  interrupted = false
  /** Ends the turn when the agent doesn't. */
  stopTimer: Timer | null = null
  saveTimer: Timer | null = null

  constructor(options: Omit<AssemblerOptions, 'turnId'>) {
    this.id = `${options.threadId.slice('claude-'.length, 'claude-'.length + 8)}-${randomUUID()}`
    this.assembler = new TurnAssembler({ ...options, turnId: this.id })
    this.router = new StreamRouter(this.assembler)
  }

  /** A message is on its way to the agent. Returns the name by which its answer will call it. */
  expectAnswer(): string {
    const message = randomUUID()
    this.#pending.push(message)
    return message
  }

  /** False when nobody waited for that one. */
  dropPending(message: string): boolean {
    const index = this.#pending.indexOf(message)
    if (index >= 0) this.#pending.splice(index, 1)
    return index >= 0
  }

  get answersAll(): boolean {
    return this.#pending.length === 0
  }

  /** A result answers the messages that it names, else the oldest. */
  noteResult(result: JsonRecord): void {
    const single = textOrNull(result.user_message_uuid)
    const named = Array.isArray(result.user_message_uuids) ? textsOf(result.user_message_uuids) : single ? [single] : []
    const known = named.filter((message) => this.dropPending(message))
    if (known.length === 0) this.#pending.shift()
  }
}

export type TurnEnd = 'completed' | 'interrupted' | 'failed'

export function turnOutcome(result: JsonRecord, interrupted: boolean): TurnEnd {
  if (interrupted || /abort|interrupt|cancel/i.test(textOrNull(result.terminal_reason) ?? '')) return 'interrupted'
  return result.subtype === 'success' && result.is_error !== true ? 'completed' : 'failed'
}

/** Why the agent could not answer, for the user. */
export function resultFailure(result: JsonRecord): string {
  const errors = textsOf(listOf(result.errors)).filter((error) => !error.startsWith('[ede_diagnostic]'))
  return describeClaudeFailure(errors.join(' ') || textOrNull(result.result) || textOrNull(result.subtype) || '')
}
