import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'
import type { TeodinProduceRequest } from '../../../common/longform/job-records.ts'
import { type LongformResult, readLongformResult } from '../../../common/longform/longform-result.ts'
import { sleep } from '../../../common/races.ts'
import { providerFromVoiceId } from '../../../common/speech/voice-provider.ts'
import { writtenPathKey } from '../../files/local-paths.ts'
import { cancelledByUserError } from '../../runner/runner-errors.ts'
import { soleOrders } from '../../runner/sole-orders.ts'
import { deliveredResult } from './delivered-result.ts'
import type { LongformJobs } from './job-parts.ts'

const minute = 60_000
const produceTimeoutMs = 90 * minute
const capcutWaitMaxMs = 10 * minute
const capcutWaitPollMs = 2_000

/** One film is reviewed once at a time, also when a page that was loaded anew orders it again. */
export const filmOrders = () => soleOrders('이 영화의 리뷰는 이미 만드는 중이에요 — 끝나면 최근 프로젝트에 올라와요.')

/** Makes a film review in one go, from a film of the archive. */
export async function produceMovieReview(
  request: TeodinProduceRequest & { readonly run_token?: string },
  parts: LongformJobs,
  alone: ReturnType<typeof filmOrders>,
): Promise<LongformResult> {
  const { account, settings, projects, runner, runs } = parts
  account.requireCurrentAppVersion()
  return runs.run({ ...request, agent_id: 'teodin' }, async (token, wasCancelled) => {
    await waitForCapcut(parts, token, wasCancelled)
    const ttsProvider = providerFromVoiceId(text(recordOf(request.profile).voiceId))
    const { run_token: _ours, ...asked } = request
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
      deliveredResult(await alone(writtenPathKey(text(params.sourcePath)), () => produce(params), wasCancelled)),
    )
    return readLongformResult(result)
  })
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
