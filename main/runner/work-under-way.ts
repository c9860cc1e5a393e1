import { followPage, type Page } from './lasting-orders.ts'

interface Work<Facts, Outcome> {
  /** The member or project that it is for, as whoever asks names it. */
  readonly whose: string
  readonly facts: Facts
  readonly outcome: Promise<Outcome>
  /** Whether the page that waits for it is still there. */
  isAwaited: () => boolean
  /** A later page waits for it, which still has to ask for the outcome. */
  isTakenUp: boolean
  /** Called once no page has to hear of it any more. */
  readonly onTold?: () => void
}

/**
 * Paid work that outlives the page that ordered it. The next page finds here what is still under way, and what has ended
 * while nobody was there. Its facts are all that a page needs to show it.
 */
export class WorkUnderWay<Facts extends { readonly run_token: string }, Outcome> {
  readonly #works = new Map<string, Work<Facts, Outcome>>()

  /** `isSettled` tells of an end that no later page has to hear of, such as the user's own stop. */
  async follow<Own extends Outcome>(
    window: Page,
    order: Pick<Work<Facts, Outcome>, 'whose' | 'facts' | 'onTold'>,
    outcome: Promise<Own>,
    isSettled: (hasFailed: boolean) => boolean = () => false,
  ): Promise<Own> {
    const work: Work<Facts, Outcome> = { ...order, outcome, isAwaited: followPage(window), isTakenUp: false }
    this.#works.set(order.facts.run_token, work)
    let hasFailed = true
    try {
      const made = await outcome
      hasFailed = false
      return made
    } finally {
      if (isSettled(hasFailed) || (!work.isTakenUp && work.isAwaited())) this.#forget(work)
    }
  }

  /** All of it, whoever waits for it. */
  of(whose: string): readonly Facts[] {
    return [...this.#works.values()].filter((work) => work.whose === whose).map(({ facts }) => facts)
  }

  /** What nobody waits for any more. From now on the asking page does. */
  takeUp(window: Page, whose: string): readonly Facts[] {
    const left = [...this.#works.values()].filter((work) => work.whose === whose && !work.isAwaited())
    for (const work of left) {
      work.isAwaited = followPage(window)
      work.isTakenUp = true
    }
    return left.map(({ facts }) => facts)
  }

  /** What comes of work that another page has ordered. It is told once; null when nothing is known of it any more. */
  async outcome(window: Page, run_token: string): Promise<Outcome | null> {
    const work = this.#works.get(run_token)
    if (!work) return null
    work.isAwaited = followPage(window)
    try {
      return await work.outcome
    } finally {
      if (work.isAwaited()) this.#forget(work)
    }
  }

  #forget({ facts, onTold }: Work<Facts, Outcome>): void {
    this.#works.delete(facts.run_token)
    onTold?.()
  }
}
