/*
 * Shows the application's windows in a separate browser process and carries calls and events
 * between their pages and the program. `create` starts a browser when there is none, opens the
 * window in it and, as long as only a splash has been seen, goes on to the next browser when one
 * fails. Commands travel over the devtools pipe; windows after the first are made by the
 * extension's worker. A page answers over its own socket, which its first message ties to a window
 * by a secret key. Listeners and handlers live in the shell, so they outlast a browser that was
 * given up.
 */
import { randomBytes } from 'node:crypto'
import path from 'node:path'
import type { RawData, WebSocket } from 'ws'
import {
  developmentMarkName,
  droppedFilesName,
  type PageMessage,
  pageOrigin,
  type ServiceMessage,
  windowKeyName,
} from '../../../common/app/wire.ts'
import { messageOf } from '../../../common/error-message.ts'
import { isRecord, textOrNull } from '../../../common/json-fields.ts'
import { withinLimit } from '../../../common/races.ts'
import { guarded } from '../guarded.ts'
import { nodeTimers } from '../node-timers.ts'
import type { MediaAnswer, MediaRequest, PageCall, PageLink } from '../page-link.ts'
import type { AppWindow, PageSource, ProcessGone, SystemFacts, WindowOptions, Windows } from '../platform.ts'
import { BrowserChoice, BrowserManaged, BrowserSilent, browserFault } from './browser-choice.ts'
import { type BrowserProcess, requireRoom, startBrowser } from './browser-process.ts'
import { BrowserWindow, topDocumentScript } from './browser-window.ts'
import { DevtoolsClosed } from './devtools-pipe.ts'
import { findBrowsers } from './find-browser.ts'
import { type PageServer, startPageServer } from './page-server.ts'
import { pause, type TargetInfo, WindowWorker } from './window-worker.ts'

/**
 * `worker` settles only after the cookie and the permissions are set, so whoever awaits it may
 * rely on those too. `exited` resolves on an error as well as on an exit and never rejects, which
 * makes it fit for a race.
 */
interface Running extends BrowserProcess {
  readonly program: string
  readonly worker: Promise<WindowWorker>
  readonly exited: Promise<void>
}

/** A browser that leaves a step of its start without an answer for this long leaves it so for ever. */
const answerLimitMs = 30_000
/**
 * Longest wait for the process to end, whether it was asked to close, was killed or went by
 * itself.
 */
const endLimitMs = 1_500

/**
 * The windows of the application and the road to their pages. The browser starts with the first window; everything a
 * page asks comes through one socket for each page.
 */
