import type { WorkUnderWayFacts } from '../../../common/longform/work-under-way.ts'
import type { AppWindow } from '../../platform/platform.ts'
import { followPage } from '../../runner/lasting-orders.ts'

type Page = Pick<AppWindow, 'onNavigated'>

interface Work<Facts, Outcome> {
  readonly facts: Facts
  readonly owner: string | null
  readonly outcome: Promise<Outcome>
  /** Whether the page that waits for it is still there. */
  isAwaited: () => boolean
  /** A later page waits for it, which still has to ask for the outcome. */
  isTakenUp: boolean
}

/**
 * Paid work that outlives the page that ordered it. The next page of the same account takes it up here: what is still under
 * way, and what has ended while nobody was there.
 */
export class WorkUnderWay<Facts extends WorkUnderWayFacts, Outcome> {
  readonly #owner: () => string | null
  readonly #works = new Map<string, Work<Facts, Outcome>>()

  constructor(owner: () => string | null) {
    this.#owner = owner
  }

  /** What the user has stopped is over, though it may take a while to end. */
  async follow(window: Page, facts: Facts, outcome: Promise<Outcome>, isStopped = () => false): Promise<Outcome> {
    const isAwaited = followPage(window)
    const work = { facts, owner: this.#owner(), outcome, isAwaited, isTakenUp: false }
    this.#works.set(facts.run_token, work)
    try {
      return await outcome
    } finally {
      if (isStopped() || (!work.isTakenUp && isAwaited())) this.#works.delete(facts.run_token)
    }
  }

  /** A member's work that nobody waits for any more. From now on the asking page does. */
  takeUp(window: Page, member: string): readonly Facts[] {
    const owner = this.#owner()
    const left = [...this.#works.values()].filter(
      (work) => work.facts.member === member && work.owner === owner && !work.isAwaited(),
    )
    for (const work of left) {
      work.isAwaited = followPage(window)
      work.isTakenUp = true
    }
    return left.map(({ facts }) => facts)
  }

  /** What comes of work that was taken up. */
  async outcome(run_token: string): Promise<Outcome> {
    const work = this.#works.get(run_token)
    if (!work) throw new Error('맡긴 일이 이미 끝났어요 — 최근 프로젝트에서 확인해 주세요.')
    try {
      return await work.outcome
    } finally {
      if (work.isAwaited()) this.#works.delete(run_token)
    }
  }
}
