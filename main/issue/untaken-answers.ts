import type { AppWindow } from '../platform/platform.ts'

type Page = Pick<AppWindow, 'onNavigated'>

/**
 * What came of orders whose page was loaded anew before they ended. It waits for whoever orders the same again, so that
 * nothing is made and paid for twice.
 */
export class UntakenAnswers<Answer> {
  readonly #waiting = new Map<string, Answer>()
  /** How often each window has shown a new page. */
  readonly #pages = new WeakMap<Page, { loads: number }>()

  /** The key says all that the answer depends on. */
  async take(window: Page, key: string, order: () => Promise<Answer>): Promise<Answer> {
    const waiting = this.#waiting.get(key)
    if (waiting !== undefined) {
      this.#waiting.delete(key)
      return waiting
    }
    const page = this.#pageOf(window)
    const { loads } = page
    const answer = await order()
    if (page.loads !== loads) this.#waiting.set(key, answer)
    return answer
  }

  #pageOf(window: Page): { loads: number } {
    const known = this.#pages.get(window)
    if (known) return known
    const page = { loads: 0 }
    this.#pages.set(window, page)
    window.onNavigated(() => {
      page.loads += 1
    })
    return page
  }
}
