import { isSignedIn } from '../../../../common/account/account-scope.ts'
import { sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { isFastLaneCategory } from '../../../../common/monitor/hub-choices.ts'
import { hubLegacyResolvedKey } from '../../../../common/monitor/hub-folders.ts'
import {
  emptyHubState,
  type HubDocument,
  type HubState,
  normalizeHubState,
} from '../../../../common/monitor/hub-state.ts'
import { Generation, SerialQueue, type Timer, type Timers } from '../../../../common/races.ts'
import { patchStore, type Store } from '../../../../common/store.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { canEditHub, type HubRecord, type HubSync, isServerBacked } from '../state/hub-record.ts'
import { type HubStorage, hasLegacyHubSettings, mirrorHubState, readStoredHubState } from '../state/hub-storage.ts'
import { type FolderChange, tooManyChanges, updateHubStateWithRetry } from './revision-loop.ts'

export interface FolderDocumentParts {
  readonly store: Store<HubRecord>
  readonly storage: HubStorage
  readonly bridge: Pick<Desktop, 'monitorGetHubState' | 'monitorBootstrapHubState' | 'monitorUpdateHubState'>
  readonly timers: Timers
}

export const accountChanged = '계정이 바뀌어 폴더 변경을 취소했습니다.'
export const notConnected = '폴더 서버에 연결된 뒤 다시 시도해 주세요.'
const changedElsewhere = '다른 PC에서 폴더를 계속 변경 중입니다. 잠시 후 다시 시도해 주세요.'

const pollMs = 30_000
const retryMs = 15_000
/** The service says that its own connection is being prepared. */
const preparing = '준비 중'
const preparingRetryMs = 1_000

/**
 * The page's side of the folder document, which all computers of the account change. Changes wait for each other; each
 * is sent with the revision that it was made from, and made again when another computer was faster. They go on when the
 * screen is left.
 */
export class FolderDocument {
  readonly #parts: FolderDocumentParts
  readonly #loads = new Generation()
  #changes = new SerialQueue()
  #clock: Timer | null = null
  #isShown = false
  #isPolling = false
  #isAnswering = false
  /** Whose folders are shown. */
  #owner = ''
  /** Folders from before accounts, for which the user has to decide. */
  #legacy: HubState | null = null

  constructor(parts: FolderDocumentParts) {
    this.#parts = parts
  }

  /** A desk opens. What its user changed a moment ago is on its way, so the folders stay as they are shown. */
  enter(): void {
    this.#isShown = true
    const { sync } = this.#record
    if (this.#changes.size === 0 || sync !== 'ready' || !isServerBacked(this.#record)) return void this.load()
    this.#keepInStep()
    void this.#changes.settled().then(() => this.poll())
  }

  leave(): void {
    this.#isShown = false
    this.#clock?.cancel()
  }

  /** Nothing of this account may be shown or sent any more. */
  end(): void {
    this.leave()
    this.#loads.begin()
  }

  /**
   * Reads the folders anew; for a user who asks for it a lost connection is made again first. Changes that still wait are
   * called off.
   */
  async load({ isAsked = false }: { readonly isAsked?: boolean } = {}): Promise<void> {
    const { store, storage, bridge } = this.#parts
    const run = this.#loads.begin()
    this.#changes = new SerialQueue()
    this.#isPolling = false
    this.#isAnswering = false
    this.#legacy = null
    const known = this.#record.accepted
    const { account, place, sync: before } = this.#record
    const isFastLane = place?.category ? isFastLaneCategory(place.category.id) : false
    // The account's last known folders: without them, an outage would look like a hub that nobody has used yet.
    const hub =
      isSignedIn(account) || !isServerBacked(this.#record) ? this.#keepSame(this.#storedState()) : emptyHubState
    patchStore(store, { hub, accepted: null, isConfirmed: false, clockOffset: 0, syncProblem: null, filterEdits: {} })
    if (!isServerBacked(this.#record)) {
      this.#accept({ ...uninitialized, state: hub }, run, { isConfirmed: false })
      return
    }
    if (account.status !== 'valid') return this.#show({ sync: 'offline' })
    if (isFastLane && known?.initialized) this.#accept(known, run, { isConfirmed: false })
    // Whoever looks at their folders without a connection goes on looking at them while it is tried again.
    else if (account.owner !== this.#owner || before !== 'offline' || isAsked) this.#show({ sync: 'loading' })
    try {
      const options = { ...(isFastLane && { fastLane: true }), ...(isAsked && { reconnect: true }) }
      const hasOptions = isFastLane || isAsked
      const document = await bridge.monitorGetHubState(account.owner, ...(hasOptions ? [options] : []))
      if (this.#loads.isStale(run)) return
      if (document.initialized) storage.write(hubLegacyResolvedKey, true)
      const hasLegacy = !document.initialized && hasLegacyHubSettings(storage)
      if (hasLegacy) this.#legacy = this.#legacyState()
      this.#accept(document, run, { force: true, sync: hasLegacy ? 'awaiting-legacy' : 'ready' })
    } catch (error) {
      if (!this.#loads.isStale(run)) this.#show({ sync: 'offline', syncProblem: failureSentence(error, 'company') })
    }
  }

  /** Takes a document that came with another answer. False when it belongs to an account that has left. */
  accept(document: HubDocument): boolean {
    return this.#accept(document, this.#loads.current)
  }

  /** Looks whether another computer has changed something. */
  async poll(): Promise<void> {
    const { account, sync } = this.#record
    if (!this.#isShown || this.#isPolling || sync !== 'ready' || !account.owner) return
    const run = this.#loads.current
    const before = this.#record.accepted
    this.#isPolling = true
    try {
      const document = await this.#parts.bridge.monitorGetHubState(account.owner)
      if (this.#loads.isStale(run)) return
      this.#show({ syncProblem: null })
      const { accepted } = this.#record
      const isNews = document.initialized
        ? document.revision !== accepted?.revision
        : accepted?.initialized && accepted === before
      if (isNews) this.#accept(document, run, { force: true })
    } catch (error) {
      if (!this.#loads.isStale(run)) this.#show({ syncProblem: failureSentence(error, 'company') })
    } finally {
      if (!this.#loads.isStale(run)) this.#isPolling = false
    }
  }

  /** The one way to change the folders. Returns them as they are then stored; fails with a sentence for the user. */
  change(change: FolderChange): Promise<HubState> {
    const run = this.#loads.current
    const wasEditable = canEditHub(this.#record)
    return this.#changes.run(async () => {
      this.#refuseStale(run)
      const { accepted } = this.#record
      if (!accepted || !wasEditable) throw new Error(notConnected)
      try {
        return await this.#send(change, accepted, run)
      } catch (error) {
        const isTooSlow = error instanceof Error && error.message === tooManyChanges
        const failure = new Error(isTooSlow ? changedElsewhere : failureSentence(error, 'company'), { cause: error })
        if (!this.#loads.isStale(run)) {
          this.#show({ syncProblem: failure.message })
          this.#showState(this.#record.accepted?.state ?? this.#record.hub)
        }
        throw failure
      }
    })
  }

  /** What the user said about the folders from before accounts. */
  async answerLegacy(wantsImport: boolean): Promise<void> {
    if (this.#isAnswering) return
    const run = this.#loads.current
    this.#isAnswering = true
    const state = wantsImport ? (this.#legacy ?? this.#legacyState()) : emptyHubState
    this.#legacy = null
    this.#show({ sync: 'loading' })
    try {
      const document = await this.#parts.bridge.monitorBootstrapHubState(state, this.#record.account.owner)
      if (this.#loads.isStale(run)) return
      this.#parts.storage.write(hubLegacyResolvedKey, true)
      this.#accept(document, run)
    } catch (error) {
      if (!this.#loads.isStale(run)) this.#show({ sync: 'offline', syncProblem: failureSentence(error, 'company') })
    } finally {
      if (!this.#loads.isStale(run)) this.#isAnswering = false
    }
  }

  get #record(): HubRecord {
    return this.#parts.store.get()
  }

  async #send(change: FolderChange, accepted: HubDocument, run: number): Promise<HubState> {
    const { bridge } = this.#parts
    const { owner } = this.#record.account
    const next = normalizeHubState(change(accepted.state))
    this.#showState(next)
    let document = accepted
    if (!accepted.initialized) {
      document = await bridge.monitorBootstrapHubState(next, owner)
      this.#refuseStale(run)
      this.#accept(document, run)
      if (document.created) return document.state
    }
    const stored = await updateHubStateWithRetry({
      document,
      change,
      update: async (state, revision) => {
        const before = this.#record.accepted
        const result = await bridge.monitorUpdateHubState(state, revision, owner)
        this.#refuseStale(run)
        if (!result.initialized && this.#record.accepted === before) this.#accept(result, run, { force: true })
        return result
      },
      onDocument: (newer) => this.#accept(newer, run),
    })
    // Nothing had to be sent when the folders already were so.
    if (stored === accepted) this.#showState(stored.state)
    return stored.state
  }

  #refuseStale(run: number): void {
    if (this.#loads.isStale(run)) throw new Error(accountChanged)
  }

  /** Older news than what is shown is ignored; only with `force` may the folders be gone. */
  #accept(
    document: HubDocument,
    run: number,
    { force = false, sync = 'ready', isConfirmed = true }: Acceptance = {},
  ): boolean {
    if (this.#loads.isStale(run)) return false
    const { store, storage, timers } = this.#parts
    const { accepted } = this.#record
    const isOlder = document.initialized ? document.revision < (accepted?.revision ?? 0) : !force
    if (accepted?.initialized && isOlder) return true
    const isGone = !document.initialized && isServerBacked(this.#record)
    const state = this.#keepSame(isGone ? emptyHubState : normalizeHubState(document.state))
    const { serverNow } = document
    // In one step: whoever follows the record must never see folders that may be changed but aren't these.
    patchStore(store, {
      hub: state,
      accepted: { ...document, state },
      isConfirmed,
      ...(Number.isFinite(serverNow) && { clockOffset: Number(serverNow) - timers.now() }),
      sync,
      syncProblem: null,
    })
    if (isServerBacked(this.#record)) this.#owner = this.#record.account.owner
    mirrorHubState(storage, state)
    this.#keepInStep()
    return true
  }

  #showState(state: HubState): void {
    const hub = this.#keepSame(state)
    if (hub !== this.#record.hub) patchStore(this.#parts.store, { hub })
  }

  /** What says the same as before keeps its identity. */
  #keepSame(state: HubState): HubState {
    const { hub } = this.#record
    const keep = <Name extends keyof HubState>(name: Name) =>
      sameJson(state[name], hub[name]) ? hub[name] : state[name]
    const kept: HubState = {
      folders: keep('folders'),
      channelFolder: keep('channelFolder'),
      folderCriteria: keep('folderCriteria'),
      folderFilters: keep('folderFilters'),
      folderAssignee: keep('folderAssignee'),
      trackAt: keep('trackAt'),
    }
    const isSame = Object.entries(kept).every(([name, part]) => part === Reflect.get(hub, name))
    return isSame ? hub : kept
  }

  #show(change: Partial<Pick<HubRecord, 'sync' | 'syncProblem'>>): void {
    const before = this.#record
    const isNews = Object.entries(change).some(([name, value]) => Reflect.get(before, name) !== value)
    if (isNews) patchStore(this.#parts.store, change)
    if (change.sync) this.#keepInStep()
  }

  /** Looks for changes of other computers while connected, and tries to connect while not. */
  #keepInStep(): void {
    this.#clock?.cancel()
    if (!this.#isShown) return
    const { timers } = this.#parts
    const { sync, syncProblem, account } = this.#record
    if (sync === 'ready') this.#clock = timers.every(pollMs, () => void this.poll())
    if (sync === 'offline' && isSignedIn(account)) {
      const delay = syncProblem?.includes(preparing) ? preparingRetryMs : retryMs
      this.#clock = timers.after(delay, () => void this.load())
    }
  }

  #storedState(): HubState {
    return readStoredHubState((name) => this.#parts.storage.read(name))
  }

  #legacyState(): HubState {
    return readStoredHubState((name) => this.#parts.storage.readUnscoped(name))
  }
}

interface Acceptance {
  readonly force?: boolean
  readonly sync?: HubSync
  /** The server has said so since the last load began. */
  readonly isConfirmed?: boolean
}

const uninitialized: HubDocument = {
  initialized: false,
  revision: 0,
  state: emptyHubState,
  updatedAt: null,
  created: false,
  criteriaUpdated: false,
  rescanRevisions: {},
}
