import type { PageEvents, Runner } from '../app-core/core.ts'
import type { AppWindow } from '../platform/platform.ts'

/** Passes the runner's news on to the page, and an assembly's also to the taskbar. Returns the stop function. */
export function relayRunnerProgress(options: {
  readonly runner: Runner
  readonly page: PageEvents
  readonly mainWindow: () => AppWindow | null
  readonly isLongformRunning: () => boolean
}): () => void {
  return options.runner.onProgress((progress) => {
    options.page.send('onProgress', progress)
    if (progress.job_id !== 'longform_execute' || !options.isLongformRunning()) return
    setTaskbarProgress(options.mainWindow(), progress.percent / 100)
  })
}

/** A value from 0 to 1 shows the window's bar in the taskbar; null takes it away. */
export function setTaskbarProgress(window: AppWindow | null, value: number | null): void {
  if (!window || window.destroyed) return
  window.setTaskbarProgress(value === null || !Number.isFinite(value) ? null : Math.min(1, Math.max(0, value)))
}
