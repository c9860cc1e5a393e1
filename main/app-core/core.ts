import type { AccountSession } from '../../common/account/account-session.ts'
import type { DesktopEventName, DesktopEvents } from '../../common/app/desktop-events.ts'
import type { LogLevel } from '../../common/app/log-entry.ts'
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import type { AccountService } from '../account/account-service.ts'
import type { Platform } from '../platform/platform.ts'
import type { RunnerMethod } from '../runner/runner-methods.ts'

/**
 * What every area of the service process is given when it is made. Areas name only the members they use, so that a test
 * can hand in small ones.
 */
export interface Core {
  readonly platform: Platform
  readonly log: Logger
  readonly page: PageEvents
  readonly runner: Runner
  readonly account: Account
  /** A setting of the environment that only development builds read. */
  readonly devEnv: (name: string) => string | undefined
}

export type Logger = Readonly<Record<LogLevel, (source: string, message: string, data?: unknown) => void>>

/** Pushes news to the main window's page. Nothing happens while there is none. */
export interface PageEvents {
  send<Name extends DesktopEventName>(event: Name, payload: DesktopEvents[Name]): void
}

export type RunnerParams = Readonly<Record<string, unknown>>

/** The runner program does the media and AI work; everything heavy is a call of one of its methods. */
export interface Runner {
  /** Fails with an error that carries the runner's `code` and `data`, where it gave them. */
  call(method: RunnerMethod, params: RunnerParams, options?: RunnerCallOptions): Promise<unknown>
  onProgress(listener: (progress: RunnerProgress) => void): () => void
}

export interface RunnerCallOptions {
  readonly timeoutMs?: number
  /** Watched for progress instead of a fixed time limit. */
  readonly idle?: IdleSpec
  /** Runs exactly once, when the call is truly over, also when its answer comes after it was given up. */
  readonly onSettled?: () => void
  /** Asked right before the request is written; true fails the call as cancelled by the user. */
  readonly wasCancelled?: () => boolean
}

export interface IdleSpec {
  /** Progress of these jobs counts as progress of the call. */
  readonly jobIds: readonly string[]
  readonly idleMs: number
  readonly maxMs: number
  /** When given, only progress that carries this token counts, and the work is cancelled by it. */
  readonly runToken?: string
}

/** The account client. Reading the session costs nothing; it is never a request. */
export interface Account {
  session(): AccountSession
  /** The session once the first check after the start has settled, or after a second without an answer. */
  settledSession(): Promise<AccountSession>
  onChange(listener: (session: AccountSession) => void): () => void
  /** Asks the service anew, and returns what it said. */
  refresh(): Promise<AccountSession>
  /** Credential of a valid session; fails otherwise. */
  deviceCredential(): Promise<string>
  /** Credential of a valid or unvalidated session; fails otherwise. */
  requireAccountCredential(): Promise<string>
  /** `{device_token}` for runner parameters, `{}` when there is none. Never fails. */
  deviceTokenParam(): Promise<{ readonly device_token?: string }>
  hasPermission(name: string): boolean
  /** Fails with `UpdateRequiredError` while the account service demands a newer application. */
  requireCurrentAppVersion(): void
  /** The account service itself, for calls that the account client knows nothing of. */
  readonly service: AccountService
}
