/*
 * Stands in for an app window in memory. Calls made through the window interface change public
 * fields or append to `menus`, where a test can read them back. The `on…` methods store callbacks,
 * and methods such as `becomeReady` and `navigate` fire them synchronously. Nothing is queued or
 * replayed, so a listener has to be registered before its event is played. The key filter and the
 * navigation decision work differently: each is one function whose answer decides the result.
 */
import type { MenuEntry } from '../../common/app/edit-menu.ts'
import type {
  AppWindow,
  ContextMenuRequest,
  KeyInput,
  NavigationRequest,
  PageSource,
  WindowOptions,
} from './platform.ts'

/** A window without a screen: it keeps what it was told, and the test plays the user and the page. */
export class RecordedWindow implements AppWindow {
  readonly id: number
  readonly page: PageSource
  readonly options: WindowOptions
  destroyed = false
  visible: boolean
  focused = false
  url: string | null
  zoomLevel = 0
  taskbarProgress: number | null = null
  /** The menus shown so far. */
  readonly menus: (readonly MenuEntry[])[] = []
  /** What `evaluate` gives for an expression. */
  pageValue: (expression: string) => unknown = () => undefined
  /**
   * Sets call a function once per event even if it was registered twice, in the order of first
   * registration.
   */
  readonly #listeners = {
    readyToShow: new Set<() => void>(),
    contextMenu: new Set<(request: ContextMenuRequest) => void>(),
    navigated: new Set<() => void>(),
    pageGone: new Set<() => void>(),
    closing: new Set<() => void>(),
    closed: new Set<() => void>(),
  }
  /**
   * One slot, not a set: a later `swallowKeys` replaces the filter. Until a test's code sets them,
   * no key is swallowed and every navigation is allowed.
   */
  #swallows: (key: KeyInput) => boolean = () => false
  #mayNavigate: (request: NavigationRequest) => boolean = () => true

  constructor(
    id: number,
    page: PageSource,
    options: WindowOptions & { readonly hidden?: boolean },
    url: string | null,
  ) {
    this.id = id
    this.page = page
    this.options = options
    // Only an explicit `hidden: true` starts the window out of sight; leaving it out means
    // visible.
    this.visible = options.hidden !== true
    this.url = url
  }

  async show(): Promise<void> {
    this.visible = true
  }
  async focus(): Promise<void> {
    this.focused = true
  }
  async close(): Promise<void> {
    if (this.destroyed) return
    // Closing listeners run while `destroyed` is still false, and their return value is ignored.
    // One that calls `destroy` itself is fine, since the second call below returns at its guard.
    tell(this.#listeners.closing)
    await this.destroy()
  }
  async destroy(): Promise<void> {
    if (this.destroyed) return
    // Set before the listeners run, so one that closes the window again can't have `closed` told
    // twice.
    this.destroyed = true
    this.visible = false
    tell(this.#listeners.closed)
  }
  async evaluate(expression: string): Promise<unknown> {
    return this.pageValue(expression)
  }
  async capture(): Promise<Uint8Array> {
    return new Uint8Array()
  }
  async getZoomLevel(): Promise<number> {
    return this.zoomLevel
  }
  async setZoomLevel(level: number): Promise<void> {
    this.zoomLevel = level
  }
  setTaskbarProgress(value: number | null): void {
    this.taskbarProgress = value
  }
  async showMenu(entries: readonly MenuEntry[]): Promise<void> {
    this.menus.push(entries)
  }

  onReadyToShow(listener: () => void): void {
    this.#listeners.readyToShow.add(listener)
  }
  onContextMenu(listener: (request: ContextMenuRequest) => void): void {
    this.#listeners.contextMenu.add(listener)
  }
  swallowKeys(filter: (key: KeyInput) => boolean): void {
    this.#swallows = filter
  }
  onNavigation(decide: (request: NavigationRequest) => boolean): void {
    this.#mayNavigate = decide
  }
  onNavigated(listener: () => void): void {
    this.#listeners.navigated.add(listener)
  }
  onPageGone(listener: () => void): void {
    this.#listeners.pageGone.add(listener)
  }
  /** Nothing here breaks the page's connection. */
  onDisconnected(): void {}
  onClosing(listener: () => void): void {
    this.#listeners.closing.add(listener)
  }
  onClosed(listener: () => void): void {
    this.#listeners.closed.add(listener)
  }

  /** The page drew its first frame. */
  becomeReady(): void {
    tell(this.#listeners.readyToShow)
  }
  rightClick(request: ContextMenuRequest): void {
    for (const listener of this.#listeners.contextMenu) listener(request)
  }
  /** True when the page would receive the key. */
  pressKey(key: KeyInput): boolean {
    return !this.#swallows(key)
  }
  /** The page asks for another address; false when it was stopped. */
  navigate(request: NavigationRequest): boolean {
    if (!this.#mayNavigate(request)) return false
    // Other kinds of request still return true when allowed, but leave `url` and the navigated
    // listeners alone.
    if (request.kind === 'navigate') {
      this.url = request.url
      tell(this.#listeners.navigated)
    }
    return true
  }
  losePage(): void {
    tell(this.#listeners.pageGone)
  }
}

function tell(listeners: ReadonlySet<() => void>): void {
  for (const listener of listeners) listener()
}
