import { createCoreServices, type DesktopPlatform } from './app-core/create-core.ts'
import { legacyUserDataCopy } from './app-core/legacy-user-data.ts'
import { createOperationLayer } from './app-core/operation-layer.ts'
import { StartUp } from './app-core/start-up.ts'
import { type Areas, createAreas } from './areas.ts'
import type { OperationTable } from './operations.ts'
import { substituteSavedKeys } from './settings/saved-key-fields.ts'
import { clearRetiredUserData } from './storage/retired-data.ts'

/** Every operation of the service process; the page's `desktop` object is derived from this type. */
export type Operations = Areas['operations']

/** Joins the areas with the desktop and with the order in which the application starts and ends. */
export async function composeService(platform: DesktopPlatform): Promise<StartUp> {
  const { system } = platform
  if (system.packaged) await bringUserDataAlong(platform)
  const flushUnsaved = () => void services.json.flushDirtyJsonWrites()
  const dropPageWork = (reason: string) => areas.assistant.dropTools(reason)
  const services = createCoreServices(platform, { flushUnsaved, dropPageWork })
  const { log, windows, redactor, page, crashReports } = services
  const areas = createAreas(services)
  const { settings, accountArea, runnerService, library, projects, bundles, storage, updater, media, monitor } = areas

  platform.link.serveMedia(media.serveMediaRequest)
  platform.link.serveCalls(
    createOperationLayer(areas.operations satisfies OperationTable, {
      log,
      page,
      timers: platform.timers,
      maskSecrets: redactor.maskSecrets,
      mainWindow: () => windows.mainWindow,
      appPage: () => windows.appPageRef,
      foldCase: system.id === 'win32',
      holdRuns: (args) => runnerService.runs.holdRequested(args),
      substituteSavedKeys: (operation, args) => substituteSavedKeys(operation, args, settings.readSavedKey),
    }),
  )
  return new StartUp({
    platform,
    log,
    windows,
    steps: {
      checkWorkRoot: projects.checkWorkRoot,
      afterWorkRoot: () => {
        storage.startCensus()
        void bundles.cleanIoJournal()
      },
      cleanUps: [...storage.cleanUps, ...monitor.cleanUps, () => crashReports.sendWaiting()],
      startDiskLog: () => log.initDiskLog({ getOwnerKey: projects.owner }),
      startAccount: () => accountArea.account.start(),
      startRunner: () => runnerService.client.start(),
      resumeInterruptedIndexing: library.resumeInterruptedIndexing,
      setUpUpdater: () => updater.initUpdater(),
      connectMonitor: monitor.start,
      warmCaches: () => accountArea.warmCaches(),
      startVisualSweep: library.startVisualSweep,
      startRunnerUpkeep: () => runnerService.startUpkeep(),
    },
    quit: {
      stopMonitor: monitor.stop,
      savesSettled: async () => {
        await Promise.all([projects.savesSettled(), monitor.changesSettled()])
      },
      flushUnsaved,
      closeAssistant: areas.assistant.close,
      disposeRunner: () => runnerService.client.dispose(),
      flushLog: () => log.flushDiskLogSync(),
      reportCrash: (label, error) => crashReports.reportFatal(label, error),
    },
  })
}

/** Before anything reads the user data: what an earlier version left is taken over, or cleared where it may not stay. */
async function bringUserDataAlong({ system }: DesktopPlatform): Promise<void> {
  await legacyUserDataCopy(system.folders).catch((error: unknown) => {
    console.error('[migrate] legacy userData copy failed:', error)
  })
  await clearRetiredUserData(system).catch((error: unknown) => {
    console.warn('[retention] legacy youtube data cleanup failed:', error)
  })
}
