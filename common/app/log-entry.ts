export type LogLevel = 'debug' | 'info' | 'warn' | 'error'

/** One line of the application's log, as it is kept in memory and shown in the debug console. */
export interface LogEntry {
  readonly seq: number
  /** Milliseconds since the epoch. */
  readonly ts: number
  readonly level: LogLevel
  readonly source: string
  readonly message: string
  /** Present only when the caller gave data; safe to turn into JSON. */
  readonly data?: unknown
}
