import { createCoreServices, type DesktopPlatform } from './app-core/create-core.ts'
import { createOperationLayer } from './app-core/operation-layer.ts'
import { StartUp } from './app-core/start-up.ts'
import { type Areas, createAreas } from './areas.ts'
import type { OperationTable } from './operations.ts'
import type { AppWindow } from './platform/platform.ts'
import { substituteSavedKeys } from './settings/saved-key-fields.ts'
import { moveProfileLogos } from './settings/settings-store.ts'

/** Every operation of the service process; the page's `desktop` object is derived from this type. */
export type Operations = Areas['operations']

/** Joins the areas with the desktop and with the order in which the application starts and ends. */
export function composeService(platform: DesktopPlatform, splash: Promise<AppWindow>): StartUp {
  const { system } = platform
  const flushUnsaved = () => void services.json.flushDirtyJsonWrites()
  const dropPageWork = (reason: string) => areas.assistant.dropTools(reason)
  const services = createCoreServices(platform, { splash, flushUnsaved, dropPageWork })
  const { log, windows, redactor, page, crashReports } = services
  const areas = createAreas(services)
  const {
    settings,
    accountArea,
    runnerService,
    library,
    projects,
    bundles,
    storage,
    longform,
    updater,
    media,
    monitor,
  } = areas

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
      once: (call, work) => areas.orders.once(call, work),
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
      cleanUps: [
        ...storage.cleanUps,
        ...monitor.cleanUps,
        () => moveProfileLogos(settings, system),
        () => crashReports.sendWaiting(),
      ],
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
        await Promise.all([projects.savesSettled(), monitor.changesSettled(), longform.notesSettled()])
      },
      flushUnsaved,
      closeAssistant: areas.assistant.close,
      disposeRunner: () => runnerService.client.dispose(),
      flushLog: () => log.flushDiskLogSync(),
      reportCrash: (label, error) => crashReports.reportFatal(label, error),
    },
  })
}
