import path from 'node:path'
import { createJsonStore, type JsonStore } from '../files/json-store.ts'
import { type AppLog, createLog } from '../logging/app-log.ts'
import { type CrashReports, createCrashReports } from '../logging/crash-reports.ts'
import { createRedactor, type Redactor } from '../logging/redaction.ts'
import type { PageLink } from '../platform/page-link.ts'
import type { Platform } from '../platform/platform.ts'
import { AppWindows, type AppWindowsParts } from '../windows/app-windows.ts'
import type { PageEvents } from './core.ts'
import { createDevEnv } from './dev-env.ts'

export type DesktopPlatform = Platform & { readonly link: PageLink }

/** What exists before any area does: the log, the files, the windows and the news for their pages. */
export interface CoreServices {
  readonly platform: DesktopPlatform
  readonly redactor: Redactor
  readonly log: AppLog
  readonly json: JsonStore
  readonly crashReports: CrashReports
  readonly windows: AppWindows
  readonly page: PageEvents
  readonly devEnv: (name: string) => string | undefined
}

export function createCoreServices(
  platform: DesktopPlatform,
  hooks: Pick<AppWindowsParts, 'splash' | 'flushUnsaved' | 'dropPageWork'>,
): CoreServices {
  const { system, timers, link } = platform
  const redactor = createRedactor(system)
  const log = createLog({
    folder: path.join(system.folders.userData, 'logs'),
    redactor,
    timers,
    console,
    sendToWindows: (entry) => {
      for (const window of platform.windows.all()) link.send(window, 'onDebugLog', entry)
    },
  })
  const windows = new AppWindows({ platform, log, ...hooks })
  return {
    platform,
    redactor,
    log,
    json: createJsonStore(),
    crashReports: createCrashReports({
      system,
      redactor,
      timers,
      address: system.environment.KESTRELBY_CRASH_REPORTS ?? null,
    }),
    windows,
    page: {
      send: (event, payload) => {
        if (windows.mainWindow) link.send(windows.mainWindow, event, payload)
      },
    },
    devEnv: createDevEnv(system),
  }
}
