import type { IdleSpec } from '../app-core/core.ts'

/** The idle watch gave the call up. */
const stallErrorCode = -32098
export const cancelledErrorCode = -32099
/** A speech service wants its user to sign in again. */
export const loginRequiredCode = -32001
/** Files of the runner's own program are missing. */
export const damagedBundleCode = -32051

/** A failed call: the code and the data are the runner's, or this process's own for the codes above. */
export class RunnerError extends Error {
  override readonly name: string = 'RunnerError'
  readonly code: number | undefined
  readonly data: unknown

  constructor(message: string, code?: number, data?: unknown) {
    super(message)
    this.code = code
    this.data = data
  }
}

/** There is no runner that could take the call. */
export class RunnerUnavailableError extends RunnerError {}

/** The runner itself answered with an error. */
export class RunnerFailure extends RunnerError {}

export interface StallInfo {
  /** No progress for too long, or too long in all. */
  readonly kind: 'idle' | 'max'
  readonly idleMs: number
  readonly elapsedMs: number
}

/** A call that took longer than it may, while the runner is still at it. */
export class OverdueError extends RunnerError {}

export class StallError extends RunnerError {
  readonly stall: StallInfo

  constructor(stall: StallInfo, spec: IdleSpec) {
    const minutes = (ms: number) => Math.round(ms / 60_000)
    super(
      stall.kind === 'idle'
        ? `작업이 ${minutes(spec.idleMs)}분 동안 진행되지 않아 멈췄어요 — 다시 맡겨 주세요.`
        : `작업이 ${minutes(spec.maxMs)}분을 넘겨 멈췄어요 — 다시 맡겨 주세요.`,
      stallErrorCode,
    )
    this.stall = stall
  }
}

export function cancelledByUserError(): RunnerError {
  return new RunnerError('cancelled by user', cancelledErrorCode)
}

/** The JSON-RPC code that a failed call carries, where it has one. */
export function runnerErrorCode(error: unknown): number | undefined {
  if (typeof error !== 'object' || error === null || !('code' in error)) return undefined
  return typeof error.code === 'number' ? error.code : undefined
}
