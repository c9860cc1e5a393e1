import { pageOrigin } from '../../common/app/wire.ts'
import { sleep, type Timers } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import type { AppWindow, NavigationRequest, Platform } from '../platform/platform.ts'
import { type AppPageRef, externalWebUrl, isAppUrl } from './app-page.ts'
import { installContextMenu } from './context-menu.ts'
import { splashTimes } from './splash-mark.ts'
import { isBlockedDevKey } from './window-keys.ts'

const splashAskTimeoutMs = 500
const splashHoldCapMs = splashTimes.splashHoldMs + 1000
const revealFallbackMs = 10_000

export interface AppWindowsParts {
  readonly platform: Pick<Platform, 'system' | 'windows' | 'shell' | 'timers'>
  readonly log: Logger
  readonly splash: Promise<AppWindow>
  /** Runs when the main window is about to close or the system ends the session. */
  readonly flushUnsaved: () => void
  /** Told why whatever the page was doing for somebody else has ended. */
  readonly dropPageWork: (message: string) => void
}

/** The splash, the main window and the hand-over between them. */
export class AppWindows {
  readonly #parts: AppWindowsParts
  mainWindow: AppWindow | null = null
  splashWindow: AppWindow | null = null
  /** The application's own page; until it is known, nobody's calls are answered. */
  appPageRef: AppPageRef | null = null

  constructor(parts: AppWindowsParts) {
    this.#parts = parts
  }

  /** Takes over the splash, which opened before this process had read all of its program. */
  async createSplashWindow(): Promise<void> {
    const splash = await this.#parts.splash
    this.splashWindow = splash
    splash.onClosed(() => {
      if (this.splashWindow === splash) this.splashWindow = null
    })
  }

  async createMainWindow(): Promise<void> {
    const { platform, flushUnsaved, dropPageWork } = this.#parts
    const size = { width: 1200, height: 800, minWidth: 960, minHeight: 640 }
    // The page may call as soon as it loads, so its address counts before the window exists.
    this.appPageRef = { kind: 'file', url: `${pageOrigin}/` }
    const window = await platform.windows.create(
      { kind: 'application' },
      { ...size, background: '#0a0a0a', hidden: true },
      (created) => {
        this.mainWindow = created
        installContextMenu(created, platform.system.id)
        if (platform.system.packaged) created.swallowKeys(isBlockedDevKey)
        this.#armReveal(created)
        created.onNavigation((request) => this.#guardNavigation(request))
        created.onNavigated(() => dropPageWork('앱 화면이 새로 떠서 하던 일이 끊겼어요 — 다시 해 주세요.'))
        created.onPageGone(() => dropPageWork('앱 화면이 멈춰서 하던 일이 끊겼어요 — 다시 해 주세요.'))
        created.onClosing(flushUnsaved)
      },
    )
    window.onClosed(() => {
      dropPageWork('앱 창이 닫혀서 하던 일이 끊겼어요 — 창을 열어 두고 다시 해 주세요.')
      if (this.mainWindow === window) this.mainWindow = null
    })
  }

  /** Brings forward what the user sees now: the main window, or the splash while that is hidden. */
  async focusForSecondInstance(): Promise<void> {
    const main = this.mainWindow
    const target = main && !main.destroyed && main.visible ? main : (this.splashWindow ?? main)
    if (!target || target.destroyed) return
    await target.focus()
  }

  #armReveal(window: AppWindow): void {
    const { timers } = this.#parts.platform
    let revealed = false
    const reveal = () => {
      if (revealed) return
      revealed = true
      fallback.cancel()
      this.#revealMainWindow(window).catch((error: unknown) => this.#revealAnyway(window, error))
    }
    const fallback = timers.after(revealFallbackMs, () => {
      if (!window.destroyed && !window.visible) reveal()
    })
    window.onReadyToShow(reveal)
    window.onClosed(() => fallback.cancel())
  }

  async #revealMainWindow(window: AppWindow): Promise<void> {
    await waitSplashHold(() => this.splashWindow, this.#parts.platform.timers)
    if (!window.destroyed) await window.show()
    await this.#destroySplash()
  }

  #revealAnyway(window: AppWindow, error: unknown): void {
    this.#parts.log.error('main', 'splash reveal failed', error)
    const showing = window.destroyed ? Promise.resolve() : window.show()
    showing.catch(() => undefined).finally(() => this.#destroySplash())
  }

  async #destroySplash(): Promise<void> {
    const splash = this.splashWindow
    this.splashWindow = null
    if (splash && !splash.destroyed) await splash.destroy()
  }

  /** The main window stays on the application's own page; web addresses go to the user's browser. */
  #guardNavigation({ kind, url }: NavigationRequest): boolean {
    const { platform, log } = this.#parts
    const ownPage = this.appPageRef !== null && isAppUrl(url, this.appPageRef, platform.system.id === 'win32')
    if (kind === 'navigate' && ownPage) return true
    const address = externalWebUrl(url)
    const where = address ? new URL(address).origin : droppedTarget(url)
    log.info('main', `[nav-guard] ${kind === 'navigate' ? '창 이동' : '새 창'} 막음`, {
      where,
      toBrowser: address !== null,
    })
    if (address) {
      platform.shell.openExternal(address).catch((error: Error) => {
        log.warn('main', '[nav-guard] 브라우저 열기 실패', { where, message: error.message })
      })
    }
    return false
  }
}

function droppedTarget(url: string): string {
  const scheme = URL.parse(url)?.protocol
  return scheme ? `(버림: ${scheme})` : '(http(s) 아님 — 버림)'
}

/** Waits until the splash's opening has been seen; a splash that doesn't answer sensibly is not waited for. */
async function waitSplashHold(splash: () => AppWindow | null, timers: Timers): Promise<void> {
  const deadline = timers.now() + splashHoldCapMs
  for (;;) {
    const left = deadline - timers.now()
    const window = splash()
    if (left <= 0 || !window || window.destroyed) return
    const ask = window.evaluate('typeof splashHoldRemainingMs === "function" ? splashHoldRemainingMs() : null')
    const answer = await Promise.race([ask.catch(() => null), sleep(Math.min(splashAskTimeoutMs, left), timers)])
    if (typeof answer !== 'number' || !Number.isFinite(answer) || answer <= 0) return
    await sleep(Math.min(answer, deadline - timers.now()), timers)
  }
}
