import { randomUUID } from 'node:crypto'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { listOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { Generation, type Timer } from '../../../common/races.ts'
import type { ContentBlock } from '../turns/input-blocks.ts'
import { StreamRouter } from '../turns/stream-router.ts'
import { type AssemblerOptions, TurnAssembler } from '../turns/turn-assembler.ts'

export interface SentMessage {
  /** The agent's answer names the message by it. */
  readonly id: string
  readonly blocks: readonly ContentBlock[]
}

/** A turn while it runs. */
export class TurnRun {
  readonly id: string
  readonly assembler: TurnAssembler
  readonly router: StreamRouter
  /** Messages that the agent has yet to answer, oldest first. */
  readonly #pending: SentMessage[] = []
  /** What waits for the user's word, by the agent's name for it. */
  readonly #questions = new Map<string, AbortController>()
  /** Starts of the agent program for this turn. */
  readonly starts = new Generation()
  /** Starts the program without the conversation that it was to go on with. Null where there is none, or no more. */
  beginAnew: (() => Promise<void>) | null = null
  /** The program is still being started, and gets every message that waits as soon as it can read. */
  isStarting = false
  interrupted = false
  /** Ends the turn when the agent doesn't. */
  stopTimer: Timer | null = null
  saveTimer: Timer | null = null

  constructor(options: Omit<AssemblerOptions, 'turnId'>) {
    this.id = `${options.threadId.slice('claude-'.length, 'claude-'.length + 8)}-${randomUUID()}`
    this.assembler = new TurnAssembler({ ...options, turnId: this.id })
    this.router = new StreamRouter(this.assembler)
  }

  /** A message is on its way to the agent. */
  expectAnswer(blocks: readonly ContentBlock[]): SentMessage {
    const message = { id: randomUUID(), blocks }
    this.#pending.push(message)
    return message
  }

  /** False when nobody waited for that one. */
  dropPending(message: string): boolean {
    const index = this.#pending.findIndex(({ id }) => id === message)
    if (index >= 0) this.#pending.splice(index, 1)
    return index >= 0
  }

  get unanswered(): readonly SentMessage[] {
    return this.#pending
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

  get waitsForUser(): boolean {
    return this.#questions.size > 0
  }

  /** Asks the user for as long as somebody wants to know. Null when the agent has taken the question back. */
  async question(
    id: string,
    ask: (signal: AbortSignal) => Promise<{ readonly decision?: unknown }>,
  ): Promise<{ readonly decision?: unknown } | null> {
    const end = new AbortController()
    this.#questions.set(id, end)
    const { promise: ended, resolve } = Promise.withResolvers<{ readonly decision: 'cancel' }>()
    end.signal.addEventListener('abort', () => resolve({ decision: 'cancel' }))
    const answer = await Promise.race([ended, ask(end.signal).catch(() => ({ decision: 'cancel' }))])
    this.#questions.delete(id)
    return end.signal.reason === takenBack ? null : answer
  }

  takeBackQuestion(id: string): void {
    this.#questions.get(id)?.abort(takenBack)
  }

  endQuestions(): void {
    for (const question of this.#questions.values()) question.abort()
  }
}

const takenBack = 'taken back'

export type TurnEnd = 'completed' | 'interrupted' | 'failed'

export function turnOutcome(result: JsonRecord, interrupted: boolean): TurnEnd {
  if (interrupted || /abort|interrupt|cancel/i.test(textOrNull(result.terminal_reason) ?? '')) return 'interrupted'
  return result.subtype === 'success' && result.is_error !== true ? 'completed' : 'failed'
}

/** Why the agent could not answer, in its own words. */
export function resultComplaint(result: JsonRecord): string {
  const errors = textsOf(listOf(result.errors)).filter((error) => !error.startsWith('[ede_diagnostic]'))
  return errors.join(' ') || textOrNull(result.result) || textOrNull(result.subtype) || ''
}
