import { withinLimit } from '../../common/races.ts'
import type { Platform } from '../platform/platform.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import type { Logger } from './core.ts'

/**
 * What the areas add to the start and the end of the application. The order in which they run is decided here, in one
 * place; the work belongs to the areas.
 */
export interface StartUpSteps {
  /** Finds the work root; the main window waits for it. */
  readonly checkWorkRoot: () => Promise<void>
  /** Runs once the work root is known. */
  readonly afterWorkRoot: () => void
  /** Left-overs of earlier versions and of interrupted work; each is started without waiting for the others. */
  readonly cleanUps: readonly (() => Promise<void>)[]
  readonly startDiskLog: () => void
  readonly startAccount: () => void
  readonly startRunner: () => Promise<void>
  readonly resumeInterruptedIndexing: () => Promise<void>
  readonly setUpUpdater: () => void
  /** The channel monitor's session, its collector and its schedule. */
  readonly connectMonitor: () => Promise<void>
  /** Caches that are read at first use; warmed so that the first use is quick. */
  readonly warmCaches: () => void
  readonly startVisualSweep: () => void
  /** Keeps the display awake during heavy work and the runner whole. Returns the function that ends it. */
  readonly startRunnerUpkeep: () => () => void
}

export interface QuitSteps {
  readonly stopMonitor: () => void
  /** The last saves of the page, which has just closed. */
  readonly savesSettled: () => Promise<void>
  /** Everything unsaved, written now. */
  readonly flushUnsaved: () => void
  readonly closeAssistant: () => void | Promise<void>
  readonly disposeRunner: () => void
  /** The last lines of the log, written now. */
  readonly flushLog: () => void
  /** Only before a fatal exit. */
  readonly reportCrash: (label: string, error: unknown) => void
}

const savesLimitMs = 4_000

export interface StartUpParts {
  readonly platform: Platform
  readonly log: Logger
  readonly windows: AppWindows
  readonly steps: StartUpSteps
  readonly quit: QuitSteps
}

/** Starts the application once the desktop is ready, and ends it in order. */
export class StartUp {
  readonly #parts: StartUpParts
  #stopRunnerUpkeep: (() => void) | null = null

  constructor(parts: StartUpParts) {
    this.#parts = parts
  }

  /** Installs what must hold from the first moment on: fatal errors, windows, the end. */
  installHandlers(): void {
    const { platform, log, windows } = this.#parts
    process.on('uncaughtException', (error) => this.fatalExit('uncaughtException', error))
    process.on('unhandledRejection', (error) => this.fatalExit('unhandledRejection', error))
    // Whoever read this process's output may have gone, as a closed terminal does.
    for (const output of [process.stdout, process.stderr]) output.on('error', () => undefined)
    platform.application.onProcessGone(({ kind, details }) => {
      log.error('main', kind === 'page' ? 'render-process-gone' : 'child-process-gone', details)
    })
    platform.application.onSecondInstance(() => {
      this.#background('second instance', () => windows.focusForSecondInstance())
    })
    platform.application.onActivate(() => {
      if (platform.system.id !== 'darwin' || platform.windows.all().length > 0) return
      this.#background('activate', () => windows.createMainWindow())
    })
    platform.windows.onAllClosed(() => {
      if (platform.system.id !== 'darwin') platform.application.quit()
    })
    platform.application.onQuit(() => this.#quit())
  }

  async onAppReady(): Promise<void> {
    const { platform, log, windows, steps } = this.#parts
    // The slowest of all; the splash shows meanwhile.
    const runner = steps.startRunner().then(
      () => null,
      (error: unknown) => ({ error }),
    )
    await windows.createSplashWindow()

    const workRoot = steps.checkWorkRoot().catch((error: unknown) => {
      log.warn('main', '[work-root] 시작 확인 실패', error)
    })
    workRoot.then(() => steps.afterWorkRoot()).catch((error: unknown) => log.warn('main', '[start] work root', error))
    for (const cleanUp of steps.cleanUps) this.#background('clean-up', cleanUp)
    steps.startDiskLog()
    steps.startAccount()

    const failure = await runner
    if (failure) log.error('py-exit', 'runner start failed', failure.error)
    else this.#background('indexing', steps.resumeInterruptedIndexing)
    await workRoot
    if (platform.application.quitting) return

    await windows.createMainWindow()
    steps.setUpUpdater()
    this.#background('monitor', steps.connectMonitor)
    steps.warmCaches()
    steps.startVisualSweep()
    this.#stopRunnerUpkeep = steps.startRunnerUpkeep()
    if (!platform.system.packaged) log.info('main', 'development build', { version: platform.system.version })
  }

  /** Ends the process after a failure nobody planned for. What explains it, and what was unsaved, reaches the disk. */
  fatalExit(label: string, error: unknown): void {
    const { platform, log, steps, quit } = this.#parts
    // The start may have failed before the log was on the disk.
    attempt(steps.startDiskLog)
    log.error('main', label, error)
    for (const step of [() => quit.reportCrash(label, error), quit.flushUnsaved, quit.disposeRunner, quit.flushLog])
      attempt(step)
    setImmediate(() => platform.application.exit(1))
  }

  async #quit(): Promise<void> {
    const { quit } = this.#parts
    attempt(quit.stopMonitor)
    // The assistant's agents end beside the rest: each may take its time.
    const assistantClosed = Promise.resolve()
      .then(quit.closeAssistant)
      .catch(() => undefined)
    // A drive that hangs must not keep what is unsaved elsewhere from the disk.
    await withinLimit(quit.savesSettled(), savesLimitMs, undefined, this.#parts.platform.timers).catch(() => undefined)
    attempt(quit.flushUnsaved)
    attempt(() => this.#stopRunnerUpkeep?.())
    await assistantClosed
    attempt(quit.disposeRunner)
    attempt(quit.flushLog)
  }

  /** Work that nobody waits for; its failure is a line in the log and never ends the application. */
  #background(what: string, work: () => Promise<void>): void {
    Promise.resolve()
      .then(work)
      .catch((error: unknown) => this.#parts.log.warn('main', `[start] ${what}`, error))
  }
}

/** One step that fails must not keep the next from running, least of all while the application ends. */
function attempt(step: () => void): void {
  try {
    step()
  } catch (error) {
    console.error(error)
  }
}
