/** Names the running jobs of each staff member, so that they can be told apart in progress news and cancelled. */
export class RunTokenTracker {
  readonly #now: () => number
  readonly #live = new Map<string, { readonly member: string; cancelled: boolean }>()
  #count = 0

  constructor(now: () => number) {
    this.#now = now
  }

  /** Runs the member's job under a token of its own, which lives as long as the job. */
  async run<T>(member: string, job: (token: string, wasCancelled: () => boolean) => Promise<T>): Promise<T> {
    this.#count += 1
    const token = `rmx-${this.#now()}-${this.#count}`
    const entry = { member, cancelled: false }
    this.#live.set(token, entry)
    try {
      return await job(token, () => entry.cancelled)
    } finally {
      this.#live.delete(token)
    }
  }

  /** Whose job runs under the token. */
  memberOf(token: string): string | undefined {
    return this.#live.get(token)?.member
  }

  /** Marks every running job of the member as cancelled and gives their tokens. */
  cancel(member: string): readonly string[] {
    const own = [...this.#live].filter(([, entry]) => entry.member === member)
    for (const [, entry] of own) entry.cancelled = true
    return own.map(([token]) => token)
  }
}
