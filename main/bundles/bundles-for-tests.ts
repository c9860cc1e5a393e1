import { fileURLToPath } from 'node:url'
import type { PageEvents, Runner } from '../app-core/core.ts'
import { silentLog as log } from '../app-core/core-for-tests.ts'
import { createJsonStore } from '../files/json-store.ts'
import { nodeTimers } from '../platform/node-timers.ts'
import type { ProjectsDesk } from '../projects/projects-for-tests.ts'
import { createHeavyJobs } from '../runner/heavy-jobs.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { startRunnerChild } from '../runner/runner-child.ts'
import { RunnerClient } from '../runner/runner-client.ts'
import { createBundles } from './bundles.ts'

const runnerProgram = fileURLToPath(new URL('../../stand-ins/runner/start.mjs', import.meta.url))

/** The small runner of the development build, in a process of its own. `faultsFile` tells it how to misbehave. */
export function startTestRunner(folder: string, faultsFile?: string): RunnerClient {
  return new RunnerClient({
    log,
    timers: nodeTimers,
    startChild: startRunnerChild,
    recyclesOldRunner: false,
    heavyJobs: createHeavyJobs(log, nodeTimers.now),
    runs: new RunTokens(nodeTimers.now),
    resolveCommand: () => ({ program: process.execPath, args: [runnerProgram], folder }),
    environment: () => ({ ...process.env, TALLOWIN_RUNNER_FAULTS: faultsFile }),
  })
}

/** Exports and imports over the projects of a desk. */
export function openBundles({ platform, projects }: ProjectsDesk, runner: Runner, page: PageEvents = { send() {} }) {
  return createBundles(
    { platform, log, runner, page },
    {
      projects,
      json: createJsonStore(),
      // Stands for what the real one hides.
      redactor: {
        redact: (value: unknown) => JSON.parse(JSON.stringify(value).replaceAll('kim@example.com', '<email>')),
      },
      readOwnerLogTail: async (owner) => `line of ${owner === null ? 'nobody' : 'kim@example.com'}\n`,
    },
  )
}
