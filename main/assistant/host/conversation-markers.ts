import type { ConversationMarker } from '../../../common/assistant/assistant-events.ts'
import { isRecord, textOrNull } from '../../../common/json-fields.ts'
import { type Timers, withinLimit } from '../../../common/races.ts'
import { readConversationMarker } from '../guideline/conversation-marker.ts'

/** A drive that doesn't answer must not keep the list of conversations from the screen. */
const readLimitMs = 1_000

/** What conversations were opened with. Read once from their folders, however long the list is. */
export class ConversationMarkers {
  readonly #timers: Timers
  /** Null for a folder without a marker. */
  readonly #known = new Map<string, ConversationMarker | null>()

  constructor(timers: Timers) {
    this.#timers = timers
  }

  known(folder: string): ConversationMarker | null {
    return this.#known.get(folder) ?? null
  }

  set(folder: string, marker: ConversationMarker): void {
    this.#known.set(folder, marker)
  }

  forget(folder: string): void {
    this.#known.delete(folder)
  }

  async of(folder: string): Promise<ConversationMarker | null> {
    const known = this.#known.get(folder)
    if (known !== undefined) return known
    const marker = await withinLimit(readConversationMarker(folder), readLimitMs, undefined, this.#timers)
    // Whoever has written one meanwhile knows better.
    if (marker !== undefined && !this.#known.has(folder)) this.#known.set(folder, marker)
    return this.known(folder)
  }

  /** A thread as the bridge shows it, with what its conversation was opened with. */
  async decorated(thread: unknown): Promise<unknown> {
    const folder = isRecord(thread) ? textOrNull(thread.cwd) : null
    return isRecord(thread) && folder ? withMarker(thread, await this.of(folder)) : thread
  }
}

export function withMarker<Thread extends object>(thread: Thread, marker: ConversationMarker | null): Thread {
  const { preset = null, prodPreset = null } = marker ?? {}
  return { ...thread, ...(preset && { preset }), ...(prodPreset && { prodPreset }) }
}
