import type { LocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'

/** Whether the office opens: never while the free voice can be had and is still missing. */
export type GateDecision = 'pass' | 'block' | 'checking'

/** So many questions without an answer in a row mean that nobody is there. */
export const statusFailureLimit = 3

interface GateFacts {
  /** The last answer; null while there was none. */
  readonly status: LocalVoiceModelStatus | null
  /** Questions without an answer since then. */
  readonly statusFailures: number
  /** It has been open since the application started. */
  readonly passed: boolean
}

export function gateDecision({ status, statusFailures, passed }: GateFacts): GateDecision {
  if (passed) return 'pass'
  if (!status) return statusFailures >= statusFailureLimit ? 'block' : 'checking'
  return !canHaveVoice(status) || status.state === 'ready' ? 'pass' : 'block'
}

const canHaveVoice = ({ engine, cpu_supported }: LocalVoiceModelStatus) => engine && cpu_supported

const pollMs = 1_000
const longestPollMs = 30_000

/** How long to wait before the next question. */
export function gatePollDelay(failures: number): number {
  if (failures < statusFailureLimit) return pollMs
  return Math.min(longestPollMs, pollMs * 2 ** (failures - statusFailureLimit + 1))
}

export const autoStartLimit = 3
const autoStartSpacingMs = 5_000
/** Another process has the download; it may end at any time. */
const busyRetryMs = 30_000

interface DownloadFacts extends GateFacts {
  /** The account has been settled, so nothing else stands before the gate. */
  readonly canDownload: boolean
  /** A start has been asked for, and nobody has answered yet. */
  readonly pending: boolean
  /** Starts without a user's word while the model was missing. */
  readonly attempts: number
  readonly sinceLastAttemptMs: number
}

/** Whether the download begins now without anybody asking, and whether that counts as one of the few attempts. */
export function automaticStart(facts: DownloadFacts): 'none' | 'counted' | 'free' {
  const { status, statusFailures, passed, canDownload, pending, attempts, sinceLastAttemptMs } = facts
  if (passed || statusFailures >= statusFailureLimit || !canDownload || pending) return 'none'
  if (!status || !canHaveVoice(status)) return 'none'
  if (status.state === 'error' && status.error_kind === 'busy') {
    return sinceLastAttemptMs >= busyRetryMs ? 'free' : 'none'
  }
  if (status.state !== 'absent' || attempts >= autoStartLimit) return 'none'
  return attempts === 0 || sinceLastAttemptMs >= autoStartSpacingMs ? 'counted' : 'none'
}
