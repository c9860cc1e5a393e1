import type { Reader } from '../../common/json-shape.ts'
import type { Runner, RunnerCallOptions, RunnerParams } from '../app-core/core.ts'
import type { RunnerMethod } from './runner-methods.ts'

/** Calls a runner method and reads its answer, for operations that have no more to do than that. */
export function askRunner(runner: Pick<Runner, 'call'>) {
  return async <Reply>(
    method: RunnerMethod,
    read: Reader<Reply>,
    params: RunnerParams = {},
    options?: RunnerCallOptions,
  ): Promise<Reply> => read(await runner.call(method, params, options))
}
