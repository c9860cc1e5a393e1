/*
 * Collects what happens in one turn into a list of items and emits a notification for the steps
 * along the way. Text and thinking grow in the last item until something else begins; tools may
 * overlap, so they are found by the agent's id through a map that holds their place in the list. A
 * tool goes from draft to whole input to ended, and may skip the draft. finish closes all that is
 * still open and fixes the record, after which further text, thinking and tool starts are ignored.
 */
import type { ApprovalRequest, EmitNotification } from '../../../common/assistant/assistant-events.ts'
import type {
  AgentMessageItem,
  ReasoningItem,
  ThreadItem,
  ToolItem,
  TurnError,
  TurnRecord,
  TurnStatus,
  UserInput,
} from '../../../common/assistant/thread-records.ts'
import { endedTool, type ToolEnd } from './tool-end.ts'
import { draftTarget, toolResultText } from './tool-input.ts'
import { type ToolUse, toolItem } from './tool-items.ts'

export interface AssemblerOptions {
  readonly threadId: string
  readonly turnId: string
  /** The conversation's folder. */
  readonly cwd: string
  readonly emit: EmitNotification
  /**
   * In milliseconds; the record divides by 1,000 where it needs seconds.
   */
  readonly now: () => number
}

/**
 * The id is the agent's own for this use of the tool. The item that is shown gets another one from
 * #nextId.
 */
export interface ToolRequest extends ToolUse {
  readonly id: string
}

/**
 * Unlike items, an entry is changed in place; it stays inside the assembler and is not emitted.
 */
interface ToolEntry {
  name: string
  /** Place of its item in the turn. */
  readonly index: number
  startedAt: number
  done: boolean
  /**
   * Null once the whole input is known or the tool has ended. The block ties pieces to this tool,
   * the input gathers them, and emittedAt is the time of the last announcement.
   */
  draft: { readonly block: number; input: string; emittedAt: number } | null
}

/** A tool whose input the agent is still writing is announced anew at most this often. */
const draftPeriodMs = 800

/**
 * Makes the items of one turn out of what the agent says and does, and tells of each step. An item is replaced when it
 * changes and never changed in place, so what was told stays as it was.
 */
export class TurnAssembler {
  readonly #options: AssemblerOptions
  readonly #startedAt: number
  readonly #items: ThreadItem[] = []
  /**
   * Keyed by the agent's id for the tool use, and kept after the tool has ended, so a repeated id
   * is recognised.
   */
  readonly #tools = new Map<string, ToolEntry>()
  /** The text that still grows; always the last item. `block` is the agent's number for a part of its thinking. */
  #open: { readonly type: 'agentMessage' | 'reasoning'; block: number | null } | null = null
  #final: TurnRecord | null = null

  constructor(options: AssemblerOptions) {
    this.#options = options
    this.#startedAt = options.now()
  }

  get finished(): boolean {
    return this.#final !== null
  }

  /**
   * During a turn this is a snapshot: the list is copied, so later items don't show up in it.
   */
  turn(): TurnRecord {
    return this.#final ?? this.#record('inProgress', null)
  }

  userMessage(content: readonly UserInput[], clientId: string | null = null): void {
    this.#closeText('commentary')
    // A user's message is whole from the start, so it is told as started and completed at once.
    this.#complete(this.#add({ type: 'userMessage', id: this.#nextId(), clientId, content }))
  }

  text(delta: string): void {
    if (this.finished || delta === '') return
    // Thinking that is still open is closed by this too, so text after it begins a new item.
    if (this.#open?.type !== 'agentMessage') {
      this.#openText({ type: 'agentMessage', id: this.#nextId(), text: '', phase: null })
    }
    const item = this.#items.at(-1)
    if (item?.type !== 'agentMessage') return
    this.#items[this.#items.length - 1] = { ...item, text: item.text + delta }
    this.#options.emit('item/agentMessage/delta', { ...this.#ids(), itemId: item.id, delta })
  }

