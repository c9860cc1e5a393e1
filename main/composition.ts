import { AppWindows, zoomOperations } from './app-core/app-windows.ts'
import type { Logger } from './app-core/core.ts'
import { MediaFiles } from './app-core/media-files.ts'
import { mediaOperations } from './app-core/media-operations.ts'
import { createOperationLayer } from './app-core/operation-layer.ts'
import { StartUp } from './app-core/start-up.ts'
import type { OperationTable } from './operations.ts'
import type { PageLink } from './platform/page-link.ts'
import type { Platform } from './platform/platform.ts'

export async function composeService(platform: Platform & { readonly link: PageLink }): Promise<StartUp> {
  const write = (level: string) => (source: string, message: string, data?: unknown) =>
    console.log(level, source, message, data ?? '')
  const log: Logger = { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
  const windows = new AppWindows({ platform, log, flushUnsaved: () => undefined, dropPageWork: () => undefined })
  const media = new MediaFiles()
  const page = {
    send: (event: string, payload: unknown) => {
      if (windows.mainWindow) platform.link.send(windows.mainWindow, event, payload)
    },
  }
  const operations = createOperations(media)
  platform.link.serveMedia(media.serveMediaRequest)
  platform.link.serveCalls(
    createOperationLayer(operations satisfies OperationTable, {
      log,
      page,
      timers: platform.timers,
      mainWindow: () => windows.mainWindow,
      appPage: () => windows.appPageRef,
      foldCase: platform.system.id === 'win32',
      substituteSavedKeys: (_operation, args) => args,
      maskSecrets: (text) => text,
    }),
  )
  const nothing = async () => undefined
  return new StartUp({
    platform,
    log,
    windows,
    steps: {
      checkWorkRoot: nothing,
      startCensus: () => undefined,
      cleanUps: [],
      startDiskLog: nothing,
      startRunner: nothing,
      resumeInterruptedIndexing: nothing,
      setUpUpdater: () => undefined,
      connectMonitor: nothing,
      warmCaches: () => undefined,
      startVisualSweep: () => undefined,
      watchPower: () => undefined,
      scheduleRunnerMaintenance: () => () => undefined,
    },
    quit: {
      stopMonitor: () => undefined,
      flushUnsaved: () => undefined,
      closeAssistant: () => undefined,
      disposeRunner: () => undefined,
      flushLog: () => undefined,
    },
  })
}

function createOperations(media: MediaFiles) {
  return {
    ...zoomOperations,
    ...mediaOperations({
      runner: { call: async () => ({}), onProgress: () => () => undefined },
      media,
      library: { fileOf: () => null },
    }),
  }
}

export type Operations = ReturnType<typeof createOperations>
