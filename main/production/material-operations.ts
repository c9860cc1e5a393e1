import type { UnderRunToken } from '../../common/app/run-token.ts'
import { type FoundMaterials, readFoundMaterials } from '../../common/production/found-materials.ts'
import type { Call } from '../operations.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { completeParams } from './complete-params.ts'
import type { ProductionParts } from './production-parts.ts'
import { sharedWork, type WorkOfJob } from './shared-work.ts'

type MaterialsRequest = UnderRunToken & {
  /** For what the search downloads. */
  readonly work_dir: string
  readonly title: string
  /** Only lines that say something. */
  readonly lines: readonly string[]
  readonly job_id?: string
}

const searchLimitMs = 10 * 60_000

/** Pictures and clips for the lines of a script. */
export function materialOperations(parts: ProductionParts) {
  const ask = askRunner(parts.runner)
  const { withDeviceToken } = completeParams(parts)
  const searching = sharedWork<FoundMaterials>(parts.runs)
  return {
    merritMaterials: (call: Call, request: MaterialsRequest) =>
      searching.order(call, { ...request, agent_id: 'merrit' }, async () => {
        const key = parts.readSavedKey('longform-gemini')
        const usesOwnKey = parts.devEnv('KESTRELBY_MERRIT_LOCAL') === '1'
        const keys = key ? { user_api_key: key, ...(usesOwnKey && { gemini_api_key: key }) } : {}
        const params = { ...(await withDeviceToken(request)), agent_id: 'merrit', ...keys }
        return ask('merrit.materials', readFoundMaterials, params, { timeoutMs: searchLimitMs })
      }),
    /** The run of a search that a page which is gone has ordered for a job; null when there is none. */
    merritLeftMaterials: (_call: Call, job: WorkOfJob) => searching.leftRun(job),
    /** Gives them to the page that asks, as soon as they are found; null when there are none. */
    merritTakeLeftMaterials: async (call: Call, job: WorkOfJob): Promise<FoundMaterials | null> =>
      searching.takeLeft(call, job),
  }
}
