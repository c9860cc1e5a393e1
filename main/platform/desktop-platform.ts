import path from 'node:path'
import { BrowserShell } from './browser/browser-shell.ts'
import { createDesktopShell } from './desktop-shell.ts'
import { createDialogs } from './dialogs.ts'
import { endInOrder } from './end-in-order.ts'
import { images } from './images.ts'
import { nodeTimers } from './node-timers.ts'
import type { PageLink } from './page-link.ts'
import { createClipboard, createNotifications } from './page-services.ts'
import type { Application, Platform, SystemFacts } from './platform.ts'
import { createPower } from './power.ts'
import { createSecureStrings, keychainPlace, keyFilePlace } from './secure-strings.ts'
import { SingleInstance } from './single-instance.ts'
import { createWebCache } from './web-cache.ts'

/**
 * The real desktop: windows of the computer's own browser, everything else by the system's own means. `explainCrash` tells
 * the user why all windows are gone.
 */
export function createDesktopPlatform(
  system: SystemFacts,
  explainCrash: () => Promise<void>,
): Platform & { readonly link: PageLink; prepare(): void } {
  const headless =
    system.environment.KESTRELBY_HEADLESS === '1' ||
    (system.id === 'linux' && !system.environment.DISPLAY && !system.environment.WAYLAND_DISPLAY)
  const shell = new BrowserShell(system, { headless })
  const front = () => shell.all().findLast((window) => window.visible) ?? shell.all().at(-1) ?? null
  return {
    system,
    timers: nodeTimers,
    application: createApplication(system, shell, explainCrash),
    windows: shell,
    dialogs: createDialogs(system),
    shell: createDesktopShell(system),
    notifications: createNotifications(front),
    clipboard: createClipboard(front),
    images,
    secureStrings: createSecureStrings([
      keychainPlace(system.id, path.resolve(system.folders.userData)),
      keyFilePlace(path.join(system.folders.userData, 'secure-strings.key')),
    ]),
    power: createPower(system.id, nodeTimers, (listener) => shell.onBattery(listener)),
    webCache: createWebCache(path.join(system.folders.userData, 'browser')),
    link: shell,
    prepare: () => {
      // A failure shows again, with its words, when the first window needs the server.
      shell.prepare().catch(() => undefined)
    },
  }
}

function createApplication(system: SystemFacts, shell: BrowserShell, explainCrash: () => Promise<void>): Application {
  const instance = new SingleInstance(system.folders.userData, nodeTimers)
  const quitListeners = new Set<() => void | Promise<void>>()
  let quitting = false
  const quit = async (crashed = false) => {
    if (quitting) return
    quitting = true
    instance.end()
    await endInOrder(nodeTimers, () => Promise.all(shell.all().map((window) => window.close())), [...quitListeners])
    await shell.stop()
    // Last, for the next instance needs the browser's profile.
    instance.release()
    if (crashed) await explainCrash()
    process.exit(crashed ? 1 : 0)
  }
  shell.onEnded(quit)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => quit())
  return {
    acquireSingleInstance: () => instance.acquire(),
    onSecondInstance: (listener) => instance.onSecond(listener),
    // A browser's window has no dock icon of its own that could be clicked; a second start does the same.
    onActivate: (listener) => instance.onSecond(listener),
    get quitting() {
      return quitting
    },
    onQuit: (listener) => {
      quitListeners.add(listener)
    },
    quit: () => {
      setImmediate(() => quit())
    },
    exit: (code) => {
      instance.release()
      process.exit(code)
    },
    onProcessGone: (listener) => shell.onProcessGone(listener),
  }
}
