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
  /** Signs in without asking; see `accountServiceSettings`. */
  readonly automaticSignIn: boolean
  /** Told every credential before anything else can see it, so that no log ever shows one. */
  readonly keepOutOfLogs: (secret: string) => void
}

export type AccountChangeResult =
  | { readonly ok: true; readonly state: AccountSession }
  | { readonly ok: false; readonly reason: string; readonly message: string }
  | AccountSwitchBusy

/** Keeps the account signed in and its session true. Everything else in the application only reads. */
export interface AccountClient extends Account {
  /** The stored credential, whatever the service last said of it. Null when nobody is signed in. */
  credential(): string | null
  /** Confirms the session with the service, and goes on doing so until `stop`. */
  start(): void
  stop(): void
  /** Takes over the profile that the service returned for a saved change. */
  keepProfile(profile: AccountProfile): void
  signIn(): Promise<AccountChangeResult>
  signOut(): Promise<AccountChangeResult>
  /** Why nobody can leave the account now; null when they can. */
  switchRefusal(): string | null
  /** The updater says whether this build can update itself; it decides what a demanded update tells the user to do. */
  setInAppUpdateSupport(supported: boolean): void
}

const checkPeriodMs = 30 * 60_000
const retryPeriodMs = 60_000
/** A few times only: a locked keychain may ask the user each time. */
const readAgainAfterMs = [1_000, 5_000, 30_000, 120_000, 600_000]
/** A page without a session is blank, so it waits no longer for a service that is slow. */
const settleLimitMs = 1_000

