/*
 * Keeps what has been learned about the agent program on this computer (sign-in state, models,
 * usage), each answer with the time it was taken. Reads go through the status first: the program
 * is located every time, but the account is asked only when the kept answer is old, unknown or a
 * fresh one is demanded. Model and usage reads build on that and start a probe when nothing newer
 * is at hand. Installing, updating and signing out change the same kept state, so an account read
 * that finishes late has to prove that it is still the newest before it may store its result.
 */
import path from 'node:path'
import {
  type AgentModel,
  agentErrorCodes,
  type ClaudeAccount,
  type ClaudeSource,
  modelIdPrefix,
  type UsageSnapshot,
  type UsageWindow,
} from '../../../common/assistant/agent-account.ts'
import type { InstallProgress } from '../../../common/assistant/assistant-events.ts'
import { messageOf } from '../../../common/error-message.ts'
import { type JsonRecord, parseJson, recordOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { Generation, SingleFlight } from '../../../common/races.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { readPatiently } from '../../files/patience.ts'
import type { ClaudeProbe } from '../program/claude-probe.ts'
import { type ClaudeLocation, pinnedClaudeVersion } from '../program/claude-program.ts'
import { builtInModels, type ModelEntry, readModelEntries, toAgentModel } from './agent-models.ts'
import { noUsage, toUsageSnapshot } from './agent-usage.ts'
import { AgentRpcError, type BridgeOptions } from './bridge-options.ts'

/**
 * Null in `installed` or `signedIn` means that it isn't known, which is different from false:
 * callers let an unknown sign-in pass in some places and stop it in others.
 */
export interface ProgramStatus {
  readonly at: number
  readonly installed: boolean | null
  readonly signedIn: boolean | null
  readonly account: ClaudeAccount | null
  readonly path: string | null
  readonly source: ClaudeSource | null
}

const statusTtlMs = 5 * 60_000
const modelsTtlMs = 30 * 60_000
const usageTtlMs = 60_000
/**
 * Holds back only after a failed update; a successful one sets no waiting time.
 */
const updateRetryMs = 60 * 60_000
const progressPeriodMs = 250

/** What is known of the agent program on this computer: whether it is there, who is signed in, its models and limits. */
export class AgentProgram {
  readonly #options: BridgeOptions
  readonly #binRoot: string
  /**
   * Whatever must outrank an account read already under way calls `begin()`, which makes that read
   * stale.
   */
  readonly #statusReads = new Generation()
  readonly #sharedStatusRead = new SingleFlight<ProgramStatus>()
  readonly #update = new SingleFlight<void>()
  #status: ProgramStatus = { at: 0, installed: null, signedIn: null, account: null, path: null, source: null }
  /**
   * Starts with the built-in list at time 0, so a model can be looked up at once, while the first
   * listing still counts it as old.
   */
  #models: { readonly at: number; readonly list: readonly ModelEntry[] } = { at: 0, list: builtInModels }
  #usage: { readonly at: number; readonly value: UsageSnapshot } | null = null

  constructor(options: BridgeOptions) {
    this.#options = options
    this.#binRoot = path.join(options.root, 'bin')
  }

  /** Models that the agent named in an earlier run; it is asked anew all the same. */
  async loadModels(): Promise<void> {
    const stored = parseJson(await readPatiently(this.#file('models.json'), 'utf8').catch(() => ''))
    const list = readModelEntries(stored)
    // The stored list is taken whole or not at all: if only 4 of 5 stored entries are still
    // readable, the present list stays. Time 0 keeps it usable but due for renewal.
    if (Array.isArray(stored) && list.length > 0 && list.length === stored.length) this.#models = { at: 0, list }
  }

  locate(): Promise<ClaudeLocation | null> {
    return this.#options.engine.locate({ env: this.#options.env, dir: this.#binRoot })
  }

  /** The program itself is looked for each time; who is signed in is only asked now and then. */
  async readStatus({ fresh = false } = {}): Promise<ProgramStatus> {
    const location = await this.locate()
    if (!location) {
      // Without this, an account read still running for the vanished program could later store
      // `installed: true` over this state.
      this.#statusReads.begin()
      this.#status = { at: this.#now, installed: false, signedIn: false, account: null, path: null, source: null }
      return this.#status
    }
    const { at, installed, signedIn } = this.#status
    // A sign-in state of null never counts as known, so a failed question is put again on the next
    // call instead of being kept for five minutes.
    const isKnown = installed === true && signedIn !== null && this.#now - at <= statusTtlMs
    if (isKnown && !fresh) return this.#status
    // Ordinary callers share one running read. A fresh one starts its own, because the shared read
    // may have begun before the sign-in or sign-out that the caller wants to see.
    return fresh ? this.#askStatus(location) : this.#sharedStatusRead.run(() => this.#askStatus(location))
  }

  /** Fails unless somebody may be signed in: a state that can't be told lets the agent decide. */
  async requireSignIn(): Promise<void> {
    const { installed, signedIn } = await this.readStatus()
    if (!installed) throw setupRequired()
    if (signedIn === false) throw new AgentRpcError(agentErrorCodes.authRequired, 'claude_auth_required')
  }

  /** The agent itself has said that nobody is signed in. */
  noteSignedOut(): void {
    // An account read that began earlier must not put the old sign-in back. The new time lets the
    // signed-out state serve ordinary reads until it ages or a fresh read replaces it.
    this.#statusReads.begin()
    this.#status = { ...this.#status, at: this.#now, signedIn: false, account: null }
  }

  /** The entry of a model id; a bare one for a model that nobody has named. */
  findModel(id: string): Pick<ModelEntry, 'value'> & Partial<ModelEntry> {
    // Cuts by length without looking at the text, so the id must begin with `modelIdPrefix`.
    const value = id.slice(modelIdPrefix.length)
    return this.#models.list.find((entry) => entry.value === value) ?? { value }
  }

  async rememberModels(list: unknown): Promise<void> {
    const entries = readModelEntries(list)
    // An empty answer leaves the earlier list and its age alone, so there is still something to
    // choose from.
    if (entries.length === 0) return
    this.#models = { at: this.#now, list: entries }
    await this.#save('models.json', entries)
  }

  async listModels(): Promise<readonly AgentModel[]> {
    if ((await this.readStatus()).signedIn !== true) return []
    // The update runs on its own while the probe is awaited. If the probe fails, the old list is
    // returned and its time stays, so the next call tries again.
    if (this.#now - this.#models.at > modelsTtlMs) {
      this.updateInBackground()
      await this.#probe(false)
    }
    return this.#models.list.map(toAgentModel)
  }

  /** How much of the limits is used. A running agent answers quicker than one that has to start for it. */
  async readUsage(fresh: boolean, askRunning: () => Promise<JsonRecord | null>): Promise<UsageSnapshot> {
    if (!fresh && this.#usage && this.#now - this.#usage.at < usageTtlMs) return this.#usage.value
    const { signedIn, account } = await this.readStatus()
    if (signedIn !== true) return noUsage
    // The probe is the fallback, used only when no running agent gives an answer. If both give
    // nothing, `noUsage` is kept below like any other answer and serves for a minute.
    const answer = (await askRunning()) ?? (await this.#probe(true))?.usage
    const value = answer ? toUsageSnapshot(answer, account?.subscriptionType ?? null) : noUsage
    this.#usage = { at: this.#now, value }
    return value
  }

  noteUsageWindows(windows: readonly UsageWindow[]): void {
    if (windows.length === 0) return
    // The report carries windows only, so the plan and the extra usage are carried over from the
    // last full answer; the windows themselves are replaced, not merged.
    const { subscriptionType = null, extra = null } = this.#usage?.value ?? {}
    const plan = subscriptionType ?? this.#status.account?.subscriptionType ?? null
    this.#usage = { at: this.#now, value: { available: true, subscriptionType: plan, windows, extra } }
  }

  async install(): Promise<{ installed: true; path: string; version: string | null }> {
    const { engine, env, emit, log } = this.#options
    // Lets the very first progress through, whatever the clock says.
    let emittedAt = Number.NEGATIVE_INFINITY
    const onProgress = (progress: InstallProgress) => {
      // Progress in between is dropped, not delayed: after one sent at 1000 ms, one at 1100 is
      // lost and one at 1250 goes out. The last one may be lost too, so completion is told by the
      // method's result.
      if (this.#now - emittedAt < progressPeriodMs) return
      emittedAt = this.#now
      emit('claude/install/progress', progress)
    }
    try {
      const { path: program, version } = await engine.install({ env, dir: this.#binRoot, onProgress })
      this.#statusReads.begin()
      // Back to unknown, so that the next status read asks the program just installed.
      this.#status = { ...this.#status, at: 0, installed: null, signedIn: null }
      return { installed: true, path: program, version }
    } catch (error) {
      const complaint = messageOf(error).slice(0, 200)
      log('install_failed', complaint)
      // Only the code word before the first colon goes to the caller, as in
      // `claude_install_failed` from `claude_install_failed: exit 1`; the longer text is in the
      // log.
      throw new AgentRpcError(installErrorCode(complaint), complaint.split(':', 1)[0] || 'claude_unavailable')
    }
  }

  /** After a sign-in, other models may be there. */
  forgetModelAge(): void {
    this.#models = { ...this.#models, at: 0 }
  }

  async logout(): Promise<boolean | null> {
    const { engine, env, root } = this.#options
    const location = await this.locate()
    // A failed logout isn't reported here; the fresh read below decides what is returned, which is
    // null if the state can't be told.
    if (location) await engine.logout(location, { env, cwd: root }).catch(() => false)
    // These numbers belong to the account that is leaving.
    this.#usage = null
    return (await this.readStatus({ fresh: true })).signedIn
  }

  /** Brings a program that is not our own copy to the version we know. Nobody waits for it, and its failure only waits. */
  updateInBackground(): void {
    // Calls made while an update runs join it instead of starting a second one.
    this.#update
      .run(() => this.#updatePinned())
      .catch((error: unknown) => {
        this.#options.log('claude_update', messageOf(error).slice(0, 200))
      })
  }

  async #updatePinned(): Promise<void> {
    const { engine, env, emit, log } = this.#options
    const last = recordOf(parseJson(await readPatiently(this.#file('update.json'), 'utf8').catch(() => '')))
    const checkedAt = numberOrNull(last.checkedAt)
    // The time comes from a file, so the pause of an hour also holds after a restart.
    if (last.ok === false && checkedAt !== null && this.#now - checkedAt < updateRetryMs) return
    const location = await this.locate().catch(() => null)
    // Only a program from another source is replaced; our own copy and one set through the
    // environment stay as they are.
    if (!location || location.source === 'app' || location.source === 'environment') return
    // Turns the outcome into a value: null for success, the error's text for failure.
    const failure = await engine
      .install({ env, dir: this.#binRoot, allowOfficialScript: false })
      .then(() => null, messageOf)
    await this.#save('update.json', { checkedAt: this.#now, ok: failure === null, version: pinnedClaudeVersion })
    log('claude_update', failure?.slice(0, 200) ?? `${location.source} → app ${pinnedClaudeVersion}`)
    if (failure !== null) return
    this.forgetModelAge()
    this.#status = { ...this.#status, at: 0 }
    // Awaited before the event goes out, so whoever lists models on hearing it finds the new
    // program's list if the probe succeeded.
    await this.#probe(false)
    emit('claude/updated', { from: location.source, to: pinnedClaudeVersion })
  }

  async #askStatus(location: ClaudeLocation): Promise<ProgramStatus> {
    const { engine, env, root } = this.#options
    // Taken before the first wait, so that anything which happens during the waits below makes
    // this read stale.
    const read = this.#statusReads.begin()
    await ensureDir(root)
    // A failed question still leaves the program installed; only the sign-in becomes unknown.
    const { signedIn, account } = await engine
      .authStatus(location, { env, cwd: root })
      .catch(() => ({ signedIn: null, account: null }))
    const status = { at: this.#now, installed: true, signedIn, account, path: location.path, source: location.source }
    // A later answer, or a sign-out in between, knows better.
    if (!this.#statusReads.isStale(read)) this.#status = status
    // The caller gets its own answer even when it was too late to be stored.
    return status
  }

  /**
   * Gives null for each failure instead of throwing, so callers go on with what they have. A good
   * probe also renews the model list as a side effect, whatever it was started for.
   */
  async #probe(usage: boolean): Promise<ClaudeProbe | null> {
    const { engine, env, root, log } = this.#options
    const location = await this.locate().catch(() => null)
    if (!location) return null
    const probe = await engine
      .probe(location, { env, cwd: root, usage })
      .catch((error: unknown) => ({ ok: false, error: messageOf(error) }) as const)
    if (!probe.ok) {
      log('probe_failed', probe.error?.slice(0, 200) ?? '')
      return null
    }
    await this.rememberModels(probe.models)
    return probe
  }

  get #now(): number {
    return this.#options.timers.now()
  }

  #file(name: string): string {
    return path.join(this.#options.root, name)
  }

  /** What can be asked for again may fail to be kept. */
  async #save(name: string, value: unknown): Promise<void> {
    await atomicWrite(this.#file(name), JSON.stringify(value)).catch(() => undefined)
  }
}

export function setupRequired(): AgentRpcError {
  return new AgentRpcError(agentErrorCodes.setupRequired, 'claude_setup_required')
}

/**
 * Looks for code words anywhere in the text. Download troubles are tested first, so a text naming
 * both kinds counts as a failed download; one that names neither becomes `unavailable`.
 */
function installErrorCode(complaint: string): number {
  if (/claude_(?:version|manifest|download)_|claude_integrity_mismatch/.test(complaint)) {
    return agentErrorCodes.downloadFailed
  }
  const isInstall = /claude_(?:install_failed|install_missing|platform_unsupported)/.test(complaint)
  return isInstall ? agentErrorCodes.installFailed : agentErrorCodes.unavailable
}