  thought(delta: string, block = 0): void {
    if (this.finished || delta === '') return
    if (this.#open?.type !== 'reasoning') {
      this.#openText({ type: 'reasoning', id: this.#nextId(), summary: [], content: [] })
    }
    const item = this.#items.at(-1)
    if (item?.type !== 'reasoning' || !this.#open) return
    const { emit } = this.#options
    let summary = item.summary
    // A new block begins a new part of the summary; pieces of the same block are added to the last
    // one. Blocks 0, 0, 1 give the part indexes 0, 0, 1. A fresh item has no block yet, so its
    // first piece opens part 0.
    if (this.#open.block !== block || summary.length === 0) {
      this.#open.block = block
      summary = [...summary, '']
      const summaryIndex = summary.length - 1
      emit('item/reasoning/summaryPartAdded', { ...this.#ids(), itemId: item.id, summaryIndex })
    }
    const summaryIndex = summary.length - 1
    // The copy made by with() leaves the summary in items that were already handed out untouched.
    this.#items[this.#items.length - 1] = { ...item, summary: summary.with(summaryIndex, summary.at(-1) + delta) }
    emit('item/reasoning/summaryTextDelta', { ...this.#ids(), itemId: item.id, delta, summaryIndex })
  }

  /** The agent begins to write what a tool is to do. */
  toolDraft({ id, name, block }: { readonly id: string; readonly name: string; readonly block: number }): void {
    // A known id is passed over, as a new entry would lose the place of the item that is already
    // there.
    if (this.finished || !id || !name || this.#tools.has(id)) return
    this.#startTool({ id, name, input: {} }, block)
  }

  toolDraftInput(block: number, piece: string): void {
    // An earlier one may stand where a message broke off and came anew.
    const entry = [...this.#tools.values()].findLast(({ draft }) => draft?.block === block)
    const item = entry && this.#toolItem(entry)
    if (this.finished || !entry?.draft || !item || piece === '') return
    const { draft } = entry
    draft.input += piece
    // Once found, the name stays, and the growing input is no longer searched for it.
    const target = item.quDraft?.target ?? draftTarget(draft.input)
    this.#items[entry.index] = { ...item, quDraft: { chars: draft.input.length, target } }
    const now = this.#options.now()
    // The item above is already up to date; just the telling waits. What was held back goes out
    // with the next announcement or with the whole input.
    if (now - draft.emittedAt < draftPeriodMs) return
    draft.emittedAt = now
    // Sends the time at which the tool began, not the present time, so repeated starts agree.
    this.#announce(entry.index, entry.startedAt)
  }

  /** What the tool is to do is known whole. */
  toolStart(request: ToolRequest): void {
    if (this.finished || !request.id) return
    // May be called twice for one tool, by permission and by the agent's whole message. The first
    // call starts or fills the item, and a later one finds an entry without a draft and does
    // nothing.
    const entry = this.#tools.get(request.id)
    if (!entry) this.#startTool(request)
    else if (entry.draft) this.#promote(entry, request)
  }

  toolResult(result: {
    readonly id: string
    readonly isError: boolean
    readonly content: unknown
    readonly structured: unknown
  }): void {
    const { id, isError, content, structured } = result
    // An id that was not started finds no entry, and #endTool then does nothing.
    this.#endTool(this.#tools.get(id), isError ? 'failed' : 'completed', toolResultText(content), structured)
  }

  declined(id: string): void {
    this.#endTool(this.#tools.get(id), 'declined')
  }

  /** What the user is asked before the tool may run. */
  permission(request: ToolRequest & { readonly reason: string | null }): ApprovalRequest {
    // Makes sure that the item is in the list before the question refers to it.
    this.toolStart(request)
    const entry = this.#tools.get(request.id)
    const item = entry ? this.#toolItem(entry) : null
    // There is no entry when the turn is over or the id is empty. The item is then built just for
    // the question, under the request's own id, and not added to the turn.
    const asked = item ?? toolItem(request.id, request, this.#options.cwd)
    const ids = { ...this.#ids(), itemId: asked.id }
    if (asked.type === 'fileChange') {
      return {
        method: 'item/fileChange/requestApproval',
        params: { ...ids, reason: request.reason, grantRoot: null },
      }
    }
    // Web searches and other tools are asked about as commands too, with a usual reason in place
    // of a missing one and without command actions.
    const isCommand = asked.type === 'commandExecution'
    return {
      method: 'item/commandExecution/requestApproval',
      params: {
        ...ids,
        startedAtMs: entry?.startedAt ?? this.#options.now(),
        reason: request.reason ?? (isCommand ? null : usualReason),
        command: askedCommand(asked, request.name),
        cwd: this.#options.cwd,
        commandActions: isCommand ? asked.commandActions : null,
      },
    }
  }

  /** Ends the turn, once: whoever comes later gets the same turn. */
  finish(status: Exclude<TurnStatus, 'inProgress'>, error: TurnError | null = null): TurnRecord {
    if (this.#final) return this.#final
    this.#closeText(status === 'completed' ? 'final_answer' : 'commentary')
    // Tools without a result end the way the turn does; those already done are skipped by
    // #endTool. This has to come before the record is made, which copies the items.
    for (const entry of this.#tools.values()) this.#endTool(entry, status === 'completed' ? 'completed' : 'failed')
    this.#final = this.#record(status, error)
    const { threadId, emit } = this.#options
    // The items are left out here because they were told one by one; the caller gets them in the
    // returned record.
    emit('turn/completed', { threadId, turn: { ...this.#final, items: [] } })
    return this.#final
  }

  /**
   * Start and end are whole seconds, the duration is in milliseconds: from 10,000 to 10,040 gives
   * 10, 10 and 40. Should the clock run backwards, the duration stays at 0.
   */
  #record(status: TurnStatus, error: TurnError | null): TurnRecord {
    const now = status === 'inProgress' ? null : this.#options.now()
    return {
      id: this.#options.turnId,
      items: [...this.#items],
      status,
      error,
      startedAt: Math.floor(this.#startedAt / 1_000),
      completedAt: now === null ? null : Math.floor(now / 1_000),
      durationMs: now === null ? null : Math.max(0, now - this.#startedAt),
    }
  }

  #ids() {
    const { threadId, turnId } = this.#options
    return { threadId, turnId }
  }

  /**
   * Counts from the length of the list, which doesn't shrink, so ids don't repeat. It must be
   * called before the new item is added.
   */
  #nextId(): string {
    return `${this.#options.turnId}-i${this.#items.length + 1}`
  }

  #toolItem({ index }: ToolEntry): ToolItem | null {
    const item = this.#items[index]
    return item && isTool(item) ? item : null
  }

  #add(item: ThreadItem): number {
    const index = this.#items.push(item) - 1
    this.#announce(index, this.#options.now())
    return index
  }

  #announce(index: number, startedAtMs: number): void {
    const item = this.#items[index]
    if (item) this.#options.emit('item/started', { ...this.#ids(), item, startedAtMs })
  }

  #complete(index: number): void {
    const item = this.#items[index]
    if (item) this.#options.emit('item/completed', { ...this.#ids(), item, completedAtMs: this.#options.now() })
  }

  #openText(item: AgentMessageItem | ReasoningItem): void {
    // Has to come before the new item is added, since #closeText takes the last item for the open
    // one.
    this.#closeText('commentary')
    this.#add(item)
    this.#open = { type: item.type, block: null }
  }

  #closeText(phase: 'commentary' | 'final_answer'): void {
    if (!this.#open) return
    this.#open = null
    const index = this.#items.length - 1
    const item = this.#items[index]
    // Just answers have a phase, and it is known only now: text followed by more work is
    // commentary, text that ends a completed turn is the final answer.
    if (item?.type === 'agentMessage') this.#items[index] = { ...item, phase }
    this.#complete(index)
  }

  #startTool(request: ToolRequest, block: number | null = null): void {
    this.#closeText('commentary')
    const now = this.#options.now()
    const item = toolItem(this.#nextId(), request, this.#options.cwd)
    const draft = block === null ? null : { block, input: '', emittedAt: now }
    // The place that #add is about to fill; nothing may be added between here and there.
    const index = this.#items.length
    this.#tools.set(request.id, { name: request.name, index, startedAt: now, done: false, draft })
    this.#add(draft ? { ...item, quDraft: { chars: 0, target: null } } : item)
  }

  /**
   * Puts the whole input in place of the draft, under the same id and at the same place. The start
   * time is set anew, so the duration leaves out the time spent writing the input.
   */
  #promote(entry: ToolEntry, request: ToolRequest): void {
    const id = this.#items[entry.index]?.id
    if (id === undefined) return
    entry.draft = null
    entry.name = request.name
    entry.startedAt = this.#options.now()
    this.#items[entry.index] = toolItem(id, request, this.#options.cwd)
    this.#announce(entry.index, entry.startedAt)
  }

  #endTool(entry: ToolEntry | undefined, status: ToolEnd['status'], text = '', structured: unknown = null): void {
    const item = entry && this.#toolItem(entry)
    // The first ending counts: a result that comes after a refusal changes nothing.
    if (!entry || entry.done || !item) return
    entry.done = true
    entry.draft = null
    const durationMs = Math.max(0, this.#options.now() - entry.startedAt)
    this.#items[entry.index] = endedTool(item, { status, durationMs, text, structured })
    this.#complete(entry.index)
  }
}

const usualReason = 'Claude가 이 도구를 쓰려고 해요.'

/**
 * Tells tools by what they are not, so a new kind of item that is no tool has to be added to this
 * list.
 */
function isTool(item: ThreadItem): item is ToolItem {
  return !['userMessage', 'agentMessage', 'reasoning'].includes(item.type)
}

/**
 * A call of tool "open" on server "tlw" reads "tlw · open". Web tools show their name with the
 * query or the page's address, and the trim removes the space left when both are missing.
 */
function askedCommand(item: Exclude<ToolItem, { type: 'fileChange' }>, name: string): string {
  if (item.type === 'commandExecution') return item.command
  if (item.type === 'mcpToolCall') return `${item.server} · ${item.tool}`
  const target = item.query || (item.action.type === 'openPage' ? item.action.url : null)
  return `${name} ${target ?? ''}`.trim()
}
