import type { AccountProfile, AccountSession } from '../../common/account/account-session.ts'
import { hasPermission } from '../../common/account/permissions.ts'
import { messageOf } from '../../common/error-message.ts'
import { trimmedText } from '../../common/json-fields.ts'
import { SerialQueue, sleep, type Timer, withinLimit } from '../../common/races.ts'
import type { Account, Logger, PageEvents } from '../app-core/core.ts'
import type { Platform } from '../platform/platform.ts'
import type { AccountService } from './account-service.ts'
import type { AccountSwitch, AccountSwitchBusy } from './account-switch.ts'
import { type BrowserAnswer, openWithoutAsking, signInThroughBrowser } from './browser-sign-in.ts'
import { deviceIdOf } from './device-id.ts'
import { confirmedSession, keptSession, sameSession, sessionAfterCheck, signedOutSession } from './session-record.ts'
import { accountFile, type StoredAccount } from './stored-account.ts'
import { UpdateRequiredError, updateGuideOf } from './update-required.ts'

export interface AccountClientParts {
  readonly platform: Pick<Platform, 'system' | 'timers' | 'shell' | 'secureStrings'>
  readonly log: Logger
  readonly page: PageEvents
  readonly service: AccountService
  readonly accountSwitch: AccountSwitch
  /** Settles once the runner is done with all that it does now. */
  readonly runsEnded: () => Promise<void>
  /** Signs in without asking; see `accountServiceSettings`. */
  readonly automaticSignIn: boolean
  /** Told every credential before anything else can see it, so that no log ever shows one. */
  readonly keepOutOfLogs: (secret: string) => void
}

export type AccountChangeResult =
  | { readonly ok: true; readonly state: AccountSession }
  | { readonly ok: false; readonly reason: string; readonly message: string }
  | AccountSwitchBusy

const checkPeriodMs = 30 * 60_000
const retryPeriodMs = 60_000
/** A few times only: a locked keychain may ask the user each time. */
const readAgainAfterMs = [1_000, 5_000, 30_000, 120_000, 600_000]
/** A page without a session is blank, so it waits no longer for a service that is slow. */
const settleLimitMs = 1_000

/** Keeps the account signed in and its session true. Everything else in the application only reads. */
export class AccountClient implements Account {
  readonly service: AccountService
  readonly #parts: AccountClientParts
  readonly #file: ReturnType<typeof accountFile>
  readonly #listeners = new Set<(session: AccountSession) => void>()
  readonly #checks = new SerialQueue()
  readonly #firstAnswer = Promise.withResolvers<void>()
  readonly #settled = Promise.withResolvers<void>()
  /** The file and the keychain opened at the start. */
  readonly #isFileWhole: boolean
  #deviceId: string
  #credential: string | null = null
  #session: AccountSession
  #keptInFile: AccountSession | null = null
  #inAppUpdates = false
  #nextCheck: Timer | null = null
  #stopped = false
  #pendingSignIn: AbortController | null = null

  constructor(parts: AccountClientParts) {
    const { system, secureStrings } = parts.platform
    this.#parts = parts
    this.service = parts.service
    this.#file = accountFile(system.folders.userData, secureStrings)
    const stored = this.#file.read()
    this.#isFileWhole = stored.isWhole
    this.#deviceId = deviceIdOf(system, stored.deviceId)
    this.#session = this.#takeOver(stored) ?? signedOutSession(this.#deviceId)
  }

  session(): AccountSession {
    return this.#session
  }

  /** The stored credential, whatever the service last said of it. Null when nobody is signed in. */
  credential(): string | null {
    return this.#credential
  }

  onChange(listener: (session: AccountSession) => void): () => void {
    this.#listeners.add(listener)
    return () => {
      this.#listeners.delete(listener)
    }
  }

  /** Confirms the session with the service, and goes on doing so until `stop`. */
  start(): void {
    void this.#begin().catch(this.#reportFailedCheck).finally(this.#settled.resolve)
  }

  stop(): void {
    this.#stopped = true
    this.#nextCheck?.cancel()
    this.#pendingSignIn?.abort()
  }

