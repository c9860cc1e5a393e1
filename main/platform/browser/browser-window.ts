import type { EditAction, MenuEntry } from '../../../common/app/edit-menu.ts'
import { keyPressName, pageOrigin, type ServiceMessage, type WindowNews } from '../../../common/app/wire.ts'
import type { AppWindow, ContextMenuRequest, KeyInput, NavigationRequest, WindowOptions } from '../platform.ts'
import type { DevtoolsPipe } from './devtools-pipe.ts'
import { evaluationValue, pause, type WindowWorker } from './window-worker.ts'

interface WindowParts {
  readonly devtools: DevtoolsPipe
  readonly worker: () => Promise<WindowWorker>
  readonly targetId: string
  readonly session: string
  readonly windowId: number
  readonly options: WindowOptions
  readonly hidden: boolean
  /** Proves that a socket belongs to this window's own top document. */
  readonly key: string
}

/** Longest wait for a shown window's first frame. */
const paintLimitMs = 400
/** A page that is asked to close and can't any more is closed by force. */
const closeLimitMs = 2_000
/** Longest wait for what a page sent last. */
const lastWordsLimitMs = 500

/** The browser's own names for them. */
const editActions: readonly EditAction[] = ['undo', 'redo', 'cut', 'copy', 'paste', 'selectAll']

/** One window of the browser, driven over the debugging pipe and the shell's extension. */
export class BrowserWindow implements AppWindow {
  readonly id: number
  readonly parts: WindowParts
  destroyed = false
  url: string | null = null
  /** Sends a message to the window's own top document; set while its socket is open. */
  tellPage: ((message: ServiceMessage) => void) | null = null
  #pageLeft: Promise<void> = Promise.resolve()
  #visible: boolean
  #closing = false
  #swallowed: readonly string[] = []
  #decideNavigation: (request: NavigationRequest) => boolean = () => true
  readonly #readyToShow = new Set<() => void>()
  readonly #contextMenu = new Set<(request: ContextMenuRequest) => void>()
  readonly #navigated = new Set<() => void>()
  readonly #pageGone = new Set<() => void>()
  readonly #disconnected = new Set<() => void>()
  readonly #closingListeners = new Set<() => void>()
  readonly #closed = new Set<() => void>()

  constructor(parts: WindowParts) {
    this.parts = parts
    this.id = parts.windowId
    this.#visible = !parts.hidden
  }

  get visible(): boolean {
    return this.#visible && !this.destroyed
  }

  async show(): Promise<void> {
    if (this.destroyed || this.#visible) return
    this.#visible = true
    await this.place()
    // The window has the keyboard now, but a page that loaded out of sight gets no keys until it is clicked or told.
    await this.#send('Page.bringToFront', {})
    // Whoever closes the window before this one waits until this one is really seen.
    await this.#painted()
  }

  async #painted(): Promise<void> {
    const painted = this.evaluate(
      'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done(true))))',
    )
    await Promise.race([painted.catch(() => false), pause(paintLimitMs)])
  }

