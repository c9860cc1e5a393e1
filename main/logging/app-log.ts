import type { LogEntry, LogLevel } from '../../common/app/log-entry.ts'
import type { Timers } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import { createDiskLog, type DiskLog, type DiskLogOptions } from './disk-log.ts'
import { cutText, sanitizeLogData } from './log-data.ts'
import type { Redactor } from './redaction.ts'

/**
 * The application's one log. Each call makes one entry, which goes into memory for the debug console, to the process's
 * console, to the open windows, and to the disk. Registered keys are hidden before any of them sees the entry.
 */
export interface AppLog extends Logger, Omit<DiskLog, 'queueDiskLogEntry' | 'initDiskLog'> {
  writeLogEntry(level: LogLevel, source: string, message: string, data?: unknown): void
  /** A copy of the last 500 entries, oldest first. */
  recentLogEntries(): readonly LogEntry[]
  clearRecentLog(): void
  /** Switches the log on the disk on, once the account that lines belong to can be told. */
  initDiskLog(options?: DiskLogOptions): void
}

export interface AppLogParts {
  /** Folder of "app.log". */
  readonly folder: string
  readonly redactor: Redactor
  readonly timers: Timers
  readonly console: Pick<Console, 'log' | 'warn' | 'error'>
  /** Hands an entry to every open window. */
  readonly sendToWindows: (entry: LogEntry) => void
}

const ringSize = 500
const printedData = 4_000

export function createLog({ folder, redactor, timers, console, sendToWindows }: AppLogParts): AppLog {
  const disk = createDiskLog({ folder, redactor, timers, warn: (text) => console.warn(text) })
  let ring: LogEntry[] = []
  let seq = 0

  function writeLogEntry(level: LogLevel, source: string, message: string, data?: unknown): void {
    seq += 1
    const entry: LogEntry = {
      seq,
      ts: timers.now(),
      level,
      source,
      message: redactor.maskSecrets(String(message)),
      ...(data !== undefined && { data: sanitizeLogData(data, redactor) }),
    }
    ring.push(entry)
    if (ring.length > ringSize) ring.shift()
    disk.queueDiskLogEntry(entry)
    print(entry)
    try {
      sendToWindows(entry)
    } catch {
      // A window that is just closing misses a line; logging about it would only make the next one.
    }
  }

  function print({ level, source, message, data }: LogEntry): void {
    const shown = data === undefined ? '' : ` ${cutText(JSON.stringify(data, null, 2), printedData)}`
    const line = `[debug:${source}] ${message}${shown}`
    if (level === 'error') console.error(line)
    else if (level === 'warn') console.warn(line)
    else console.log(line)
  }

  return {
    writeLogEntry,
    debug: (source, message, data) => writeLogEntry('debug', source, message, data),
    info: (source, message, data) => writeLogEntry('info', source, message, data),
    warn: (source, message, data) => writeLogEntry('warn', source, message, data),
    error: (source, message, data) => writeLogEntry('error', source, message, data),
    recentLogEntries: () => [...ring],
    clearRecentLog: () => {
      ring = []
    },
    initDiskLog: (options) => {
      disk.initDiskLog(options)
      void redactor.windowsShortHomes()
    },
    flushDiskLog: disk.flushDiskLog,
    flushDiskLogSync: disk.flushDiskLogSync,
    readOwnerLogTail: disk.readOwnerLogTail,
  }
}
