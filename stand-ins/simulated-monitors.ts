import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import type { AccountSession, AccountStatus } from '../common/account/account-session.ts'
import type { DesktopEventName, DesktopEvents } from '../common/app/desktop-events.ts'
import { createHandDrivenTimers } from '../common/hand-driven-timers.ts'
import { seededRandom } from '../common/hashing.ts'
import { recordOf } from '../common/json-fields.ts'
import type { AppServerRpc } from '../main/account/account-service.ts'
import { createAccountSwitch } from '../main/account/account-switch.ts'
import { createMonitor } from '../main/monitor/monitor.ts'
import type { PlatformRequest } from '../main/monitor/video-platform/data-api.ts'
import { createRecordedPlatform } from '../main/platform/recorded-platform.ts'
import { Accounts } from './account-service/accounts.ts'
import { Refusal } from './account-service/exchange.ts'
import { callFunction } from './account-service/functions.ts'
import { VideoPlatform } from './account-service/video-platform.ts'

/** What the account service is told to do wrong: gives the refusal for a call, or null to let it pass. */
export type Trouble = (call: AppServerRpc) => { readonly status: number; readonly reason?: string } | 'offline' | null

type PageListener = <Name extends DesktopEventName>(name: Name, payload: DesktopEvents[Name]) => void

/**
 * The account service and the video platform in one process under a clock of the test's own, so that weeks pass in a
 * moment. Each computer is an application of its own against the same account.
 */
export function simulateServices(start = new Date(2026, 0, 5, 6, 30).getTime()) {
  const timers = createHandDrivenTimers(start)
  const now = () => new Date(timers.now())
  const accounts = new Accounts(null)
  const videos = new VideoPlatform(now)
  const state = { trouble: (() => null) as Trouble, platformStatus: null as number | 'silent' | null }
  const calls: { readonly fn: string; readonly at: number }[] = []
  const asked: { readonly path: string; readonly at: number }[] = []

  const rpc = async (call: AppServerRpc) => {
    calls.push({ fn: call.fn, at: timers.now() })
    const trouble = state.trouble(call)
    if (trouble === 'offline') throw new Error('fetch failed')
    if (trouble) return { ok: false, data: null, message: null, reason: null, ...trouble }
    try {
      const params = recordOf(structuredClone(call.params))
      const account = accounts.require(call.credential)
      const data = structuredClone(callFunction(call.fn, { account, params, now: now(), baseUrl: 'http://pictures' }))
      return { ok: true, status: 200, data, reason: null, message: null }
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return { ok: false, status: error.status, data: null, reason: String(error.body.reason), message: null }
    }
  }

  /** Answers as the stand-in does over the network. */
  const request: PlatformRequest = async (address, { redirect }) => {
    const url = new URL(address)
    asked.push({ path: url.pathname, at: timers.now() })
    const answer = (status: number, text = '') => ({ ok: status < 300, status, text: async () => text })
    if (state.platformStatus === 'silent') throw new TypeError('fetch failed')
    if (state.platformStatus !== null) return answer(state.platformStatus)
    let given = answer(200)
    const response = {
      writeHead: (status: number) => {
        given = answer(status)
        return response
      },
      end: (text = '') => {
        given = answer(given.status, text)
      },
    }
    const exchange = { url, response } as never
    const resource = /^\/youtube\/v3\/(videos|channels|playlistItems)$/.exec(url.pathname)?.[1]
    if (resource) {
      try {
        return answer(200, JSON.stringify(videos.ask(resource as 'videos', exchange)))
      } catch (error) {
        if (error instanceof Refusal) return answer(error.status, JSON.stringify(error.body))
        throw error
      }
    }
    if (url.pathname.startsWith('/feeds/')) videos.feed(exchange)
    else if (url.pathname.startsWith('/shorts/')) videos.shortsPage(exchange)
    else if (url.pathname.startsWith('/vi/')) videos.picture(exchange)
    else videos.watchPage(exchange)
    if (given.status === 302 && redirect === 'error') throw new TypeError('unexpected redirect')
    return given
  }

  function computer(email = 'haneul@tallowin.example', folder = mkdtempSync(join(tmpdir(), 'tallowin-monitor-'))) {
    const { system, images } = createRecordedPlatform({ folder })
    const events = new Map<DesktopEventName, unknown>()
    const pages = new Set<PageListener>()
    const logged: string[] = []
    const log = (_source: string, message: string) => void logged.push(message)
    const signedIn = { email, credential: accounts.signIn(email), key: 'my-key' as string | null }
    let status: AccountStatus = 'valid'
    const session = () => ({ status, email: signedIn.email }) as AccountSession
    const followers = new Set<(session: AccountSession) => void>()
    /** What the account's own check says of it from now on. */
    const becomes = (next: AccountStatus) => {
      status = next
      for (const follower of followers) follower(session())
    }
    const accountSwitch = createAccountSwitch({ warn: log })
    const monitor = createMonitor(
      {
        platform: { system, timers, images },
        log: { debug: log, info: log, warn: log, error: log },
        page: {
          send: <Name extends DesktopEventName>(name: Name, payload: DesktopEvents[Name]) => {
            events.set(name, payload)
            for (const tell of pages) tell(name, payload)
          },
        },
        account: {
          session,
          refresh: async () => session(),
          onChange: (follower) => {
            followers.add(follower)
            return () => void followers.delete(follower)
          },
          deviceCredential: async () => signedIn.credential,
          requireAccountCredential: async () => signedIn.credential,
          service: { rpc } as never,
          requireCurrentAppVersion: () => {},
        },
        devEnv: () => undefined,
      },
      {
        readSavedKey: () => signedIn.key,
        accountSwitch,
        gateway: { runAiTask: async () => Promise.reject(new Error('no gateway here')) },
        random: seededRandom(1),
        request,
      },
    )
    const newest = <Name extends 'onMonitorUpdate' | 'onMonitorCollectorStatus'>(name: Name) =>
      events.get(name) as DesktopEvents[Name]
    const switchTo = (next: string) =>
      accountSwitch.switchAccount(async () => {
        signedIn.email = next
        signedIn.credential = accounts.signIn(next)
      })
    /** Tells a page what this computer's service process sends. */
    const onEvent = (listener: PageListener) => void pages.add(listener)
    return { ...monitor.operations, monitor, onEvent, logged, newest, signedIn, becomes, switchTo, folder }
  }

  /** Lets time pass; files are read and written for real meanwhile. */
  async function pass(ms: number, stepMs = 60_000): Promise<void> {
    for (let left = ms; left > 0; left -= stepMs) {
      await timers.advance(Math.min(left, stepMs))
      await setImmediate()
    }
  }

  return { timers, accounts, videos, state, calls, asked, computer, pass }
}

/** Operations don't look at who calls them. */
export const call = {} as never
