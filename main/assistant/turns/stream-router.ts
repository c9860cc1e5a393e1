/*
 * Reads the agent's messages and calls the matching method of the turn's assembler. Stream events
 * bring text, thinking and tool input in pieces, assistant messages bring the same content whole,
 * and user messages bring the results of tools. The ids of streamed messages are the one state
 * kept here, and they link the first two paths: a message_start has to come before its whole
 * message, or the text would be added twice.
 */
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import type { TurnAssembler } from './turn-assembler.ts'

const text = (value: unknown) => textOrNull(value) ?? ''

/** Sorts what the agent streams during a turn. Texts come piece by piece and then once more, whole. */
export class StreamRouter {
  readonly #turn: TurnAssembler
  /** Messages whose pieces have come. */
  readonly #streamed = new Set<string>()

  constructor(turn: TurnAssembler) {
    this.#turn = turn
  }

  route(message: JsonRecord): void {
    // What a sub-task of the agent says is its own affair.
    if (message.parent_tool_use_id) return
    if (message.type === 'stream_event') this.#piece(recordOf(message.event))
    else if (message.type === 'assistant') this.#whole(recordOf(message.message))
    else if (message.type === 'user') this.#results(message)
  }

  #piece({ type, message, index, content_block, delta }: JsonRecord): void {
    const block = number(index)
    if (type === 'message_start') {
      this.#streamed.add(text(recordOf(message).id))
    } else if (type === 'content_block_start') {
      const { type: kind, id, name } = recordOf(content_block)
      // The block number goes along because later pieces of input carry just that number and not
      // the tool's id.
      if (kind === 'tool_use') this.#turn.toolDraft({ id: text(id), name: text(name), block })
    } else if (type === 'content_block_delta') {
      const piece = recordOf(delta)
      if (piece.type === 'text_delta') this.#turn.text(text(piece.text))
      else if (piece.type === 'thinking_delta') this.#turn.thought(text(piece.thinking), block)
      else if (piece.type === 'input_json_delta') this.#turn.toolDraftInput(block, text(piece.partial_json))
    }
  }

  #whole({ id, content }: JsonRecord): void {
    // This holds back text alone. Tool uses are passed on either way, since the whole message is
    // where their input comes as a finished object.
    const isStreamed = this.#streamed.has(text(id))
    for (const block of listOf(content).filter(isRecord)) {
      if (block.type === 'tool_use') {
        this.#turn.toolStart({ id: text(block.id), name: text(block.name), input: recordOf(block.input) })
      } else if (block.type === 'text' && !isStreamed) {
        this.#turn.text(text(block.text))
      }
    }
  }

  /**
   * A message may hold several results, but tool_use_result belongs to the message, so each result
   * in it is given the same structured value.
   */
  #results(message: JsonRecord): void {
    for (const block of listOf(recordOf(message.message).content).filter(isRecord)) {
      if (block.type !== 'tool_result') continue
      this.#turn.toolResult({
        id: text(block.tool_use_id),
        isError: block.is_error === true,
        content: block.content,
        structured: message.tool_use_result ?? null,
      })
    }
  }
}
