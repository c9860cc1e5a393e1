import type { AppWindow } from '../platform/platform.ts'
import type { OrderedRun } from './run-tokens.ts'

export type Page = Pick<AppWindow, 'onNavigated' | 'onPageGone' | 'onDisconnected' | 'onClosed'>

interface Order<Answer> {
  readonly answer: Promise<Answer>
  /** Whether a page that is still there waits for it. */
  isAwaited: () => boolean
  /** The runner does the work under this one, whoever joins it. */
  readonly run: OrderedRun
}

/** For work that nobody can stop. */
const unstoppable: OrderedRun = { token: '', isStopped: () => false, join() {} }

/**
 * Paid orders, which outlast the page that gave them. One that was loaded anew orders the same again: it joins what is
 * still under way, or gets what came of it meanwhile, so that nothing is made and paid for twice.
 */
export class LastingOrders<Answer> {
  readonly #underWay = new Map<string, Order<Answer>>()
  /** Answers that nobody was there to take. */
  readonly #untaken = new Map<string, Answer>()
  readonly #isStillThere: (answer: Answer) => Promise<boolean>

  /** An answer whose files the user has deleted since is no longer handed over: the order is carried out anew. */
  constructor(isStillThere: (answer: Answer) => Promise<boolean> = async () => true) {
    this.#isStillThere = isStillThere
  }

  /** The key says all that the answer depends on. An order that the user has stopped is given anew, though it may still end. */
  async run(window: Page, key: string, work: () => Promise<Answer>, run = unstoppable): Promise<Answer> {
    const untaken = this.#untaken.get(key)
    if (untaken !== undefined && !(await this.#isStillThere(untaken))) this.#untaken.delete(key)
    const known = this.#join(window, key, run)
    if (known) return known
    const order: Order<Answer> = { answer: work(), isAwaited: followPage(window), run }
    this.#underWay.set(key, order)
    try {
      const answer = await order.answer
      if (!order.isAwaited()) this.#untaken.set(key, answer)
      return answer
    } finally {
      if (this.#underWay.get(key) === order) this.#underWay.delete(key)
    }
  }

  /** The page waits for the order no more. What still comes of it has been paid for, and is there for the next one. */
  forgo(key: string): void {
    const order = this.#underWay.get(key)
    if (order) order.isAwaited = () => false
  }

  /** Whether an order was left behind by its page, with its answer or still under way. */
  isLeft(key: string): boolean {
    const order = this.#underWay.get(key)
    return this.#untaken.has(key) || (order !== undefined && !order.run.isStopped() && !order.isAwaited())
  }

  /** What comes of an order that was left behind; null when there is none. */
  takeLeft(window: Page, key: string): Promise<Answer> | null {
    return this.isLeft(key) ? this.#join(window, key) : null
  }

  #join(window: Page, key: string, run = unstoppable): Promise<Answer> | null {
    const untaken = this.#untaken.get(key)
    if (untaken !== undefined) {
      this.#untaken.delete(key)
      return Promise.resolve(untaken)
    }
    const order = this.#underWay.get(key)
    if (!order || order.run.isStopped()) return null
    order.isAwaited = followPage(window)
    run.join(order.run.token)
    return order.answer
  }
}

/** How often each window has lost its page. */
const pages = new WeakMap<Page, { losses: number }>()

/**
 * Tells whether the window's page still waits for what it asks now: another one knows nothing of it, nor does this one get an
 * answer once its connection has broken. A page that has crashed is gone before the next one is loaded, and one whose window
 * was closed for good.
 */
export function followPage(window: Page): () => boolean {
  const page = pages.get(window) ?? { losses: 0 }
  if (!pages.has(window)) {
    pages.set(window, page)
    const lose = () => {
      page.losses += 1
    }
    window.onNavigated(lose)
    window.onPageGone(lose)
    window.onDisconnected(lose)
    window.onClosed(lose)
  }
  const { losses } = page
  return () => page.losses === losses
}
