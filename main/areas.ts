import { join } from 'node:path'
import type { ToastRecord } from '../common/app/toast.ts'
import { createAccountArea } from './account/account-area.ts'
import { createAiGateway } from './ai-gateway/ai-gateway.ts'
import type { CoreServices } from './app-core/create-core.ts'
import { referenceArchiveOperations } from './archive/reference-archive.ts'
import { createAssistant } from './assistant/assistant.ts'
import { createBundles } from './bundles/bundles.ts'
import { createEditors } from './editors/editors.ts'
import { filePickerOperations } from './files/file-pickers.ts'
import { MediaFiles } from './files/media-files.ts'
import { mediaOperations } from './files/media-operations.ts'
import { shellOperations } from './files/open-path.ts'
import { issueOperations } from './issue/issue-operations.ts'
import { createSourceLibrary } from './library/source-library.ts'
import { logOperations } from './logging/log-operations.ts'
import { createLongform } from './longform/longform.ts'
import { createMonitor } from './monitor/monitor.ts'
import { joinOperations } from './operations.ts'
import { OrderBook } from './orders/order-book.ts'
import { plotOperations } from './plot/plot-research.ts'
import { productionOperations } from './production/operations.ts'
import type { ProductionParts } from './production/production-parts.ts'
import { createProjects } from './projects/projects.ts'
import { relayRunnerProgress } from './runner/progress-relay.ts'
import { createRunner } from './runner/runner.ts'
import { editHistoryOperations } from './saved-work/edit-history.ts'
import { remakeTemplateOperations } from './saved-work/remake-templates.ts'
import { createKeyCheck } from './settings/key-check.ts'
import { pageMemoryOperations } from './settings/page-memory.ts'
import { settingsOperations } from './settings/settings-operations.ts'
import { createSettingsStore } from './settings/settings-store.ts'
import { speechOperations } from './speech/operations.ts'
import { diagnoseRunnerFailure } from './storage/census/missing-work-folder.ts'
import { createStorage } from './storage/storage.ts'
import { supportOperations } from './support/operations.ts'
import { createThumbnails } from './thumbnails/thumbnails.ts'
import { createUpdaterArea } from './updater/updater-area.ts'
import { zoomOperations } from './windows/window-zoom.ts'

export type Areas = ReturnType<typeof createAreas>

/**
 * Every area of the service process, made once and in the order in which they need each other, and the operations that
 * they offer the page.
 */
