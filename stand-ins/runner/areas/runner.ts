/*
 * Answers questions about the runner itself: a ping with the process's details, cancelling work by
 * its run token, and a health report that is ok only while no files are missing.
 */
import { missingFiles } from '../faults.ts'
import { cancelWork, runningWork } from '../running-work.ts'
import type { MethodTable } from '../work.ts'

export const runnerMethods: MethodTable = {
  ping: (params) => ({ reply: params.message ?? 'pong', python_version: `Node ${process.version}`, pid: process.pid }),
  'runner.cancel': (params) => ({ requested: cancelWork(params.target_run_token) }),
  'runner.bundle_health': () => {
    const missing = missingFiles()
    return { ok: missing.length === 0, missing, background: 0, running: runningWork() }
  },
}