export function createAccountClient(parts: AccountClientParts): AccountClient {
  const { platform, log, page, service, accountSwitch } = parts
  const { system, timers } = platform
  const file = accountFile(system.folders.userData, platform.secureStrings)
  const stored = file.read()
  let deviceId = deviceIdOf(system, stored.deviceId)
  const listeners = new Set<(session: AccountSession) => void>()
  const checks = new SerialQueue()
  const firstAnswer = Promise.withResolvers<void>()
  const settled = Promise.withResolvers<void>()

  let credential: string | null = null
  let session = signedOutSession(deviceId)
  let keptInFile: AccountSession | null = null
  let inAppUpdates = false
  let nextCheck: Timer | null = null
  let stopped = false
  let pendingSignIn: AbortController | null = null
  const keptAccount = takeOver(stored)
  if (keptAccount) session = keptAccount

  /** The session that an earlier run kept; null when nobody was signed in. */
  function takeOver(found: StoredAccount): AccountSession | null {
    deviceId = deviceIdOf(system, found.deviceId)
    const kept = found.credential === null ? null : keptSession(found.account, deviceId)
    if (!kept || found.credential === null) return null
    parts.keepOutOfLogs(found.credential)
    credential = found.credential
    keptInFile = kept
    return kept
  }

  /** The file or the keychain didn't open at the start. Nobody is taken for signed out for that. */
  async function readStoredAgain(): Promise<void> {
    for (const delayMs of readAgainAfterMs) {
      await sleep(delayMs, timers)
      if (stopped || credential !== null) return
      const found = file.read()
      if (!found.isWhole) continue
      const kept = takeOver(found)
      if (!kept) return
      publish(kept)
      await checkAndSchedule()
      return
    }
  }

  function publish(next: AccountSession): void {
    if (sameSession(session, next)) return
    session = next
    for (const listener of [...listeners]) listener(next)
    page.send('onAccountSession', next)
  }

  /** The session lives on in memory when it can't be kept; the user then signs in again after the next start. */
  function keep(): boolean {
    const account: StoredAccount['account'] = credential === null ? {} : { ...session }
    try {
      file.write({ deviceId, credential, account })
      keptInFile = session
      return true
    } catch (error) {
      log.warn('main', '[account] account file not saved', { message: messageOf(error) })
      return false
    }
  }

  async function check(): Promise<AccountSession> {
    const asked = credential
    if (asked === null) return session
    const reply = await service.post('/api/subscription/session', {
      device_token: asked,
      device_id: deviceId,
      app_version: system.version,
    })
    // Another account signed in meanwhile: this answer is about the former one.
    if (credential !== asked) return session
    publish(sessionAfterCheck(session, reply, service.downloadPage))
    if (session.status === 'valid' && (!keptInFile || !sameSession(session, keptInFile))) keep()
    return session
  }

  async function checkAndSchedule(): Promise<AccountSession> {
    try {
      return await checks.run(check)
    } finally {
      scheduleCheck()
    }
  }

  function scheduleCheck(): void {
    nextCheck?.cancel()
    if (stopped || credential === null) return
    const delayMs = session.status === 'unvalidated' ? retryPeriodMs : checkPeriodMs
    nextCheck = timers.after(delayMs, () => void checkAndSchedule().catch(reportFailedCheck))
  }

  const reportFailedCheck = (error: unknown) =>
    log.error('main', '[account] session check failed', { message: messageOf(error) })

  async function begin(): Promise<void> {
    // The credential's users wait for this answer, and the automatic sign-in may have to wait for some of them.
    await checkAndSchedule().finally(firstAnswer.resolve)
    if (!stored.isWhole) {
      void readStoredAgain().catch(reportFailedCheck)
      return
    }
    if (parts.automaticSignIn && !stopped && (session.status === 'none' || session.status === 'invalid')) {
      const result = await signIn(openWithoutAsking)
      if (!result.ok) log.warn('main', '[account] automatic sign-in failed', { reason: result.reason })
    }
  }

  async function signIn(openPage = platform.shell.openExternal.bind(platform.shell)): Promise<AccountChangeResult> {
    const busy = accountSwitch.accountSwitchBusy(credential !== null)
    if (busy) return busy
    pendingSignIn?.abort()
    const attempt = new AbortController()
    pendingSignIn = attempt
    const answer = await signInThroughBrowser({
      page: `${service.appServerBaseUrl}/sign-in`,
      deviceId,
      openPage,
      timers,
      signal: attempt.signal,
    })
    if (!answer.ok) return { ok: false, reason: answer.reason, message: signInFailures[answer.reason] }
    return changeAccount(() => redeem(answer))
  }

  async function redeem(answer: Extract<BrowserAnswer, { ok: true }>): Promise<AccountChangeResult> {
    const reply = await service.post('/api/subscription/sign-in', {
      code: answer.code,
      code_verifier: answer.verifier,
      redirect_uri: answer.redirectUri,
      device_id: deviceId,
      app_version: system.version,
    })
    if (!reply.ok) {
      if (reply.reason === 'update_required') publish(sessionAfterCheck(session, reply, service.downloadPage))
      const message = reply.status === 0 ? '서버에 연결하지 못했어요. 잠시 뒤 다시 시도해 주세요.' : reply.message
      return { ok: false, reason: reply.reason, message }
    }
    const next = confirmedSession(reply.data, deviceId)
    const token = trimmedText(reply.data.device_token)
    if (!token || !next.email) {
      return { ok: false, reason: 'invalid_response', message: '로그인 정보를 받지 못했어요. 다시 시도해 주세요.' }
    }
    parts.keepOutOfLogs(token)
    const former = credential
    credential = token
    publish(next)
    keep()
    if (former !== null && former !== token) void endAtService(former)
    return { ok: true, state: next }
  }

  async function signOut(): Promise<AccountChangeResult> {
    pendingSignIn?.abort()
    return changeAccount(async () => {
      const former = credential
      if (former === null) return { ok: true, state: session }
      credential = null
      if (!keep()) {
        // The next start would find the account signed in again.
        credential = former
        return { ok: false, reason: 'not_saved', message: '로그아웃하지 못했어요. 잠시 뒤 다시 시도해 주세요.' }
      }
      publish(signedOutSession(deviceId))
      void endAtService(former)
      return { ok: true, state: session }
    })
  }

  /** Asked once more in the queue: a production may have started while the change waited there. */
  async function changeAccount(change: () => Promise<AccountChangeResult>): Promise<AccountChangeResult> {
    const busy = accountSwitch.accountSwitchBusy(credential !== null)
    if (busy) return busy
    const result = await accountSwitch.switchAccount(change)
    scheduleCheck()
    return result
  }

  async function endAtService(former: string): Promise<void> {
    const reply = await service.post('/api/subscription/sign-out', { device_token: former, device_id: deviceId })
    if (!reply.ok) log.info('main', '[account] sign-out not confirmed by the service', { reason: reply.reason })
  }

  const updateRequiredError = () =>
    new UpdateRequiredError(updateGuideOf(system.id, inAppUpdates), session.download_url ?? service.downloadPage)

  /** The credential, when the session is in one of the given states. */
  function credentialIn(...states: readonly AccountSession['status'][]): string {
    if (session.status === 'update_required') throw updateRequiredError()
    if (credential !== null && states.includes(session.status)) return credential
    throw new Error(missingCredential[session.status])
  }

  const requireAccountCredential = async () => credentialIn('valid', 'unvalidated')

  return {
    service,
    session: () => session,
    credential: () => credential,
    onChange: (listener) => {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    start: () => {
      void begin().catch(reportFailedCheck).finally(settled.resolve)
    },
    stop: () => {
      stopped = true
      nextCheck?.cancel()
      pendingSignIn?.abort()
    },
    settledSession: async () => {
      await withinLimit(settled.promise, settleLimitMs, undefined, timers)
      return session
    },
    refresh: checkAndSchedule,
    keepProfile: (profile) => publish({ ...session, profile }),
    signIn: () => signIn(),
    signOut,
    switchRefusal: () => accountSwitch.accountSwitchBusy(credential !== null)?.message ?? null,
    deviceCredential: async () => {
      if (session.status === 'unvalidated') await firstAnswer.promise
      return credentialIn('valid')
    },
    requireAccountCredential,
    deviceTokenParam: async () => {
      try {
        return { device_token: await requireAccountCredential() }
      } catch {
        // The runner then works without the account, as far as it can.
        return {}
      }
    },
    hasPermission: (name) => hasPermission(session, name),
    requireCurrentAppVersion: () => {
      if (session.status === 'update_required') throw updateRequiredError()
    },
    setInAppUpdateSupport: (supported) => {
      inAppUpdates = supported
    },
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