  async settledSession(): Promise<AccountSession> {
    await withinLimit(this.#settled.promise, settleLimitMs, undefined, this.#parts.platform.timers)
    return this.#session
  }

  async refresh(): Promise<AccountSession> {
    try {
      return await this.#checks.run(() => this.#check())
    } finally {
      this.#scheduleCheck()
    }
  }

  /** Takes over the profile that the service returned for a saved change. */
  keepProfile(profile: AccountProfile): void {
    this.#publish({ ...this.#session, profile })
  }

  signIn(): Promise<AccountChangeResult> {
    const { shell } = this.#parts.platform
    return this.#signInThrough((address) => shell.openExternal(address))
  }

  async signOut(): Promise<AccountChangeResult> {
    this.#pendingSignIn?.abort()
    return this.#changeAccount(async () => {
      const former = this.#credential
      if (former === null) return { ok: true, state: this.#session }
      this.#credential = null
      if (!this.#keep()) {
        // The next start would find the account signed in again.
        this.#credential = former
        return { ok: false, reason: 'not_saved', message: '로그아웃하지 못했어요. 잠시 뒤 다시 시도해 주세요.' }
      }
      this.#publish(signedOutSession(this.#deviceId))
      void this.#endAtService(former)
      return { ok: true, state: this.#session }
    })
  }

  /** Why nobody can leave the account now; null when they can. */
  switchRefusal(): string | null {
    return this.#switchBusy()?.message ?? null
  }

  async deviceCredential(): Promise<string> {
    if (this.#session.status === 'unvalidated') await this.#firstAnswer.promise
    return this.#credentialIn('valid')
  }

  async requireAccountCredential(): Promise<string> {
    return this.#credentialIn('valid', 'unvalidated')
  }

  async deviceTokenParam(): Promise<{ readonly device_token?: string }> {
    try {
      return { device_token: await this.requireAccountCredential() }
    } catch {
      // The runner then works without the account, as far as it can.
      return {}
    }
  }

  hasPermission(name: string): boolean {
    return hasPermission(this.#session, name)
  }

  requireCurrentAppVersion(): void {
    if (this.#session.status !== 'update_required') return
    const { system } = this.#parts.platform
    const guide = updateGuideOf(system.id, this.#inAppUpdates)
    throw new UpdateRequiredError(guide, this.#session.download_url ?? this.service.downloadPage)
  }

  /** The updater says whether this build can update itself; it decides what a demanded update tells the user to do. */
  setInAppUpdateSupport(supported: boolean): void {
    this.#inAppUpdates = supported
  }

  async #begin(): Promise<void> {
    // The credential's users wait for this answer, and the automatic sign-in may have to wait for some of them.
    await this.refresh().finally(this.#firstAnswer.resolve)
    if (!this.#isFileWhole) {
      void this.#readStoredAgain().catch(this.#reportFailedCheck)
      return
    }
    const { status } = this.#session
    if (this.#parts.automaticSignIn && !this.#stopped && (status === 'none' || status === 'invalid')) {
      const result = await this.#signInThrough(openWithoutAsking)
      if (!result.ok) this.#parts.log.warn('main', '[account] automatic sign-in failed', { reason: result.reason })
    }
  }

  /** The session that an earlier run kept; null when nobody was signed in. */
  #takeOver(found: StoredAccount): AccountSession | null {
    this.#deviceId = deviceIdOf(this.#parts.platform.system, found.deviceId)
    const kept = found.credential === null ? null : keptSession(found.account, this.#deviceId)
    if (!kept || found.credential === null) return null
    this.#parts.keepOutOfLogs(found.credential)
    this.#credential = found.credential
    this.#keptInFile = kept
    return kept
  }

  /** The file or the keychain didn't open at the start. Nobody is taken for signed out for that. */
  async #readStoredAgain(): Promise<void> {
    for (const delayMs of readAgainAfterMs) {
      await sleep(delayMs, this.#parts.platform.timers)
      if (this.#stopped || this.#credential !== null) return
      const found = this.#file.read()
      if (!found.isWhole) continue
      const kept = this.#takeOver(found)
      if (!kept) return
      this.#publish(kept)
      await this.refresh()
      return
    }
  }

  #publish(next: AccountSession): void {
    if (sameSession(this.#session, next)) return
    this.#session = next
    for (const listener of [...this.#listeners]) listener(next)
    this.#parts.page.send('onAccountSession', next)
  }

  /** The session lives on in memory when it can't be kept; the user then signs in again after the next start. */
  #keep(): boolean {
    const credential = this.#credential
    const account: StoredAccount['account'] = credential === null ? {} : { ...this.#session }
    try {
      this.#file.write({ deviceId: this.#deviceId, credential, account })
      this.#keptInFile = this.#session
      return true
    } catch (error) {
      this.#parts.log.warn('main', '[account] account file not saved', { message: messageOf(error) })
      return false
    }
  }

  async #check(): Promise<AccountSession> {
    const asked = this.#credential
    if (asked === null) return this.#session
    const reply = await this.service.post('/api/subscription/session', {
      device_token: asked,
      device_id: this.#deviceId,
      app_version: this.#parts.platform.system.version,
    })
    // Another account signed in meanwhile: this answer is about the former one.
    if (this.#credential !== asked) return this.#session
    this.#publish(sessionAfterCheck(this.#session, reply, this.service.downloadPage))
    const isKept = this.#keptInFile !== null && sameSession(this.#session, this.#keptInFile)
    if (this.#session.status === 'valid' && !isKept) this.#keep()
    return this.#session
  }

  #scheduleCheck(): void {
    this.#nextCheck?.cancel()
    if (this.#stopped || this.#credential === null) return
    const delayMs = this.#session.status === 'unvalidated' ? retryPeriodMs : checkPeriodMs
    const { timers } = this.#parts.platform
    this.#nextCheck = timers.after(delayMs, () => void this.refresh().catch(this.#reportFailedCheck))
  }

  readonly #reportFailedCheck = (error: unknown) =>
    this.#parts.log.error('main', '[account] session check failed', { message: messageOf(error) })

  async #signInThrough(openPage: (address: string) => Promise<void>): Promise<AccountChangeResult> {
    const busy = this.#switchBusy()
    if (busy) return busy
    this.#pendingSignIn?.abort()
    const attempt = new AbortController()
    this.#pendingSignIn = attempt
    const answer = await signInThroughBrowser({
      page: `${this.service.appServerBaseUrl}/sign-in`,
      deviceId: this.#deviceId,
      openPage,
      timers: this.#parts.platform.timers,
      signal: attempt.signal,
    })
    if (!answer.ok) return { ok: false, reason: answer.reason, message: signInFailures[answer.reason] }
    return this.#changeAccount(() => this.#redeem(answer))
  }

  async #redeem(answer: Extract<BrowserAnswer, { ok: true }>): Promise<AccountChangeResult> {
    const reply = await this.service.post('/api/subscription/sign-in', {
      code: answer.code,
      code_verifier: answer.verifier,
      redirect_uri: answer.redirectUri,
      device_id: this.#deviceId,
      app_version: this.#parts.platform.system.version,
    })
    if (!reply.ok) {
      if (reply.reason === 'update_required') {
        this.#publish(sessionAfterCheck(this.#session, reply, this.service.downloadPage))
      }
      const message = reply.status === 0 ? '서버에 연결하지 못했어요. 잠시 뒤 다시 시도해 주세요.' : reply.message
      return { ok: false, reason: reply.reason, message }
    }
    const next = confirmedSession(reply.data, this.#deviceId)
    const token = trimmedText(reply.data.device_token)
    if (!token || !next.email) {
      return { ok: false, reason: 'invalid_response', message: '로그인 정보를 받지 못했어요. 다시 시도해 주세요.' }
    }
    this.#parts.keepOutOfLogs(token)
    const former = this.#credential
    this.#credential = token
    this.#publish(next)
    this.#keep()
    if (former !== null && former !== token) void this.#endAtService(former)
    return { ok: true, state: next }
  }

  #switchBusy(): AccountSwitchBusy | null {
    return this.#parts.accountSwitch.accountSwitchBusy(this.#credential !== null)
  }

  /** Asked once more in the queue: a production may have started while the change waited there. */
  async #changeAccount(change: () => Promise<AccountChangeResult>): Promise<AccountChangeResult> {
    const busy = this.#switchBusy()
    if (busy) return busy
    const result = await this.#parts.accountSwitch.switchAccount(change)
    this.#scheduleCheck()
    return result
  }

  async #endAtService(former: string): Promise<void> {
    // What the account has ordered is made to its end, in its name.
    await this.#parts.runsEnded()
    const reply = await this.service.post('/api/subscription/sign-out', {
      device_token: former,
      device_id: this.#deviceId,
    })
    if (reply.ok) return
    this.#parts.log.info('main', '[account] sign-out not confirmed by the service', { reason: reply.reason })
  }

  /** The credential, when the session is in one of the given states. */
  #credentialIn(...states: readonly AccountSession['status'][]): string {
    this.requireCurrentAppVersion()
    const { status } = this.#session
    if (this.#credential !== null && states.includes(status)) return this.#credential
    throw new Error(missingCredential[status])
  }
}

const signInFailures: Readonly<Record<Extract<BrowserAnswer, { ok: false }>['reason'], string>> = {
  cancelled: '로그인을 다시 시작했거나 그만뒀어요.',
  denied: '브라우저에서 로그인을 취소했어요.',
  timed_out: '로그인 시간이 지났어요. 다시 시도해 주세요.',
  browser_failed: '브라우저를 열지 못했어요. 다시 시도해 주세요.',
}

const missingCredential: Readonly<Record<AccountSession['status'], string>> = {
  none: '로그인이 필요해요.',
  invalid: '로그인이 끝났어요. 다시 로그인해 주세요.',
  unvalidated: '계정을 확인하지 못했어요. 인터넷 연결을 확인하고 잠시 뒤 다시 시도해 주세요.',
  valid: '로그인이 필요해요.',
  update_required: '새 버전으로 업데이트해 주세요.',
}
