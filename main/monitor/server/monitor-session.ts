import { messageOf } from '../../../common/error-message.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { defaultCriteria } from '../../../common/monitor/monitor-records.ts'
import { type Timer, type Timers, withinLimit } from '../../../common/races.ts'
import { refusalText } from '../../account/account-service.ts'
import type { Account, Logger } from '../../app-core/core.ts'
import type { Collector } from '../collector/collector.ts'
import { defaultSchedules, trimmedOwner } from '../state/monitor-state.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import { loadStateBundle, MatchPagingDrift } from './load-state.ts'
import { ServerLanes } from './server-lanes.ts'
import type { StateBundle } from './state-bundle.ts'
import { isoTime } from './strict-values.ts'

export interface MonitorSessionParts {
  readonly store: MonitorStore
  readonly collector: Pick<Collector, 'start' | 'stop' | 'setOnline'>
  readonly account: Pick<Account, 'deviceCredential' | 'session' | 'refresh' | 'service'>
  readonly timers: Timers
  readonly log: Logger
  readonly newId: () => string
}

/**
 * Failures of "core" calls say that the server is in trouble, so the collection rests; figures can wait without that.
 */
export type CallClass = 'core' | 'snapshot'

export type AskServer = (fn: string, params: JsonRecord, callClass?: CallClass) => Promise<unknown>

const answerLimitMs = 15_000
const refreshMs = 60_000
const refusalPauseMs = 5 * 60_000
const connectWaitMs = 20_000

/**
 * The monitor's connection to the account service: connects for the account that is signed in, refreshes every minute,
 * rests while the service is in trouble and heals by itself. A refusal of the account ends it until the account has been
 * confirmed anew.
 */
export class MonitorSession {
  readonly lanes: ServerLanes
  /** Told whenever the services of the session come or go. */
  onServicesChanged: (installed: boolean) => void = () => undefined

  readonly #parts: MonitorSessionParts
  #ready = false
  #installed = false
  #reconnectWanted = false
  #refreshing = false
  #timer: Timer | null = null
  #connecting: Promise<boolean> | null = null

  constructor(parts: MonitorSessionParts) {
    this.#parts = parts
    this.lanes = new ServerLanes(() => parts.store.owner, parts.log)
  }

  /** The server's lists are here and current. */
  get ready(): boolean {
    return this.#ready
  }

  get installed(): boolean {
    return this.#installed
  }

  /** Nothing here will connect by itself: the account isn't valid. */
  get hasEnded(): boolean {
    return !this.#timer && !this.#connecting
  }

