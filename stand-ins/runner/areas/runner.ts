import { missingFiles } from '../faults.ts'
import { cancelWork, runningWork } from '../running-work.ts'
import type { MethodTable } from '../work.ts'

export const runnerMethods: MethodTable = {
  ping: (params) => ({ message: params.message ?? 'pong' }),
  'runner.cancel': (params) => ({ requested: cancelWork(params.target_run_token) }),
  'runner.bundle_health': () => {
    const missing = missingFiles()
    return { ok: missing.length === 0, missing, background: 0, running: runningWork() }
  },
}