export class BrowserShell implements Windows, PageLink {
  readonly #system: SystemFacts
  readonly #headless: boolean
  /**
   * Filled by `#adopt` and emptied as windows close. Events find their window here by target,
   * session or key, so one that has been removed no longer gets any.
   */
  readonly #windows = new Set<BrowserWindow>()
  readonly #allClosed = new Set<() => void>()
  readonly #gone = new Set<(gone: ProcessGone) => void>()
  readonly #battery = new Set<(charging: boolean) => void>()
  readonly #ended = new Set<(crashed: boolean) => void>()
  #server: Promise<PageServer> | null = null
  #choice: BrowserChoice | null = null
  /**
   * Set as soon as the process is spawned and back to null when it is given up. Handlers compare
   * their own browser with it, so a discarded one can't report anything.
   */
  #browser: Running | null = null
  /** What the browser has shown. Until it is the application itself, another one may take its place. */
  #shown: 'nothing' | 'splash' | 'application' = 'nothing'
  /**
   * Until `serveCalls` is used each call is rejected, which reaches the page as a failure instead
   * of leaving it waiting.
   */
  #serveCall: (call: PageCall) => Promise<unknown> = () => Promise.reject(new Error('not ready'))
  #serveMedia: (request: MediaRequest) => Promise<MediaAnswer> = async () => ({
    status: 404,
    headers: {},
    body: 'not found',
  })
  #stopping = false

  constructor(system: SystemFacts, options: { readonly headless: boolean }) {
    this.#system = system
    this.#headless = options.headless
  }

  /** May be called ahead of the first window, so that the page's server is ready when the browser is. */
  prepare(): Promise<PageServer> {
    // The promise is kept, not the server, so a second call during the start shares the same
    // server.
    this.#server ??= startPageServer({
      pageFolder: path.join(this.#system.applicationRoot, 'dist', 'page'),
      // The handler is looked up for each request, so `serveMedia` may still replace it after the
      // server has started.
      serveMedia: (request) => this.#serveMedia(request),
    }).then((server) => {
      server.onSocket((socket) => this.#connect(socket))
      return server
    })
    return this.#server
  }

  async create(
    page: PageSource,
    options: WindowOptions & { readonly hidden?: boolean },
    prepare?: (window: AppWindow) => void,
  ): Promise<AppWindow> {
    // Ends by the return or by an error that `#giveUp` throws again. When no browser is left,
    // `#start` fails while `#browser` is null, and that error leaves the loop too.
    for (;;) {
      try {
        // Has to be read before `#start`, which sets `#browser`. The first window comes with the
        // browser itself; later ones must be made.
        const first = this.#browser === null
        const browser = this.#browser ?? (await this.#start(page, options))
        return await answered(this.#open(browser, { first, page, options, prepare }), browser.program)
      } catch (error) {
        await this.#giveUp(error)
      }
    }
  }

  /**
   * A copy, so a caller may close windows while going through it.
   */
  all(): readonly AppWindow[] {
    return [...this.#windows]
  }

  onAllClosed(listener: () => void): void {
    this.#allClosed.add(listener)
  }

  onProcessGone(listener: (gone: ProcessGone) => void): void {
    this.#gone.add(listener)
  }

  /** The browser is gone: it crashed, or the user quit it by its own menu. */
  onEnded(listener: (crashed: boolean) => void): void {
    this.#ended.add(listener)
  }

  onBattery(listener: (charging: boolean) => void): void {
    this.#battery.add(listener)
  }

  serveCalls(serve: (call: PageCall) => Promise<unknown>): void {
    this.#serveCall = serve
  }

  serveMedia(serve: (request: MediaRequest) => Promise<MediaAnswer>): void {
    this.#serveMedia = serve
  }

  /**
   * An event for a window that has closed, or whose page has no open socket, is dropped and not
   * kept for later.
   */
  send(window: AppWindow, event: string, payload: unknown): void {
    const own = [...this.#windows].find((candidate) => candidate === window)
    own?.tellPage?.({ kind: 'event', event, payload })
  }

  /**
   * Asks the page for a handle on the file it holds under this number and then asks the browser
   * for that file's path. The result is empty for a closed window or an unknown number.
   */
  async droppedFilePath(window: AppWindow, fileNumber: number): Promise<string> {
    const own = [...this.#windows].find((candidate) => candidate === window)
    if (!own || !this.#browser) return ''
    const { devtools } = this.#browser
    // `Number` keeps anything but a number out of the script: 3 ends in `.get(3)`, and a text that
    // is no number in `.get(NaN)`.
    const expression = `window[${JSON.stringify(droppedFilesName)}]?.get(${Number(fileNumber)})`
    const found = await devtools.send('Runtime.evaluate', { expression }, own.parts.session)
    const { objectId } = found.result as { readonly objectId?: string }
    if (!objectId) return ''
    const info = await devtools.send('DOM.getFileInfo', { objectId }, own.parts.session)
    return String(info.path ?? '')
  }

  /** Ends the browser and the server. */
  async stop(): Promise<void> {
    // Set first: from here on closing windows no longer count as the last one closed, the end of
    // the process is no crash, and `#giveUp` starts no other browser.
    this.#stopping = true
    const browser = this.#browser
    if (browser) {
      // Not awaited, since a browser that hangs would never answer. What counts is the exit, and
      // after the limit it is killed.
      browser.devtools.send('Browser.close').catch(() => undefined)
      await Promise.race([browser.exited, pause(endLimitMs)])
      browser.child.kill('SIGKILL')
    }
    ;(await this.#server)?.close()
  }

  get #profileFolder(): string {
    return path.join(this.#system.folders.userData, 'browser')
  }

  async #start(page: PageSource, options: WindowOptions): Promise<Running> {
    const server = await this.prepare()
    const { id, environment } = this.#system
    // Kept over all tries, so a browser that has failed isn't offered again.
    this.#choice ??= new BrowserChoice(this.#profileFolder, findBrowsers(id, environment))
    const program = this.#choice.next()
    // A splash goes onto the command line and is there with the window. The application starts
    // from a blank page, because its cookie, permissions and script have to be in place before it
    // loads.
    const { child, devtools } = startBrowser({
      program,
      profileFolder: this.#profileFolder,
      pagePort: server.port,
      headless: this.#headless,
      firstPage: page.kind === 'memory' ? addressOf(page) : 'about:blank',
      firstWidth: options.width,
      firstHeight: options.height,
      debugPort: this.#system.packaged ? undefined : this.#system.environment.KESTRELBY_DEBUG_PORT,
    })
    // Bound to the page's origin, and out of reach of scripts in the page.
    const cookie = { ...server.cookie, url: pageOrigin, httpOnly: true, sameSite: 'Strict' }
    const prepared = devtools
      .send('Storage.setCookies', { cookies: [cookie] })
      .then(() => devtools.send('Browser.grantPermissions', { origin: pageOrigin, permissions: pagePermissions }))
    const extensionFolder = path.join(this.#system.applicationRoot, 'resources', 'window-extension')
    const worker = prepared.then(() => WindowWorker.load(devtools, extensionFolder))
    // The first window waits for it, and sees its failure.
    worker.catch(() => undefined)
    const exited = new Promise<void>((resolve) => child.once('exit', () => resolve()).once('error', () => resolve()))
    const browser = { program, child, devtools, worker, exited }
    // Set before anything is awaited, so that `#giveUp` finds the process and can end it when a
    // later step fails.
    this.#browser = browser
    child.on('error', (error) => this.#browserEnded(browser, { message: error.message }))
    child.on('exit', (code, signal) => this.#browserEnded(browser, { code, signal }))
    devtools.on('Target.targetDestroyed', ({ targetId }) => this.#window(String(targetId))?.targetGone())
    devtools.on('Target.targetCrashed', ({ targetId, ...details }) => {
      this.#window(String(targetId))?.pageDied()
      for (const listener of this.#gone) listener({ kind: 'page', details })
    })
    // This and the other listeners are in place before discovery is switched on below, or the
    // first events would be lost.
    devtools.on('Target.targetCreated', ({ targetInfo }) => this.#refuseOpened(targetInfo as TargetInfo))
    devtools.on('Fetch.requestPaused', (params, session) =>
      this.#judgeRequest(params as unknown as PausedRequest, session),
    )
    // Only a top frame has no parent. Frames within the page must not change the address the
    // window is known by.
    devtools.on('Page.frameNavigated', ({ frame }, session) => {
      const { url, parentId } = frame as { readonly url: string; readonly parentId?: string }
      if (!parentId) [...this.#windows].find((window) => window.parts.session === session)?.documentChanged(url)
    })
    // Without discovery no target event arrives, and a closed window would go unnoticed. It is
    // also the first command whose answer is awaited here, so a silent browser shows itself at
    // this point.
    await answered(devtools.send('Target.setDiscoverTargets', { discover: true }), program)
    return browser
  }

  /**
   * The order matters: the window is adopted, the caller adds its listeners in `prepare`, and only
   * then is the real page loaded, so its requests and its first messages meet a window that is
   * ready for them.
   */
  async #open(browser: Running, { first, page, options, prepare }: Opening): Promise<AppWindow> {
    const target = first ? await firstPage(browser) : await createTarget(await browser.worker, browser, options)
    const window = await this.#adopt(browser, target, options)
    prepare?.(window)
    if (first) {
      this.#shown = 'splash'
      // Registered only once there is a window; an earlier exit is just a failed start. Code 0
      // means the user quit, while a process ended by a signal has the code null and so counts as
      // crashed.
      browser.child.once('exit', (code) => {
        if (this.#browser === browser) for (const listener of this.#ended) listener(code !== 0)
      })
      // What is refused here is known while the next browser can still show a splash.
      await browser.worker
      // The browser puts its first window into a corner.
      window.place().catch(() => undefined)
    }
    if (!first || page.kind === 'application') {
      // A blocked address doesn't reject the command, it comes back as a text in the answer and
      // has to be looked for.
      const { errorText } = await browser.devtools.send('Page.navigate', { url: addressOf(page) }, window.parts.session)
      if (errorText === 'net::ERR_BLOCKED_BY_ADMINISTRATOR') throw new BrowserManaged(browser.program)
    }
    if (page.kind === 'application') {
      // From here on `#giveUp` passes errors on and no other browser takes over.
      this.#shown = 'application'
      this.#choice?.worked(browser.program)
    }
    return window
  }

  /** Ends a browser that can't show the application, so that the next one may try. Fails where that would be of no use. */
  async #giveUp(error: unknown): Promise<void> {
    const browser = this.#browser
    // No browser means that the choice itself failed or is used up. Once the application has been
    // shown, a replacement would take the user's windows away.
    if (!browser || this.#shown === 'application' || this.#stopping) throw error
    if (error instanceof DevtoolsClosed && this.#shown === 'splash') {
      // It ended in front of the user, which `onEnded` tells.
      await Promise.race([browser.exited, pause(endLimitMs)])
      throw error
    }
    // Cleared before the kill, so that the exit is reported neither as a crash nor as the end of
    // the application.
    this.#browser = null
    this.#shown = 'nothing'
    const windows = [...this.#windows]
    // Emptied before the windows hear that they are gone. Their removal then finds nothing, and
    // the listeners for the last closed window stay quiet between two browsers.
    this.#windows.clear()
    browser.child.kill('SIGKILL')
    // The next browser uses the same profile folder, so this one should have let go of it.
    await Promise.race([browser.exited, pause(endLimitMs)])
    for (const window of windows) window.targetGone()
    // A full disk would stop the next browser just the same. This throws out of `create` before
    // the browser gets the blame.
    requireRoom(this.#profileFolder)
    const fault = browserFault(browser.program, error)
    console.warn(`[browser] ${fault.name}: ${browser.program}: ${messageOf(error)}`)
    this.#choice?.failed(fault)
  }

  async #adopt(
    browser: Running,
    targetId: string,
    options: WindowOptions & { readonly hidden?: boolean },
  ): Promise<BrowserWindow> {
    const { devtools } = browser
    // With `flatten` all windows share the one pipe, and the session tells their commands and
    // events apart.
    const { sessionId } = await devtools.send('Target.attachToTarget', { targetId, flatten: true })
    const session = String(sessionId)
    const { windowId } = await devtools.send('Browser.getWindowForTarget', { targetId })
    // 32 random bytes, 64 hexadecimal digits. The script below hands them to the top document, and
    // the socket that sends them back belongs to this window.
    const key = randomBytes(32).toString('hex')
    const window = new BrowserWindow({
      devtools,
      worker: () => browser.worker,
      targetId,
      session,
      windowId: Number(windowId),
      options,
      hidden: options.hidden ?? false,
      key,
    })
    // Added before the commands below, whose events look for the window by its session.
    this.#windows.add(window)
    window.onClosed(() => {
      // False when `#giveUp` has already emptied the set.
      const wasOpen = this.#windows.delete(window)
      if (wasOpen && this.#windows.size === 0 && !this.#stopping) for (const listener of this.#allClosed) listener()
    })
    // All three must be in place before the page is loaded: the script runs only in documents that
    // come later, and navigation is judged only once requests are paused. The pattern takes in
    // documents alone, so images and scripts aren't held up.
    await Promise.all([
      devtools.send('Page.enable', {}, session),
      devtools.send(
        'Page.addScriptToEvaluateOnNewDocument',
        { source: topDocumentScript({ [windowKeyName]: key, [developmentMarkName]: !this.#system.packaged }) },
        session,
      ),
      devtools.send('Fetch.enable', { patterns: [{ resourceType: 'Document', requestStage: 'Request' }] }, session),
    ])
    return window
  }

  #window(targetId: string): BrowserWindow | undefined {
    return [...this.#windows].find((window) => window.parts.targetId === targetId)
  }

  /** Only the application's own windows exist; what a page opened is closed and judged like a link. */
  #refuseOpened(target: TargetInfo): void {
    // A target that none of the application's windows opened is left alone.
    const opener = target.openerId ? this.#window(target.openerId) : undefined
    if (target.type !== 'page' || !opener) return
    this.#browser?.devtools.send('Target.closeTarget', { targetId: target.targetId }).catch(() => undefined)
    // The answer isn't used: the target is closed either way, and the call only lets the window's
    // listener deal with the address.
    if (target.url) opener.mayNavigate({ kind: 'new-window', url: target.url })
  }

  /**
   * Every paused request needs a verdict, or its load would hang. Only the top frame's are put to
   * the window; its frame has the same id as the target. A refused one is aborted, and the page
   * that was there stays.
   */
  #judgeRequest({ requestId, frameId, request }: PausedRequest, session: string | undefined): void {
    const window = [...this.#windows].find((candidate) => candidate.parts.session === session)
    const isTop = frameId === window?.parts.targetId
    const allowed = !window || !isTop || window.mayNavigate({ kind: 'navigate', url: request.url })
    const verdict = allowed
      ? this.#browser?.devtools.send('Fetch.continueRequest', { requestId }, session)
      : this.#browser?.devtools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }, session)
    // The page may be gone before the verdict reaches it.
    verdict?.catch(() => undefined)
  }

  #connect(socket: WebSocket): void {
    let window: BrowserWindow | null = null
    // Made at once, so that a close before the greeting isn't missed. A window whose target is
    // gone waits on it briefly for the page's last messages.
    const ended = new Promise<void>((resolve) => socket.on('close', () => resolve()))
    const tell = (message: ServiceMessage) => socket.send(JSON.stringify(message))
    const receive = (data: RawData) => {
      const message = readPageMessage(String(data))
      if (message.kind === 'hello') {
        // A key that fits no window leaves the socket without one; its calls then go out with a
        // null sender window.
        window = [...this.#windows].find((candidate) => candidate.parts.key === message.key) ?? null
        window?.pageConnected(tell, ended)
      } else if (message.kind === 'window') {
        // The battery is the computer's and not the window's, so this goes to the shell's own
        // listeners, and the window ignores it.
        if (message.news.type === 'battery') for (const listener of this.#battery) listener(message.news.charging)
        window?.receive(message.news)
      } else {
        this.#answer(message, window, tell)
      }
    }
    socket.on('message', guarded(receive))
    socket.on('close', () => {
      // After a reload the new document may have connected before the old socket closes. `tell` is
      // a different function for each socket, so the late close doesn't cut off the new page.
      if (window?.tellPage === tell) window.pageDisconnected()
    })
    // A broken page closes its socket; there is nobody left to tell.
    socket.on('error', () => undefined)
  }

  #answer(
    call: PageMessage & { kind: 'call' },
    window: BrowserWindow | null,
    tell: (message: ServiceMessage) => void,
  ): void {
    // The address is the one the browser reported for the window, not something the page says
    // about itself.
    const sender = { window, url: window?.url ?? null }
    const { id, operation, args } = call
    // Calls run side by side and are answered as they finish; the id is what lets the page match
    // them.
    this.#serveCall({ id, operation, args, sender })
      .then((value) => tell({ kind: 'answer', id, value }))
      // Also for an answer that is no JSON: the page must not wait for ever.
      .catch((error: unknown) => tell({ kind: 'failure', id, message: messageOf(error ?? '') }))
  }

  /**
   * May be called twice, for an error and for an exit; windows already destroyed ignore the second
   * time. An error carries no code and a signal gives null, so both count as a crash, and only
   * code 0 doesn't.
   */
  #browserEnded(browser: Running, details: Readonly<Record<string, unknown>>): void {
    if (this.#browser !== browser) return
    if (!this.#stopping && this.#windows.size > 0 && details.code !== 0) {
      for (const listener of this.#gone) listener({ kind: 'child', details })
    }
    for (const window of [...this.#windows]) window.targetGone()
  }
}

/** The page is ours, but what it sends may have been cut or made up by something within it. */
function readPageMessage(text: string): PageMessage {
  const message: unknown = JSON.parse(text)
  if (!isRecord(message)) throw new Error('a page sent no message')
  const { kind, id, operation, args, news, key } = message
  if (kind === 'hello') return { kind, key: textOrNull(key) }
  // A type nobody knows gets through here and has no effect in the window's switch.
  if (kind === 'window' && isRecord(news) && typeof news.type === 'string') return message as PageMessage
  // Without a numeric id no answer could be matched to the call, so such a message is refused as a
  // whole.
  if (kind === 'call' && typeof id === 'number' && typeof operation === 'string' && Array.isArray(args)) {
    return { kind, id, operation, args }
  }
  throw new Error('a page sent an unknown message')
}

interface Opening {
  /** The browser has just started, with this window. */
  readonly first: boolean
  readonly page: PageSource
  readonly options: WindowOptions & { readonly hidden?: boolean }
  readonly prepare: ((window: AppWindow) => void) | undefined
}

function addressOf(page: PageSource): string {
  // Base64 spares escaping characters such as # and %, which mean something in an address. `<p>`
  // becomes `PHA+` after the comma.
  return page.kind === 'memory'
    ? `data:text/html;charset=utf-8;base64,${Buffer.from(page.html).toString('base64')}`
    : `${pageOrigin}/`
}

/**
 * Null stands for the time running out, which is why a step must give an object: a real answer
 * can't be mistaken for silence.
 */
async function answered<T extends object>(step: Promise<T>, program: string): Promise<T> {
  const answer = await withinLimit(step, answerLimitMs, null, nodeTimers)
  if (answer === null) throw new BrowserSilent(program)
  return answer
}

interface PausedRequest {
  readonly requestId: string
  readonly frameId: string
  readonly request: { readonly url: string }
}

/**
 * Granted in advance for the page's origin, so the browser doesn't ask the user.
 */
const pagePermissions = ['clipboardReadWrite', 'clipboardSanitizedWrite', 'notifications', 'audioCapture']

/**
 * The pipe may answer before the window exists, so this asks again every 5 ms. It has no limit of
 * its own; `create` stops waiting through `answered`.
 */
async function firstPage(browser: BrowserProcess): Promise<string> {
  for (;;) {
    const { targetInfos } = await browser.devtools.send('Target.getTargets')
    const page = (targetInfos as readonly TargetInfo[]).find((target) => target.type === 'page')
    if (page) return page.targetId
    await pause(5)
  }
}

async function createTarget(
  worker: WindowWorker,
  browser: BrowserProcess,
  options: WindowOptions & { readonly hidden?: boolean },
): Promise<string> {
  // A minimized window may not be given a size, so a hidden one gets its size when it is placed.
  // It starts blank, leaving time to adopt it before its page loads.
  const windowId = await worker.run(
    `const shape = input.hidden ? { state: 'minimized' } : { width: input.width, height: input.height }
     return (await chrome.windows.create({ url: 'about:blank', type: 'popup', ...shape })).id`,
    options,
  )
  // The extension knows only the window's number. Each page is asked for its window until the
  // numbers agree; a page that closes meanwhile gives null and is passed over.
  const { targetInfos } = await browser.devtools.send('Target.getTargets')
  for (const { targetId, type } of targetInfos as readonly TargetInfo[]) {
    if (type !== 'page') continue
    const found = await browser.devtools.send('Browser.getWindowForTarget', { targetId }).catch(() => null)
    if (found?.windowId === windowId) return targetId
  }
  throw new Error('the new window has no page')
}