  /** Puts the window into the middle of the screen and in front. */
  async place(): Promise<void> {
    const worker = await this.parts.worker()
    await worker.run(placeWindow, { id: this.id, ...this.parts.options, screen: await this.#screen() })
  }

  async focus(): Promise<void> {
    const worker = await this.parts.worker()
    await worker.run(
      `const { state } = await chrome.windows.get(input)
       await chrome.windows.update(input, { focused: true, ...(state === 'minimized' && { state: 'normal' }) })`,
      this.id,
    )
  }

  async close(): Promise<void> {
    if (this.destroyed) return
    const gone = new Promise<void>((resolve) => this.onClosed(resolve))
    // The page hears of it, as when the user closes the window, and may still send what is unsaved.
    this.#send('Page.close', {}).catch(() => undefined)
    await Promise.race([gone, pause(closeLimitMs)])
    await this.destroy()
  }

  async destroy(): Promise<void> {
    if (this.destroyed) return
    await this.parts.devtools.send('Target.closeTarget', { targetId: this.parts.targetId }).catch(() => undefined)
  }

  async evaluate(expression: string): Promise<unknown> {
    const params = { expression, awaitPromise: true, returnByValue: true, userGesture: true }
    return evaluationValue(await this.#send('Runtime.evaluate', params))
  }

  async capture(): Promise<Uint8Array> {
    const { data } = await this.#send('Page.captureScreenshot', { format: 'png' })
    return Buffer.from(String(data), 'base64')
  }

  async getZoomLevel(): Promise<number> {
    const worker = await this.parts.worker()
    const factor = Number(
      await worker.run(
        'const [tab] = await chrome.tabs.query({ windowId: input }); return chrome.tabs.getZoom(tab.id)',
        this.id,
      ),
    )
    // The browser keeps the factor; levels are its logarithm, in steps coarse enough to hide the rounding.
    return Math.round((Math.log(factor) / Math.log(1.2)) * 1000) / 1000
  }

  async setZoomLevel(level: number): Promise<void> {
    const worker = await this.parts.worker()
    await worker.run(
      `const [tab] = await chrome.tabs.query({ windowId: input.id })
       await chrome.tabs.setZoom(tab.id, input.factor)`,
      { id: this.id, factor: 1.2 ** level },
    )
  }

  /** The title is what every system's taskbar shows of a browser window. */
  setTaskbarProgress(value: number | null): void {
    const mark = value === null ? '' : `${Math.round(value * 100)}% · `
    const expression = `document.title = ${JSON.stringify(mark)} + document.title.replace(/^\\d+% · /, '')`
    // A title is not worth a failure.
    this.evaluate(expression).catch(() => undefined)
  }

  async showMenu(entries: readonly MenuEntry[], at: { readonly x: number; readonly y: number }): Promise<void> {
    this.tellPage?.({ kind: 'menu', ...at, entries })
  }

  onReadyToShow(listener: () => void): void {
    this.#readyToShow.add(listener)
  }

  onContextMenu(listener: (request: ContextMenuRequest) => void): void {
    this.#contextMenu.add(listener)
  }

  swallowKeys(filter: (key: KeyInput) => boolean): void {
    this.#swallowed = allKeyPresses.filter(filter).map(keyPressName)
  }

  onNavigation(decide: (request: NavigationRequest) => boolean): void {
    this.#decideNavigation = decide
  }

  onNavigated(listener: () => void): void {
    this.#navigated.add(listener)
  }

  onPageGone(listener: () => void): void {
    this.#pageGone.add(listener)
  }

  onDisconnected(listener: () => void): void {
    this.#disconnected.add(listener)
  }

  onClosing(listener: () => void): void {
    this.#closingListeners.add(listener)
  }

  onClosed(listener: () => void): void {
    this.#closed.add(listener)
  }

  // What the shell tells the window.

  pageConnected(tellPage: (message: ServiceMessage) => void, left: Promise<void>): void {
    this.tellPage = tellPage
    this.#pageLeft = left
    tellPage({ kind: 'swallow-keys', keys: this.#swallowed })
  }

  pageDisconnected(): void {
    this.tellPage = null
    emit(this.#disconnected)
  }

  receive(news: WindowNews): void {
    switch (news.type) {
      case 'ready':
        emit(this.#readyToShow)
        return
      case 'open-window':
        this.mayNavigate({ kind: 'new-window', url: news.url })
        return
      case 'leave':
        this.mayNavigate({ kind: 'navigate', url: news.url })
        return
      case 'context-menu':
        for (const listener of this.#contextMenu) listener(news)
        return
      case 'menu-action':
        this.#edit(editActions.filter((action) => action === news.action))
        return
      case 'resized':
        this.#keepMinimum(news)
        return
      case 'battery':
        return
    }
  }

  mayNavigate(request: NavigationRequest): boolean {
    return this.#decideNavigation(request)
  }

  documentChanged(url: string): void {
    this.url = url
    emit(this.#navigated)
  }

  pageDied(): void {
    emit(this.#pageGone)
  }

  /** What the page sent last, such as its unsaved work, may arrive after the browser has closed the window. */
  async targetGone(): Promise<void> {
    await Promise.race([this.#pageLeft, pause(lastWordsLimitMs)])
    if (this.destroyed) return
    this.#announceClosing()
    this.destroyed = true
    this.tellPage = null
    emit(this.#closed)
  }

  #announceClosing(): void {
    if (this.#closing) return
    this.#closing = true
    emit(this.#closingListeners)
  }

  #edit(commands: readonly EditAction[]): void {
    const key = { type: 'rawKeyDown', commands }
    this.#send('Input.dispatchKeyEvent', key).catch(() => undefined)
  }

  #send(method: string, params: Record<string, unknown>): Promise<Record<string, unknown>> {
    return this.parts.devtools.send(method, params, this.parts.session)
  }

  /** A browser's window has no smallest size of its own, so one that was made too small grows back. */
  #keepMinimum({ width, height }: { readonly width: number; readonly height: number }): void {
    const { minWidth = 0, minHeight = 0 } = this.parts.options
    if (!this.#visible || (width >= minWidth && height >= minHeight)) return
    const bounds = { width: Math.max(width, minWidth), height: Math.max(height, minHeight) }
    this.parts.devtools.send('Browser.setWindowBounds', { windowId: this.id, bounds }).catch(() => undefined)
  }

  async #screen(): Promise<unknown> {
    return this.evaluate(
      '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
    )
  }
}

function emit(listeners: ReadonlySet<() => void>): void {
  for (const listener of [...listeners]) listener()
}

/** Shows a window in the middle of the screen, no larger than the screen. */
const placeWindow = `
  const width = Math.min(input.width, input.screen.width), height = Math.min(input.height, input.screen.height)
  await chrome.windows.update(input.id, {
    state: 'normal', focused: true, width, height,
    left: Math.round(input.screen.left + (input.screen.width - width) / 2),
    top: Math.round(input.screen.top + (input.screen.height - height) / 2),
  })`

const keyCodes = [
  ...Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', (letter) => `Key${letter}`),
  ...Array.from({ length: 12 }, (_, index) => `F${index + 1}`),
]

/** Every key with every set of modifiers, so that a filter can be asked ahead of time. */
const allKeyPresses: readonly KeyInput[] = keyCodes.flatMap((code) =>
  Array.from({ length: 16 }, (_, bits) => ({
    type: 'keyDown' as const,
    key: code.replace(/^Key/, '').toLowerCase(),
    code,
    control: (bits & 1) !== 0,
    meta: (bits & 2) !== 0,
    shift: (bits & 4) !== 0,
    alt: (bits & 8) !== 0,
  })),
)

/** Gives values such as the window's key to its top document, on the application's own origin only. */
export function topDocumentScript(values: Readonly<Record<string, string | boolean>>): string {
  const define = Object.entries(values).map(([name, value]) => {
    const property = { value, configurable: true }
    return `Object.defineProperty(self, ${JSON.stringify(name)}, ${JSON.stringify(property)})`
  })
  return `if (self === top && location.origin === ${JSON.stringify(pageOrigin)}) { ${define.join('; ')} }`
}
