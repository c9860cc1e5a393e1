import { createAccountArea } from './account/account-area.ts'
import { zoomOperations } from './app-core/app-windows.ts'
import { type CoreServices, createCoreServices, type DesktopPlatform } from './app-core/create-core.ts'
import { logOperations } from './app-core/log-operations.ts'
import { MediaFiles } from './app-core/media-files.ts'
import { mediaOperations } from './app-core/media-operations.ts'
import { createOperationLayer } from './app-core/operation-layer.ts'
import { StartUp } from './app-core/start-up.ts'
import type { OperationTable } from './operations.ts'
import { productionOperations } from './production/operations.ts'
import { emptyLibrary } from './production/production-parts.ts'
import { accountOwnerKey } from './projects/recent/account-key.ts'
import { relayRunnerProgress } from './runner/progress-relay.ts'
import { createRunner } from './runner/runner.ts'
import { speechOperations } from './speech/operations.ts'

/** Every operation of the service process; the page's `desktop` object is derived from this type. */
export type Operations = ReturnType<typeof createAreas>['operations']

/** Makes every long-lived object once, in the order in which they need each other. */
export function composeService(platform: DesktopPlatform): StartUp {
  const core = createCoreServices(platform, {
    flushUnsaved: () => void core.json.flushDirtyJsonWrites(),
    dropPageWork: () => undefined,
  })
  const { log, windows, redactor, page } = core
  const { account, runner, media, operations } = createAreas(core)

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
      maskSecrets: redactor.maskSecrets,
    }),
  )
  return new StartUp({
    platform,
    log,
    windows,
    steps: {
      checkWorkRoot: async () => undefined,
      startCensus: () => undefined,
      cleanUps: [() => core.crashReports.sendWaiting()],
      startDiskLog: () => log.initDiskLog({ getOwnerKey: () => accountOwnerKey(account.account.session()) }),
      startAccount: () => account.account.start(),
      startRunner: () => runner.client.start(),
      resumeInterruptedIndexing: async () => undefined,
      setUpUpdater: () => undefined,
      connectMonitor: async () => undefined,
      warmCaches: () => account.warmCaches(),
      startVisualSweep: () => undefined,
      startRunnerUpkeep: () => runner.startUpkeep(),
    },
    quit: {
      stopMonitor: () => undefined,
      flushUnsaved: () => void core.json.flushDirtyJsonWrites(),
      closeAssistant: () => undefined,
      disposeRunner: () => runner.client.dispose(),
      flushLog: () => log.flushDiskLogSync(),
      reportCrash: (label, error) => core.crashReports.reportFatal(label, error),
    },
  })
}

function createAreas(core: CoreServices) {
  const { platform, log, page, redactor, windows } = core
  const account = createAccountArea({ ...core, keepOutOfLogs: redactor.registerSecret })
  const runner = createRunner({
    ...core,
    searchAddress: account.serviceAddress,
    requireCurrentVersion: () => account.account.requireCurrentVersion(),
    reportCrash: core.crashReports.reportMessage,
  })
  relayRunnerProgress({
    runner: runner.client,
    page,
    mainWindow: () => windows.mainWindow,
    isLongformRunning: () => false,
  })
  const media = new MediaFiles()
  const production = {
    platform,
    log,
    runner: runner.client,
    account: account.account,
    voicePresets: account.voicePresets,
    readSavedKey: () => null,
    devEnv: core.devEnv,
    requireCurrentVersion: () => account.account.requireCurrentVersion(),
    library: emptyLibrary,
    exportFolders: { exportDirParams: () => ({}) },
    openProject: async () => ({ ok: false as const, error: 'not yet' }),
    probeVideoForm: async () => null,
  }
  const operations = {
    ...zoomOperations,
    ...logOperations({ platform, log, redactor }),
    ...mediaOperations({ runner: runner.client, media, library: { fileOf: () => null } }),
    ...account.operations,
    ...productionOperations(production),
    ...speechOperations({
      ...production,
      maskSecrets: redactor.maskSecrets,
      narrationFolder: () => platform.system.folders.documents,
    }),
  }
  return { account, runner, media, operations }
}
