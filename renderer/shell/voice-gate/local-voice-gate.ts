import { isRecord } from '../../../common/json-fields.ts'
import { Generation, type Timer, type Timers } from '../../../common/races.ts'
import { type LocalVoiceModelStatus, readLocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import { createStore, patchStore, type Store } from '../../../common/store.ts'
import type { Preferences } from '../../kit/saving/preferences.ts'
import { type Desktop, ignoreFailure } from '../../kit/service/desktop-context.ts'
import { automaticStart, autoStartLimit, type GateDecision, gateDecision, gatePollDelay } from './gate-rules.ts'
import type { GateViewFacts } from './gate-view.ts'

/** What is known of the free voice's model, and of the attempts to get it. */
export interface VoiceGateState extends GateViewFacts {
  readonly decision: GateDecision
  readonly passed: boolean
  /** The check takes so long that a blank window would look broken. */
  readonly slowCheck: boolean
}

const passedKey = 'localTtsGatePassed'
const slowCheckMs = 1_000

interface GateParts {
  readonly desktop: Pick<Desktop, 'ttsLocalStatus' | 'ttsLocalPrefetch' | 'onProgress' | 'appQuit'>
  readonly timers: Timers
  /** Lasts as long as the window: who has passed once isn't stopped again before the next start. */
  readonly memory: Pick<Preferences, 'read' | 'write'>
}

/**
 * Stands before the office until the free voice is there: asks how its model stands, starts the download by itself, and
 * follows it to the end.
 */
export class LocalVoiceGate {
  readonly state: Store<VoiceGateState>
  readonly #parts: GateParts
  readonly #polls = new Generation()
  readonly #starts = new Generation()
  #pollTimer: Timer | null = null
  #slowTimer: Timer | null = null
  #canDownload = false
  #pending = false
  #attempts = 0
  #lastAttemptAt = Number.NEGATIVE_INFINITY

  constructor(parts: GateParts) {
    this.#parts = parts
    const passed = parts.memory.read(passedKey) === '1'
    this.state = createStore<VoiceGateState>({
      status: null,
      statusFailures: 0,
      starting: false,
      autoStartExhausted: false,
      resumedFromBytes: 0,
      decision: passed ? 'pass' : 'checking',
      passed,
      slowCheck: false,
    })
  }

  /** Returns the function that ends it. */
  follow(): () => void {
    if (this.state.get().passed) return () => undefined
    const { desktop, timers } = this.#parts
    this.#slowTimer = timers.after(slowCheckMs, () => {
      if (this.state.get().decision === 'checking') patchStore(this.state, { slowCheck: true })
    })
    const endNews = desktop.onProgress(({ stage, local_tts }) => {
      if (stage === 'localtts_download' && isRecord(local_tts)) this.#apply(readLocalVoiceModelStatus(local_tts))
    })
    this.#pollFromNow()
    return () => {
      endNews()
      this.#endPolls()
      this.#slowTimer?.cancel()
    }
  }

  /** Nothing is fetched before the account has been settled. */
  allowDownload(allowed: boolean): void {
    this.#canDownload = allowed
    this.#startByItself()
  }

  readonly retry = (): void => {
    this.#attempts = 0
    this.#change({ statusFailures: 0 })
    if (this.state.get().status) this.#start(false)
    this.#pollFromNow()
  }

  /** Begins from nothing: what has come is thrown away. */
  readonly reset = (): void => {
    this.#attempts = 0
    this.#start(true)
  }

  /** Goes in without the free voice. */
  readonly enter = (): void => this.#change({ passed: true })

  readonly quit = (): void => ignoreFailure(this.#parts.desktop.appQuit())

  #apply(status: LocalVoiceModelStatus): void {
    const underWay = status.state === 'downloading' || status.state === 'ready'
    this.#change({ status, statusFailures: 0, ...(underWay && { starting: false }) })
  }

  #change(changes: Partial<VoiceGateState>): void {
    const before = this.state.get()
    // Once open it stays open, whatever is said later.
    if (before.passed) return
    const next = { ...before, ...changes }
    const decision = gateDecision(next)
    const passed = decision === 'pass'
    const autoStartExhausted = !this.#pending && this.#attempts >= autoStartLimit
    this.state.set({ ...next, decision, passed, autoStartExhausted })
    if (passed) {
      this.#parts.memory.write(passedKey, '1')
      this.#endPolls()
      return
    }
    this.#startByItself()
  }

  #endPolls(): void {
    this.#polls.begin()
    this.#pollTimer?.cancel()
  }

  #pollFromNow(): void {
    this.#endPolls()
    void this.#poll(this.#polls.current)
  }

  async #poll(run: number): Promise<void> {
    const status = await this.#parts.desktop.ttsLocalStatus().catch(() => null)
    if (this.#polls.isStale(run)) return
    if (status) this.#apply(status)
    else this.#noteFailure()
    if (this.#polls.isStale(run)) return
    const delay = gatePollDelay(this.state.get().statusFailures)
    this.#pollTimer = this.#parts.timers.after(delay, () => void this.#poll(run))
  }

  #noteFailure(): void {
    const { status, statusFailures } = this.state.get()
    // How fast it went is no longer known.
    const quiet = status?.state === 'downloading' ? { ...status, speed_bps: null, eta_sec: null } : status
    this.#change({ status: quiet, statusFailures: statusFailures + 1 })
  }

  #startByItself(): void {
    const start = automaticStart({
      ...this.state.get(),
      canDownload: this.#canDownload,
      pending: this.#pending,
      attempts: this.#attempts,
      sinceLastAttemptMs: this.#parts.timers.now() - this.#lastAttemptAt,
    })
    if (start === 'none') return
    if (start === 'counted') this.#attempts += 1
    this.#start(false)
  }

  #start(fromScratch: boolean): void {
    if (this.#pending && !fromScratch) return
    const { desktop, timers } = this.#parts
    const run = this.#starts.begin()
    this.#pending = true
    this.#lastAttemptAt = timers.now()
    const resumedFromBytes = fromScratch ? 0 : (this.state.get().status?.downloaded_bytes ?? 0)
    this.#change({ starting: true, resumedFromBytes })
    // Lasts as long as the download.
    desktop
      .ttsLocalPrefetch(fromScratch ? { reset: true } : undefined)
      // The questions tell how it stands.
      .catch(() => null)
      .then((status) => {
        if (this.#starts.isStale(run)) return
        this.#pending = false
        // All at once: the next start may begin with it.
        this.#change({ starting: false, ...(status && { status, statusFailures: 0 }) })
      })
  }
}
