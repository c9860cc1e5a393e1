import { keepNewest } from '../../common/keep-newest.ts'
import type { NarrationRequest, NarrationResult } from '../../common/speech/narration.ts'
import { soleOrders } from '../runner/sole-orders.ts'

interface Recording {
  readonly provider: string
  readonly result: Promise<NarrationResult>
}

const remembered = 30

/**
 * Recordings by the tokens of their orders. They go on when the page that ordered them is gone, and cost money: a page that
 * was loaded anew learns here what has become of them.
 */
export class Recordings {
  readonly #alone = soleOrders('이 글은 이미 녹음하는 중이에요 — 끝난 뒤 다시 눌러 주세요.')
  /** The latest last. */
  readonly #recordings = new Map<string, Recording>()

  /** The same lines are never spoken twice at a time. */
  run(request: NarrationRequest, work: () => Promise<NarrationResult>): Promise<NarrationResult> {
    const { run_token, api_key: _key, ...what } = request
    const result = this.#alone(JSON.stringify(what), work)
    if (run_token) {
      this.#recordings.set(run_token, { provider: request.provider, result })
      keepNewest(this.#recordings, remembered)
    }
    return result
  }

  /** Null when nothing is known of the order any more. */
  of(token: string): Recording | null {
    return this.#recordings.get(token) ?? null
  }
}
