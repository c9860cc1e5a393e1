import { messageOf } from '../../common/error-message.ts'
import { SingleFlight } from '../../common/races.ts'
import { nextUpdaterState, type UpdaterEvent, type UpdaterState } from '../../common/updater/updater-state.ts'
import type { Account, Logger, PageEvents } from '../app-core/core.ts'
import type { Platform, SystemFacts } from '../platform/platform.ts'
import { checkFeedUrl, sessionUpdateFeed } from './feed-address.ts'
import type { UpdateClient } from './update-client.ts'

export interface UpdaterParts {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'application'>
  readonly log: Logger
  readonly page: PageEvents
  readonly account: Pick<Account, 'session'> & { setInAppUpdateSupport(supported: boolean): void }
  readonly client: UpdateClient
}

const firstUpdateCheckDelayMs = 60_000
const updateCheckIntervalMs = 6 * 60 * 60_000

function autoUpdateSupported({ id, packaged, environment }: SystemFacts): boolean {
  return id === 'win32' && packaged && environment.KESTRELBY_DISABLE_AUTO_UPDATE !== '1'
}

/** Looks for newer versions now and then, and follows the user's word on everything else. */
export class Updater {
  readonly #parts: UpdaterParts
  #state: UpdaterState = { status: 'idle', checked: false }
  readonly #check = new SingleFlight<UpdaterState>()
  #download: AbortController | null = null
  #installing = false
  #started = false

  constructor(parts: UpdaterParts) {
    this.#parts = parts
  }

  get state(): UpdaterState {
    return this.#state
  }

  /** Once the main window stands; later calls do nothing. */
  initUpdater(): void {
    if (this.#started) return
    this.#started = true
    const { platform, log, account, client } = this.#parts
    const { system, timers } = platform
    const supported = autoUpdateSupported(system)
    account.setInAppUpdateSupport(supported)
    if (!supported) {
      this.#applyUpdaterEvent({ kind: 'unsupported' })
      const disabled = system.environment.KESTRELBY_DISABLE_AUTO_UPDATE === '1'
      const { id: platformName, packaged } = system
      log.info('updater', 'auto-update unsupported on this build', { platform: platformName, packaged, disabled })
      return
    }
    client.onNotice((notice) => this.#applyUpdaterEvent(notice))
    timers.after(firstUpdateCheckDelayMs, () => {
      if (this.#state.status === 'idle' && !this.#state.checked) void this.checkForUpdates()
    })
    timers.every(updateCheckIntervalMs, () => void this.checkForUpdates())
  }

  /** The state after the check. Never disturbs a download, or one that waits to be installed. */
  async checkForUpdates(): Promise<UpdaterState> {
    if (this.#download || ['unsupported', 'downloading', 'downloaded'].includes(this.#state.status)) return this.#state
    return this.#check.run(() => this.#runCheck())
  }

  /** Ends when the download has ended; how it ended is in the state. */
  async downloadUpdate(): Promise<void> {
    const { status } = this.#state
    if (this.#download || (status !== 'available' && status !== 'error')) return
    const download = new AbortController()
    this.#download = download
    // From here on it is a download that fails or is cancelled, also before the first bytes have come.
    this.#applyUpdaterEvent({ kind: 'progress' })
    try {
      await this.#parts.client.download(download.signal)
    } catch {
      // The client's notice has told.
    } finally {
      this.#download = null
    }
  }

  cancelUpdateDownload(): void {
    this.#download?.abort()
  }

  async installUpdate(): Promise<void> {
    const { platform, log, client } = this.#parts
    if (this.#state.status !== 'downloaded' || this.#installing) return
    log.info('updater', 'quitAndInstall (visible installer, force-run)', { version: this.#state.version })
    this.#installing = true
    try {
      await client.install()
      platform.application.quit()
    } catch {
      // The client's notice has told.
      this.#installing = false
    }
  }

  async #runCheck(): Promise<UpdaterState> {
    const { log, client } = this.#parts
    try {
      await client.check(this.#resolveUpdateFeed())
    } catch (error) {
      log.debug('updater', 'check failed', { message: messageOf(error) })
    }
    return this.#state
  }

  #resolveUpdateFeed(): string {
    const { log, account } = this.#parts
    const feed = checkFeedUrl(sessionUpdateFeed(account.session()))
    if (feed.source === 'default' && feed.rejected) {
      log.warn('updater', `server update_feed_url rejected (${feed.rejected}) — using default feed`)
    }
    return feed.url
  }

  #applyUpdaterEvent(event: UpdaterEvent): void {
    const next = nextUpdaterState(this.#state, event)
    if (next === this.#state) return
    this.#state = next
    this.#parts.page.send('onUpdaterState', next)
  }
}

export function updaterOperations(updater: Updater, { version }: Pick<SystemFacts, 'version'>) {
  return {
    getAppVersion: () => version,
    updaterGetState: () => updater.state,
    updaterCheck: () => updater.checkForUpdates(),
    updaterDownload: () => updater.downloadUpdate(),
    updaterCancelDownload: () => updater.cancelUpdateDownload(),
    updaterInstall: () => updater.installUpdate(),
  }
}