export function createAreas(services: CoreServices) {
  const { platform, log, page, redactor, windows, json } = services
  const { system } = platform
  const settings = createSettingsStore({ system, secureStrings: platform.secureStrings, redactor })
  const keyCheck = createKeyCheck({ address: services.devEnv('KESTRELBY_KEY_CHECK_URL') })
  const accountArea = createAccountArea({
    ...services,
    keepOutOfLogs: redactor.registerSecret,
    // The runner is made after the account that it works for.
    runsEnded: () => runnerService.runs.ended(),
  })
  const { account, voicePresets } = accountArea
  const requireCurrentAppVersion = () => account.requireCurrentAppVersion()
  const runnerService = createRunner({
    ...services,
    searchAddress: account.service.appServerBaseUrl,
    requireCurrentAppVersion,
    reportCrash: services.crashReports.reportMessage,
    callErrorObserver: (method, params) => void diagnoseRunnerFailure(method, params, log),
  })
  const { client: runner, heavyJobs, runs } = runnerService
  const core = { ...services, account, runner }

  const library = createSourceLibrary(core, { heavyJobs })
  const projects = createProjects(core, {
    json,
    runs,
    hasHeavyJobs: () => heavyJobs.pendingHeavyJobs > 0,
    libraryFolders: library.libraryFolders,
    // The writer is made after the folders that it works in.
    abortScriptWrite: () => longform.abortScriptWrite(),
  })
  const orders = new OrderBook({
    folder: join(platform.system.folders.userData, 'orders'),
    account: projects.owner,
    isQuitting: () => platform.application.quitting,
    timers: platform.timers,
    page,
  })
  const bundles = createBundles(core, { json, projects, redactor, readOwnerLogTail: log.readOwnerLogTail })
  const storage = createStorage(core, { json, projects })
  const editors = createEditors(core, { noteDraftInstalled: projects.records.noteDraftInstalled })
  const thumbnails = createThumbnails(core, { json, projects })
  const updaterArea = createUpdaterArea(core)
  const media = new MediaFiles()
  const gateway = createAiGateway(account, platform.timers)
  const monitor = createMonitor(core, {
    gateway,
    readSavedKey: settings.readSavedKey,
    accountSwitch: accountArea.accountSwitch,
  })
  const production = {
    ...core,
    runs,
    voicePresets,
    requireCurrentAppVersion,
    library,
    readSavedKey: settings.readSavedKey,
    exportFolders: { exportDirParams: (folder) => ({ ...projects.workFolders.exportDirParams(folder) }) },
    openProject: editors.openPathWithTimeout,
    probeVideoForm: monitor.videoPlatform.probeVideoForm,
  } satisfies ProductionParts
  const longform = createLongform(core, {
    settings,
    keyCheck,
    projects,
    heavyJobs,
    runs,
    orders,
    accountSwitch: accountArea.accountSwitch,
    gateway,
    windows,
    reportReproduceWarning: bundles.reportReproduceWarning,
    openProject: editors.openPathWithTimeout,
    isCapcutRunning: editors.isCapcutRunning,
  })
  const assistant = createAssistant(core, {
    workspaceDir: () => projects.workFolders.workspaceDir(),
    screenOpen: () => windows.mainWindow?.destroyed === false,
    runs,
    accountSwitch: accountArea.accountSwitch,
  })
  relayRunnerProgress({
    runner,
    page,
    mainWindow: () => windows.mainWindow,
    isLongformRunning: longform.isLongformRunning,
  })

  const showToast = (toast: ToastRecord) => page.send('onToast', toast)
  const operations = joinOperations(
    zoomOperations,
    logOperations(core),
    mediaOperations({ runner, media, library }),
    settingsOperations({ settings, keyCheck, redactor, showToast }),
    pageMemoryOperations({ system, json, showToast }),
    shellOperations({
      platform,
      uncRoots: () => [...library.libraryFolders(), ...projects.workRoots.knownRoots()],
      warn: console.warn,
    }),
    filePickerOperations({
      platform,
      link: platform.link,
      runner,
      rememberPickedImage: thumbnails.rememberPickedImage,
      workRoot: () => projects.workRoots.root(),
    }),
    accountArea.operations,
    updaterArea.operations,
    supportOperations({
      ...core,
      ownerKey: projects.owner,
      mainWindow: () => windows.mainWindow,
      readOwnerLogTail: log.readOwnerLogTail,
      redact: redactor.redact,
    }),
    productionOperations({
      ...production,
      beginExportRecord: projects.records.beginRemakeExport,
      markRemade: monitor.operations.monitorMarkRemade,
    }),
    issueOperations(production),
    speechOperations({
      ...production,
      orders,
      maskSecrets: redactor.maskSecrets,
      narrationOutDir: () => projects.workFolders.narrationDir(),
    }),
    projects.operations,
    orders.operations,
    longform.operations,
    assistant.operations,
    monitor.operations,
    monitor.marketOperations,
    plotOperations(core, gateway),
    bundles.operations,
    storage.operations,
    thumbnails.operations,
    editors.operations,
    library.operations,
    editHistoryOperations({ ...platform, showToast: (toast) => page.send('onToast', toast) }),
    remakeTemplateOperations(system),
    referenceArchiveOperations({
      ...production,
      fetchChannelVideos: (channel) => monitor.videoPlatform.fetchChannelVideos(channel),
    }),
  )
  return {
    settings,
    accountArea,
    runnerService,
    library,
    projects,
    bundles,
    storage,
    longform,
    assistant,
    media,
    monitor,
    orders,
    operations,
    updater: updaterArea.updater,
  }
}
