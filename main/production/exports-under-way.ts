import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { ExportTarget } from '../../common/production/export-progress.ts'
import type {
  PremiereExportResult,
  RemakeExportRequest,
  RemakeExportResult,
  RemakeInstallResult,
} from '../../common/production/remake-export.ts'
import type { RemakeExportEntry } from '../../common/projects/remake-state.ts'
import type { RunTokens } from '../runner/run-tokens.ts'

export type RemakeExportOutcome = RemakeExportResult | RemakeInstallResult | PremiereExportResult

/** What a desk needs to know of an export that it did not order itself. */
export interface ExportUnderWay {
  readonly target: ExportTarget
  readonly run_token: string
  readonly startedAt: number
  readonly style: RemakeExportEntry['style']
}

/**
 * The exports that run now. They outlive the page that ordered them, and the next one finds here what belongs to the
 * remake on its desk.
 */
export class ExportsUnderWay {
  readonly #now: () => number
  readonly #runs: Pick<RunTokens, 'wasCancelled'>
  readonly #exports = new Map<
    string,
    {
      readonly facts: ExportUnderWay
      readonly request: RemakeExportRequest
      readonly outcome: Promise<RemakeExportOutcome>
    }
  >()

  constructor(now: () => number, runs: Pick<RunTokens, 'wasCancelled'>) {
    this.#now = now
    this.#runs = runs
  }

  async follow<Outcome extends RemakeExportOutcome>(
    target: ExportTarget,
    request: RemakeExportRequest,
    outcome: Promise<Outcome>,
  ): Promise<Outcome> {
    const { run_token } = request
    if (run_token === undefined) return outcome
    const facts = { target, run_token, startedAt: this.#now(), style: exportStyle(request) }
    this.#exports.set(run_token, { facts, request, outcome })
    try {
      return await outcome
    } finally {
      this.#exports.delete(run_token)
    }
  }

  /** Without those that the user has stopped, which may take a while to end. */
  of({ agent_id, url }: { readonly agent_id: string; readonly url: string }): readonly ExportUnderWay[] {
    return [...this.#exports.values()]
      .filter(({ request }) => request.agent_id === agent_id && request.url === url)
      .map(({ facts }) => facts)
      .filter(({ run_token }) => !this.#runs.wasCancelled(run_token))
  }

  outcome({ run_token = '' }: UnderRunToken): Promise<RemakeExportOutcome> | null {
    return this.#exports.get(run_token)?.outcome ?? null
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
