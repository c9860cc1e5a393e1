/*
 * Builds the operations behind the debug console: reading, clearing and adding to the log kept in
 * memory, and saving the console's text to a file the user picks. The first three pass straight to
 * the log. Saving asks for a path, redacts the text, and then writes it below a short header.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { LogEntry, LogLevel } from '../../common/app/log-entry.ts'
import { localTimeStamp, utcOffset } from '../../common/local-time-stamps.ts'
import type { Call } from '../operations.ts'
import type { Platform, SystemFacts } from '../platform/platform.ts'
import type { AppLog } from './app-log.ts'
import type { Redactor } from './redaction.ts'

export interface LogOperationParts {
  readonly platform: Pick<Platform, 'system' | 'dialogs' | 'timers'>
  readonly log: Pick<AppLog, 'recentLogEntries' | 'clearRecentLog' | 'writeLogEntry'>
  readonly redactor: Pick<Redactor, 'redact'>
}

/** What the debug console of the page asks for. */
export function logOperations({ platform, log, redactor }: LogOperationParts) {
  return {
    getRecentDebugLogs: (_call: Call): readonly LogEntry[] => log.recentLogEntries(),
    clearDebugLogs: (_call: Call): void => log.clearRecentLog(),
    debugLog: (_call: Call, level: LogLevel, message: string, data?: unknown): void => {
      // A level outside the list, such as "trace", is logged as "info". The source is fixed, so
      // the caller can't choose it.
      log.writeLogEntry(logLevels.includes(level) ? level : 'info', 'renderer', message, data)
    },
    /** Saves what the console shows, for the user to hand on: so it is redacted like everything that leaves. */
    saveDebugLog: async (
      call: Call,
      text: string | null,
    ): Promise<{ readonly saved: false } | { readonly saved: true; readonly path: string }> => {
      // Taken once, before the dialog opens, so the file name and the header show the same time
      // however long the user takes.
      const now = new Date(platform.timers.now())
      const { system } = platform
      const path = await platform.dialogs.save(
        {
          title: '지원 로그 저장',
          defaultPath: join(system.folders.downloads, supportLogFileName(now)),
          filters: [{ name: '텍스트', extensions: ['txt'] }],
        },
        call.window,
      )
      if (!path) return { saved: false }
      // Redacted before the header is made, so the line count fits the text written. Anything but
      // a string is saved as a header with 0 lines.
      const content = redactor.redact(typeof text === 'string' ? text : '')
      await writeFile(path, supportLogHeader(system, now, content) + content)
      return { saved: true, path }
    },
  }
}

const logLevels: readonly LogLevel[] = ['debug', 'info', 'warn', 'error']

function supportLogFileName(now: Date): string {
  return `TLW-지원로그-${localTimeStamp(now, 'YYYYMMDD-HHMMSS')}.txt`
}

/**
 * The two empty strings at the end leave one blank line before the text. "a\nb" counts as 2 lines,
 * and so does "a\n". getTimezoneOffset is negative east of UTC, -540 for UTC+9, hence the minus
 * sign.
 */
function supportLogHeader(system: Pick<SystemFacts, 'version' | 'id' | 'arch' | 'release'>, now: Date, text: string) {
  const lines = text === '' ? 0 : text.split('\n').length
  return [
    'TLW 지원 로그',
    `앱 ${system.version} · ${system.id} ${system.arch} · OS ${system.release}`,
    `저장 ${localTimeStamp(now, 'YYYY-MM-DD HH:MM:SS')} (UTC${utcOffset(-now.getTimezoneOffset())}) · ${lines}줄`,
    '',
    '',
  ].join('\n')
}
