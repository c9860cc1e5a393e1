import type { UpdaterEvent } from '../../common/updater/updater-state.ts'

/**
 * Finds, downloads and runs newer versions of the application. It tells what happens through its notices; a failed or
 * cancelled step gives its notice too, and then rejects.
 */
export interface UpdateClient {
  onNotice(listener: (notice: UpdaterEvent) => void): void
  check(feedUrl: string): Promise<void>
  /** Downloads what the last check found. */
  download(signal: AbortSignal): Promise<void>
  /** Starts the downloaded installer, which waits for the application to end and starts the new one. */
  install(): Promise<void>
}
