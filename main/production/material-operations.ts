/*
 * Has the runner search pictures and clips for script lines, adding the device token and, where
 * one is stored, the user's key.
 */
import type { UnderRunToken } from '../../common/app/run-token.ts'
import { readFoundMaterials } from '../../common/production/found-materials.ts'
import type { Call } from '../operations.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { completeParams } from './complete-params.ts'
import type { ProductionParts } from './production-parts.ts'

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
  return {
    merritMaterials: async (_call: Call, request: MaterialsRequest) => {
      const key = parts.readSavedKey('longform-gemini')
      const usesOwnKey = parts.devEnv('KESTRELBY_MERRIT_LOCAL') === '1'
      // A stored key goes along as `user_api_key`, and with the switch at "1" also as
      // `gemini_api_key`. Without a stored key the switch changes nothing.
      const keys = key ? { user_api_key: key, ...(usesOwnKey && { gemini_api_key: key }) } : {}
      // `agent_id` and the keys come last, so they win over fields of the same name in the
      // request.
      const params = { ...(await withDeviceToken(request)), agent_id: 'merrit', ...keys }
      return ask('merrit.materials', readFoundMaterials, params, { timeoutMs: searchLimitMs })
    },
  }
}
