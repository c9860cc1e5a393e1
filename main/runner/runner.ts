/*
 * Wires the parts of the runner service together: one client, with the heavy-job and run-token
 * trackers that it shares with the service's other users. The command and the environment are
 * handed to the client as functions, so they are worked out when it asks for them, not when the
 * service is made. Upkeep is separate and runs only between `startUpkeep()` and the call of the
 * function it returns.
 */
import { availableParallelism } from 'node:os'
import type { Logger, RunnerParams } from '../app-core/core.ts'
import type { Platform } from '../platform/platform.ts'
import { createHeavyJobs, type HeavyJobs } from './heavy-jobs.ts'
import { scheduleRunnerMaintain, watchPower } from './power-watch.ts'
import { RunTokens } from './run-tokens.ts'
import { startRunnerChild } from './runner-child.ts'
import { RunnerClient } from './runner-client.ts'
import { resolveRunnerCommand, runnerToolsDir } from './runner-command.ts'
import { runnerEnvironment } from './runner-environment.ts'
import { worksWithoutUpdate } from './runner-methods.ts'

export interface RunnerService {
  readonly client: RunnerClient
  readonly heavyJobs: HeavyJobs
  readonly runs: RunTokens
  /** Keeps the display awake during heavy work, and the runner whole. Returns the function that ends the upkeep. */
  startUpkeep(): () => void
}

export interface RunnerServiceOptions {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'power'>
  readonly log: Logger
  readonly devEnv: (name: string) => string | undefined
  /** Base address of the account service, where the runner reaches the search service. */
  readonly searchAddress: string
  /** Fails while the account service demands a newer application. */
  readonly requireCurrentAppVersion: () => void | Promise<void>
  readonly callErrorObserver?: (method: string, params: RunnerParams) => void
  readonly reportCrash?: (message: string, fingerprint: string) => void
}

/** Makes the one runner client of the service process. Its process starts with `client.start()` or the first call. */
export function createRunner(options: RunnerServiceOptions): RunnerService {
  const { log } = options
  const { system, timers, power } = options.platform
  // The client and the power watch must get this same object, or the watch would not see the jobs
  // that the client registers.
  const heavyJobs = createHeavyJobs(log, timers.now)
  const runs = new RunTokens(timers.now)
  // Belongs to the service rather than to one runner process, so a repeated note is reported once.
  let downloadsReported = false
  const client = new RunnerClient({
    log,
    timers,
    heavyJobs,
    runs,
    startChild: startRunnerChild,
    recyclesOldRunner: system.packaged && system.id === 'darwin',
    resolveCommand: () => resolveRunnerCommand(system, options.devEnv('KESTRELBY_PYTHON')),
    environment: () => {
      log.info('py-exit', 'search env resolved', { address: options.searchAddress })
      return runnerEnvironment({
        system: system.id,
        inherited: system.environment,
        processorCores: availableParallelism(),
        toolsFolder: runnerToolsDir(system),
        searchAddress: options.searchAddress,
      })
    },
    // Undefined lets the call through without a check. Otherwise the result of the version check
    // is passed back, including a promise that may reject.
    callGuard: (method) => (worksWithoutUpdate(method) ? undefined : options.requireCurrentAppVersion()),
    callErrorObserver: (method, params) => options.callErrorObserver?.(method, params),
    onDebugNote: ({ source }) => {
      if (source !== 'yt-dlp.capability_broken' || downloadsReported) return
      // Set before reporting, so that further notes from the same source are dropped at once.
      downloadsReported = true
      const message = 'yt-dlp download capability broken (YouTube n-challenge/SABR) — needs update'
      options.reportCrash?.(message, 'ytdlp-capability-broken')
    },
  })
  return {
    client,
    heavyJobs,
    runs,
    startUpkeep: () => {
      const stopPower = watchPower({ power, heavyJobs, timers, log })
      const stopMaintain = scheduleRunnerMaintain({ maintain: (trigger) => client.maintain(trigger), power, timers })
      // Ends both watches, the later one first; a caller that drops this function can no longer
      // stop them.
      return () => {
        stopMaintain()
        stopPower()
      }
    },
  }
}
