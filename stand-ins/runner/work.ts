import { setTimeout as wait } from 'node:timers/promises'
import type { JsonRecord } from '../../common/json-fields.ts'

/** A failure as the caller gets it. Messages meant for the user are Korean. */
export class RunnerFault extends Error {
  readonly code: number
  readonly data: unknown

  constructor(code: number, message: string, data?: unknown) {
    super(message)
    this.code = code
    this.data = data
  }
}

export const cancelledFault = () => new RunnerFault(-32099, 'cancelled')
export const invalidParams = (message: string) => new RunnerFault(-32602, message)

export type Method = (params: JsonRecord, work: Work) => unknown
export type MethodTable = Readonly<Record<string, Method>>

/** Writes one line to the service process. */
export type Send = (message: JsonRecord) => void

/** One request being served: its news, and whether it is still wanted. */
export class Work {
  readonly method: string
  readonly runToken: string | null
  readonly #send: Send
  readonly #abort = new AbortController()

  constructor(method: string, runToken: string | null, send: Send) {
    this.method = method
    this.runToken = runToken
    this.#send = send
  }

  /** Also ends the programs that were started with it. */
  get signal(): AbortSignal {
    return this.#abort.signal
  }

  cancel(): void {
    this.#abort.abort(cancelledFault())
  }

  /** Tells how far the job is, and ends the work here when it was cancelled. */
  progress(job: string, stage: string, percent: number, detail = '', extra: JsonRecord = {}): void {
    this.signal.throwIfAborted()
    const token = this.runToken === null ? {} : { run_token: this.runToken }
    this.notify('progress', { job_id: job, stage, percent, detail, ...extra, ...token })
  }

  notify(method: string, params: JsonRecord): void {
    this.#send({ jsonrpc: '2.0', method, params })
  }

  async pause(ms: number): Promise<void> {
    this.signal.throwIfAborted()
    await wait(ms, undefined, { signal: this.signal }).catch(() => this.signal.throwIfAborted())
  }
}
