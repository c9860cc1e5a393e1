import type { UnderRunToken } from '../../../common/app/run-token.ts'
import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'
import type { TeodinProduceRequest } from '../../../common/longform/job-records.ts'
import { type LongformResult, readLongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import { sleep } from '../../../common/races.ts'
import { providerFromVoiceId } from '../../../common/speech/voice-provider.ts'
import { reviewPd } from '../../../common/staff/desk-roles.ts'
import { writtenPathKey } from '../../files/local-paths.ts'
import { cancelledByUserError } from '../../runner/runner-errors.ts'
import { soleOrders } from '../../runner/sole-orders.ts'
import { deliveredResult } from './delivered-result.ts'
import type { LongformJobs } from './job-parts.ts'

const minute = 60_000
const produceTimeoutMs = 90 * minute
const capcutWaitMaxMs = 10 * minute
const capcutWaitPollMs = 2_000

/** Makes film reviews, each in one go, from a film of the archive. */
export class MovieReviews {
  readonly #parts: LongformJobs
  /** One film is reviewed once at a time, whoever orders it again. */
  readonly #alone = soleOrders('이 영화의 리뷰는 이미 만드는 중이에요 — 끝나면 최근 프로젝트에 올라와요.')
  readonly #running = new Set<() => boolean>()

  constructor(parts: LongformJobs) {
    this.#parts = parts
  }

  /** A film is being reviewed, and nobody has stopped it. */
  get isReviewing(): boolean {
    return this.#running.values().some((wasCancelled) => !wasCancelled())
  }

  async produce(request: TeodinProduceRequest & UnderRunToken): Promise<LongformResult> {
    const { account, runs, orders } = this.#parts
    account.requireCurrentAppVersion()
    return runs.run({ ...request, agent_id: reviewPd }, async (token, wasCancelled) => {
      const spent = orders.costsOf(reviewPd, token)
      this.#running.add(wasCancelled)
      try {
        await waitForCapcut(this.#parts, token, wasCancelled)
        const made = await this.#produce(request, token, wasCancelled)
        spent({ script: made.scriptUsd ?? 0, voices: voiceUsd(made.invoice) })
        return made
      } finally {
        this.#running.delete(wasCancelled)
      }
    })
  }

  async #produce(
    { run_token: _ours, ...asked }: TeodinProduceRequest & UnderRunToken,
    token: string,
    wasCancelled: () => boolean,
  ): Promise<LongformResult> {
    const { settings, projects, runner } = this.#parts
    const ttsProvider = providerFromVoiceId(text(recordOf(asked.profile).voiceId))
    const produce = (params: JsonRecord) =>
      runner.call(
        'longform.teodin_produce',
        {
          ...params,
          ttsProvider,
          ttsApiKey: ttsProvider === 'local' ? '' : (settings.readSavedKey(`tts-${ttsProvider}`) ?? ''),
          anthropicApiKey: settings.readSavedKey('anthropic') ?? '',
          billing: 'byok',
          run_token: token,
        },
        { timeoutMs: produceTimeoutMs, wasCancelled },
      )
    const result = await projects.records.movieReviews.withMovieReviewRecord({ ...asked }, async (params) =>
      deliveredResult(await this.#alone(writtenPathKey(text(params.sourcePath)), () => produce(params), wasCancelled)),
    )
    return readLongformResult(result)
  }
}

/** An open CapCut would not see the new draft. A stop during the wait ends it like any other. */
async function waitForCapcut(
  { platform, isCapcutRunning, page }: LongformJobs,
  token: string,
  wasCancelled: () => boolean,
): Promise<void> {
  const startedAt = platform.timers.now()
  while (await isCapcutRunning()) {
    if (wasCancelled()) throw cancelledByUserError()
    if (platform.timers.now() - startedAt > capcutWaitMaxMs) {
      throw new Error('캡컷이 켜져 있어요 — 캡컷을 닫고 다시 맡겨 주세요.')
    }
    page.send('onProgress', {
      job_id: 'longform_execute',
      stage: 'analyzing',
      percent: 0,
      detail: '캡컷이 켜져 있어요 — 캡컷을 닫으면 바로 시작합니다',
      run_token: token,
    })
    await sleep(capcutWaitPollMs, platform.timers)
  }
  if (wasCancelled()) throw cancelledByUserError()
}