  /** True once the session is ready. Never fails; a newer call makes an older one void. */
  connect(): Promise<boolean> {
    const attempt = this.#start().finally(() => {
      if (this.#connecting === attempt) this.#connecting = null
    })
    this.#connecting = attempt
    return attempt
  }

  async waitForConnect(limitMs = connectWaitMs): Promise<void> {
    if (this.#connecting) await withinLimit(this.#connecting, limitMs, false, this.#parts.timers)
  }

  async disconnect(): Promise<void> {
    this.#ready = false
    this.#end()
    this.#parts.store.setAvailable(false)
    await this.lanes.settled()
  }

  ask: AskServer = async (fn, params, callClass = 'core') => {
    const { account, timers } = this.#parts
    const credential = await account.deviceCredential()
    const limit = new AbortController()
    const timer = timers.after(answerLimitMs, () => limit.abort(new Error('The server did not answer within 15 s.')))
    const { epoch } = this.lanes
    // An answer to an older session says nothing about this one.
    const isCurrent = () => epoch === this.lanes.epoch
    const suspend = () => {
      if (callClass === 'core' && isCurrent()) this.suspend()
    }
    try {
      const reply = await account.service.rpc({ credential, fn, params, signal: limit.signal }).catch((error) => {
        if (this.lanes.connected) suspend()
        throw error
      })
      if (reply.ok) return reply.data
      if (reply.status === 401 || reply.status === 403) {
        if (isCurrent()) {
          this.#end()
          this.suspend()
          this.#reconnectOnceConfirmed()
        }
      } else if (reply.status === 429 || reply.status >= 500) suspend()
      // The status tells what to do, whatever word the server has for it.
      throw new Error(refusalText(reply, `monitor-sync ${fn}`))
    } finally {
      timer.cancel()
    }
  }

  /** The collection rests. The refresh goes on trying, and its first success ends the rest. */
  suspend(): void {
    this.#ready = false
    this.#reconnectWanted = true
    this.#parts.collector.stop()
    this.#parts.collector.setOnline(false)
  }

  #end(): void {
    this.lanes.close()
    this.#stopTimer()
    this.#install(false)
  }

  #install(installed: boolean): void {
    if (!installed && !this.#installed) return
    this.#installed = installed
    this.onServicesChanged(installed)
  }

  #stopTimer(): void {
    this.#timer?.cancel()
    this.#timer = null
  }

  async #start(): Promise<boolean> {
    const { store, log } = this.#parts
    this.#end()
    const epoch = this.lanes.epoch
    this.#ready = false
    this.#reconnectWanted = false
    store.setAvailable(false)
    try {
      if (!(await this.#takeUpAccount(epoch))) return false
      this.lanes.open()
      const bundle = await this.#loadInitialized(epoch)
      if (!bundle) return false
      this.#apply(bundle)
      this.#install(true)
      this.#startRefresh()
      const { channels, matches } = bundle.state
      log.info('monitor-sync', 'server state loaded', { channels: channels.length, matches: matches.length })
      return true
    } catch (error) {
      if (epoch === this.lanes.epoch) {
        this.#ready = false
        this.lanes.hold()
        this.#install(false)
        this.#stopTimer()
        if (error instanceof MatchPagingDrift) this.suspend()
        if (this.#reconnectWanted) this.#reconnectLater()
        else this.#reconnectOnceConfirmed()
      }
      log.warn('monitor-sync', 'server startup failed; monitor disabled', { message: messageOf(error) })
      return false
    }
  }

  /** Makes the local state the signed-in account's. False when there is nobody to connect for. */
  async #takeUpAccount(epoch: number): Promise<boolean> {
    const { store, account } = this.#parts
    // Waits for the account service's first word on the account; what it was stands in the session.
    await account.deviceCredential().catch(() => null)
    if (epoch !== this.lanes.epoch) return false
    const { status, email } = account.session()
    const owner = trimmedOwner(email)
    const takeUp = () => {
      if (store.owner && store.owner !== owner) store.reset(owner)
      else store.adopt(owner)
    }
    if (status === 'valid' && owner) {
      takeUp()
      store.setAvailable(false)
      return true
    }
    if (status === 'unvalidated') {
      if (owner) takeUp()
      store.setAvailable(false)
      this.suspend()
      this.#reconnectLater()
      return false
    }
    store.reset(owner)
    store.setAvailable(false)
    return false
  }

  /** The account's state; an account without one gets it first. Null when a newer attempt has begun. */
  async #loadInitialized(epoch: number): Promise<StateBundle | null> {
    const { timers, newId } = this.#parts
    const isStale = () => epoch !== this.lanes.epoch || !this.lanes.connected
    const settings = { p_criteria: defaultCriteria, p_schedules: defaultSchedules(newId), p_last_seen_at: null }
    let bundle = await this.#load()
    if (isStale()) return null
    if (!bundle.initialized) {
      await this.ask('monitor_state_bootstrap', { p_channels: [], p_matches: [], ...settings })
      if (isStale()) return null
      bundle = await this.#load()
      if (isStale()) return null
      if (!bundle.initialized) throw new Error('monitor server bootstrap did not initialize account state')
    }
    if (!bundle.state.settings) {
      await this.ask('monitor_settings_set', { ...settings, p_updated_at: isoTime(timers.now()) })
      if (isStale()) return null
      bundle = await this.#load()
      if (isStale()) return null
      if (!bundle.state.settings) throw new Error('monitor server settings did not initialize')
    }
    return bundle
  }

  #load(): Promise<StateBundle> {
    const { timers, log } = this.#parts
    return loadStateBundle({
      ask: this.ask,
      timers,
      log,
      isConnected: () => this.lanes.connected,
      onBadReply: () => {
        if (this.lanes.connected) this.suspend()
      },
    })
  }

  #apply({ hub, state }: StateBundle): void {
    const { store, collector } = this.#parts
    store.setHub(hub.initialized ? hub.state : null, false)
    store.applyServerState(state)
    this.#ready = true
    this.#reconnectWanted = false
    collector.setOnline(true)
  }

  #startRefresh(): void {
    this.#stopTimer()
    this.#timer = this.#parts.timers.every(refreshMs, () => {
      // One that waits behind slow calls is enough.
      if (this.#refreshing) return
      this.#refreshing = true
      this.#refresh()
        .catch(() => {
          // The lane has logged it; the next refresh tries again.
        })
        .finally(() => {
          this.#refreshing = false
        })
    })
  }

  #refresh(): Promise<void> {
    return this.lanes.run({
      lane: 'core',
      label: 'server refresh',
      run: async (guard) => {
        const bundle = await this.#load()
        guard()
        this.#apply(bundle)
        this.#parts.collector.start()
      },
    })
  }

  #reconnectLater(): void {
    this.#stopTimer()
    this.#timer = this.#parts.timers.after(refreshMs, () => void this.#reconnect())
  }

  async #reconnect(): Promise<void> {
    if (await this.connect()) this.#parts.collector.start()
  }

  /** One refusal may be a slip of the service. Whether the account is still valid is its own check's to say. */
  #reconnectOnceConfirmed(): void {
    const { account, timers } = this.#parts
    const { epoch } = this.lanes
    this.#stopTimer()
    this.#timer = timers.after(refusalPauseMs, async () => {
      const { status } = await account.refresh().catch(() => account.session())
      if (epoch !== this.lanes.epoch) return
      if (status === 'valid' || status === 'unvalidated') await this.#reconnect()
      else this.#stopTimer()
    })
  }
}
