import type { AccountSession } from '../../common/account/account-session.ts'
import type { LogEntry, LogLevel } from '../../common/app/log-entry.ts'

/**
 * Operations that the page already uses and that the service process may not offer yet. Such a request fails like any
 * other that can't be carried out. Where a handler exists its own type counts, and the row here can go.
 */
export interface PendingOperations {
  accountSession(): Promise<AccountSession>
  accountSignIn(): Promise<{ readonly ok: true } | { readonly ok: false; readonly message: string }>
  getRecentDebugLogs(): Promise<readonly LogEntry[]>
  clearDebugLogs(): Promise<unknown>
  debugLog(level: LogLevel, message: string, data?: unknown): Promise<unknown>
  saveDebugLog(text: string): Promise<{ readonly saved: boolean }>
  ping(message: string): Promise<{ readonly reply: string; readonly python_version: string; readonly pid: number }>
  searchOpenExternal(address: string): Promise<unknown>
  supportOpenWeb(request: SupportWebRequest): Promise<unknown>
  projectsAppReport(): Promise<
    | { readonly status: 'saved'; readonly fileName: string }
    | { readonly status: 'cancelled' }
    | { readonly status: 'failed'; readonly message: string }
  >
}

interface SupportWebRequest {
  readonly to: 'new'
  readonly kind: 'bug'
  readonly title: string
  readonly body?: string
}
