/*
 * Turns one line of the runner's output into a typed message. A line that isn't a JSON record
 * becomes `unreadable`; a record with an `id` is the answer to a call, and one without is a notice
 * told apart by its `method`. Wrongly typed fields of progress and debug notices are replaced by
 * defaults, so that the consumer can rely on their types.
 */
import type { LogLevel } from '../../common/app/log-entry.ts'
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import { isRecord, type JsonRecord, parseJson, recordOf } from '../../common/json-fields.ts'
import { cancelledByUserError, cancelledErrorCode, RunnerFailure } from './runner-errors.ts'

/** One line of the runner's standard output. */
export type RunnerMessage =
  | { readonly kind: 'result'; readonly id: string; readonly result: unknown }
  | { readonly kind: 'failure'; readonly id: string; readonly error: RunnerFailure }
  | { readonly kind: 'progress'; readonly progress: RunnerProgress }
  | { readonly kind: 'debug'; readonly note: RunnerDebugNote }
  | { readonly kind: 'unknown'; readonly method: string }
  | { readonly kind: 'unreadable' }

export interface RunnerDebugNote {
  readonly level: LogLevel
  readonly source: string | null
  readonly message: string
  readonly data: unknown
}

export function readRunnerMessage(line: string): RunnerMessage {
  const document = parseJson(line)
  if (!isRecord(document)) return { kind: 'unreadable' }
  // The presence of `id` decides, before `method` is looked at. The id becomes a string, so 7 and
  // "7" name the same call.
  if ('id' in document) return readAnswer(String(document.id), document)
  const params = recordOf(document.params)
  if (document.method === 'progress') return { kind: 'progress', progress: readProgress(params) }
  if (document.method === 'debug') return { kind: 'debug', note: readDebugNote(params) }
  return { kind: 'unknown', method: String(document.method) }
}

function readAnswer(id: string, document: JsonRecord): RunnerMessage {
  // A null `error` counts as success, as an absent one does.
  if (document.error === undefined || document.error === null) return { kind: 'result', id, result: document.result }
  // An error that is a bare value serves as the message: `"boom"` gives a failure with the message
  // "boom" and no code.
  const error = isRecord(document.error) ? document.error : { message: document.error }
  const code = typeof error.code === 'number' ? error.code : undefined
  // The page gets the words without the code, and must know the user's own stop from a failure.
  const message = code === cancelledErrorCode ? cancelledByUserError().message : String(error.message ?? '')
  return { kind: 'failure', id, error: new RunnerFailure(message, code, error.data) }
}

/**
 * Well-formed parameters are passed on as the same object. Otherwise the spread comes first, so
 * that extra fields survive while the four checked ones are overwritten; a percent of "42" becomes
 * 42, and "abc" becomes 0.
 */
function readProgress(params: JsonRecord): RunnerProgress {
  if (isProgress(params)) return params
  const percent = Number(params.percent)
  return {
    ...params,
    job_id: typeof params.job_id === 'string' ? params.job_id : '',
    stage: typeof params.stage === 'string' ? params.stage : '',
    percent: Number.isFinite(percent) ? percent : 0,
    run_token: typeof params.run_token === 'string' ? params.run_token : '',
  }
}

/**
 * `run_token` may be absent, but not of another type.
 */
function isProgress(params: object): params is RunnerProgress {
  return (
    'job_id' in params &&
    typeof params.job_id === 'string' &&
    'stage' in params &&
    typeof params.stage === 'string' &&
    'percent' in params &&
    typeof params.percent === 'number' &&
    (!('run_token' in params) || typeof params.run_token === 'string')
  )
}

function readDebugNote(params: JsonRecord): RunnerDebugNote {
  const { level, source, message, data } = params
  // An unfamiliar level is logged as `info` rather than dropping the note.
  return {
    level: level === 'error' || level === 'warn' || level === 'debug' ? level : 'info',
    source: typeof source === 'string' ? source : null,
    message: typeof message === 'string' ? message : '',
    data,
  }
}
