import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { ExportTarget } from '../../common/production/export-progress.ts'
import type {
  PremiereExportResult,
  RemakeExportRequest,
  RemakeExportResult,
  RemakeInstallResult,
} from '../../common/production/remake-export.ts'
import type { RemakeExportEntry } from '../../common/projects/remake-state.ts'
import type { Call } from '../operations.ts'
import { followPage } from '../runner/lasting-orders.ts'
import type { RunTokens } from '../runner/run-tokens.ts'

export type RemakeExportOutcome = RemakeExportResult | RemakeInstallResult | PremiereExportResult

/** What a desk needs to know of an export that it did not order itself. */
export interface ExportUnderWay {
  readonly target: ExportTarget
  readonly run_token: string
  readonly startedAt: number
  readonly style: RemakeExportEntry['style']
}

/** The remake that an export belongs to. One short can be remade more than once, and each remake has a job of its own. */
export type ExportedRemake = Pick<RemakeExportRequest, 'agent_id' | 'url' | 'job_id'>

export const remakeKey = ({ agent_id = '', url, job_id = '' }: ExportedRemake): string =>
  JSON.stringify([agent_id, url, job_id])

interface OrderedExport {
  readonly facts: ExportUnderWay
  readonly remake: string
  readonly outcome: Promise<RemakeExportOutcome>
  /** Whether a page that is still there waits for it. */
  isAwaited: () => boolean
}

/**
 * The exports that run now. They outlive the page that ordered them, and the next one finds here what belongs to the
 * remake on its desk: also one that has failed meanwhile, which nobody has been told yet.
 */
export class ExportsUnderWay {
  readonly #now: () => number
  readonly #runs: Pick<RunTokens, 'wasCancelled'>
  readonly #exports = new Map<string, OrderedExport>()

  constructor(now: () => number, runs: Pick<RunTokens, 'wasCancelled'>) {
    this.#now = now
    this.#runs = runs
  }

  async follow<Outcome extends RemakeExportOutcome>(
    { window }: Call,
    target: ExportTarget,
    request: RemakeExportRequest,
    outcome: Promise<Outcome>,
  ): Promise<Outcome> {
    const { run_token } = request
    if (run_token === undefined) return outcome
    const facts = { target, run_token, startedAt: this.#now(), style: exportStyle(request) }
    const order = { facts, remake: remakeKey(request), outcome, isAwaited: followPage(window) }
    this.#exports.set(run_token, order)
    let isUntold = false
    try {
      return await outcome
    } catch (error) {
      isUntold = !order.isAwaited() && !this.#runs.wasCancelled(run_token)
      throw error
    } finally {
      if (!isUntold) this.#exports.delete(run_token)
    }
  }

  /** Without those that the user has stopped, which may take a while to end. */
  of(remake: ExportedRemake): readonly ExportUnderWay[] {
    const key = remakeKey(remake)
    return [...this.#exports.values()]
      .filter((order) => order.remake === key && !this.#runs.wasCancelled(order.facts.run_token))
      .map(({ facts }) => facts)
  }

  /** Whoever asks is told, and nobody else. */
  async outcome({ window }: Call, { run_token = '' }: UnderRunToken): Promise<RemakeExportOutcome | null> {
    const order = this.#exports.get(run_token)
    if (!order) return null
    order.isAwaited = followPage(window)
    try {
      return await order.outcome
    } finally {
      if (order.isAwaited()) this.#exports.delete(run_token)
    }
  }
}

/** What a project remembers of how an export was made. */
export function exportStyle(request: RemakeExportRequest): RemakeExportEntry['style'] {
  const { tts_provider = null, tts_voice = null, tts_speed = null, na_line_indices = [], layout, cut_media } = request
  return {
    ttsProvider: tts_provider,
    ttsVoice: tts_voice,
    ttsSpeed: tts_speed,
    naLines: na_line_indices.length,
    hasLayout: layout !== undefined,
    cutMedia: cut_media?.length ?? 0,
  }
}
