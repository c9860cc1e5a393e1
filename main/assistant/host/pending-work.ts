import { randomUUID } from 'node:crypto'
import type { ToolCall, ToolReply } from '../../../common/assistant/app-tools.ts'
import type {
  ApprovalDecision,
  ApprovalRequest,
  AssistantEvent,
  PendingAsk,
} from '../../../common/assistant/assistant-events.ts'
import { messageOf } from '../../../common/error-message.ts'

type Send = (event: AssistantEvent) => void

/** The agent's questions to the user that have no answer yet. The page may come and go meanwhile. */
export class PendingAsks {
  readonly #send: Send
  readonly #asks = new Map<
    string,
    { readonly ask: PendingAsk; readonly resolve: (decision: ApprovalDecision) => void }
  >()

  constructor(send: Send) {
    this.#send = send
  }

  /** Oldest first. */
  list(): readonly PendingAsk[] {
    return [...this.#asks.values()].map(({ ask }) => ask)
  }

  /** Until it is answered, or the signal says that the agent no longer wants to know. */
  add(request: ApprovalRequest, signal: AbortSignal): Promise<{ readonly decision: ApprovalDecision }> {
    return new Promise((resolve) => {
      const ask = { id: randomUUID(), ...request }
      this.#asks.set(ask.id, { ask, resolve: (decision) => resolve({ decision }) })
      signal.addEventListener('abort', () => this.settle(ask.id, 'cancel'), { once: true })
      this.#send({ type: 'ask', ...ask })
    })
  }

  /** False when nobody waits for that answer. */
  settle(id: string, decision: ApprovalDecision): boolean {
    const pending = this.#asks.get(id)
    if (!pending) return false
    this.#asks.delete(id)
    pending.resolve(decision)
    this.#send({ type: 'askDone', id })
    return true
  }

  /** Of one conversation, or of all. */
  cancel(threadId?: string): void {
    for (const { id, params } of this.list()) {
      if (threadId === undefined || params.threadId === threadId) this.settle(id, 'cancel')
    }
  }
}

interface PendingTool {
  readonly threadId: string
  readonly finish: (reply: ToolReply) => void
}

/** Calls of the application's tools that the page is carrying out. */
export class PendingTools {
  readonly #send: Send
  readonly #tools = new Map<string, PendingTool>()

  constructor(send: Send) {
    this.#send = send
  }

  /**
   * Has the page carry out a call, once it is clear what for. The first end counts: the page's reply, or the reason why
   * nobody waits for it any more, which may come while the call is still being prepared.
   */
  add(
    threadId: string,
    signal: AbortSignal,
    prepare: () => Promise<Omit<ToolCall, 'id' | 'threadId'> | ToolReply>,
  ): Promise<ToolReply> {
    const id = randomUUID()
    return new Promise((resolve) => {
      const cancel = () => this.#withdraw(id, '멈췄어요.')
      const finish = (reply: ToolReply) => {
        this.#tools.delete(id)
        signal.removeEventListener('abort', cancel)
        resolve(reply)
      }
      this.#tools.set(id, { threadId, finish })
      signal.addEventListener('abort', cancel, { once: true })
      prepare()
        .then((call) => {
          if (!this.#tools.has(id)) return
          if ('text' in call) finish(call)
          else this.#send({ type: 'tool', id, threadId, ...call })
        })
        .catch((error: unknown) => finish(refusal(`앱 도구가 막혔어요 — ${messageOf(error)}`)))
    })
  }

  reply(id: string, reply: ToolReply): boolean {
    const tool = this.#tools.get(id)
    tool?.finish(reply)
    return tool !== undefined
  }

  /** The turn is over, and the page must stop what it does for it. */
  withdrawOf(threadId: string, reason: string): void {
    for (const [id, tool] of [...this.#tools]) if (tool.threadId === threadId) this.#withdraw(id, reason)
  }

  /** There is no page that could be told. Returns the ids of the calls that it was carrying out. */
  dropAll(reason: string): readonly string[] {
    const dropped = [...this.#tools]
    for (const [, { finish }] of dropped) finish(refusal(reason))
    return dropped.map(([id]) => id)
  }

  #withdraw(id: string, reason: string): void {
    if (this.reply(id, refusal(reason))) this.#send({ type: 'toolCancel', id })
  }
}

export const refusal = (text: string): ToolReply => ({ text, isError: true })
