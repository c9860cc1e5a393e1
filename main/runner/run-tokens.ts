/**
 * Names the running jobs of each staff member, so that they can be told apart in progress news and cancelled. A token
 * lives from `begin` to `end`; cancelling only marks it.
 */
export class RunTokenTracker {
  readonly #now: () => number
  readonly #prefix: string
  readonly #liveByMember = new Map<string, Set<string>>()
  readonly #cancelled = new Set<string>()
  #count = 0

  constructor(now: () => number, prefix = 'rmx') {
    this.#now = now
    this.#prefix = prefix
  }

  begin(member: string): string {
    this.#count += 1
    const token = `${this.#prefix}-${this.#now()}-${this.#count}`
    const live = this.#liveByMember.get(member) ?? new Set()
    this.#liveByMember.set(member, live.add(token))
    return token
  }

  end(member: string, token: string): void {
    this.#cancelled.delete(token)
    const live = this.#liveByMember.get(member)
    live?.delete(token)
    if (live?.size === 0) this.#liveByMember.delete(member)
  }

  /** Marks every running job of the member as cancelled and gives their tokens. */
  cancel(member: string): readonly string[] {
    const tokens = [...(this.#liveByMember.get(member) ?? [])]
    for (const token of tokens) this.#cancelled.add(token)
    return tokens
  }

  wasCancelled(token: string): boolean {
    return this.#cancelled.has(token)
  }
}
