import type { EditAction, MenuEntry } from '../../common/app/edit-menu.ts'
import type { Timers } from '../../common/races.ts'

/**
 * The desktop as the service process sees it. Every module that needs a window, a dialog, the clipboard or the system's
 * keychain takes (a part of) this as an argument; `desktop-platform.ts` is the real one, `recorded-platform.ts` the
 * double for tests. Nothing else in the service process talks to the desktop.
 */
export interface Platform {
  readonly system: SystemFacts
  readonly timers: Timers
  readonly application: Application
  readonly windows: Windows
  readonly dialogs: Dialogs
  readonly shell: DesktopShell
  readonly notifications: Notifications
  readonly clipboard: Clipboard
  readonly images: Images
  readonly secureStrings: SecureStrings
  readonly power: Power
  readonly webCache: WebCache
}

export type SystemId = 'win32' | 'darwin' | 'linux'

/** What stays the same for the whole run. */
export interface SystemFacts {
  readonly id: SystemId
  /** Processor architecture as Node names it: x64, arm64. */
  readonly arch: string
  readonly release: string
  readonly hostName: string
  readonly userName: string | null
  readonly version: string
  /** A packaged build, as users get it. A development build shows developer tools and reads development settings. */
  readonly packaged: boolean
  /** Folder that holds the application: its page, its `resources`, in development the checkout. */
  readonly applicationRoot: string
  /** Folder of the packaged resources (the runner program, the tools), where there is one. */
  readonly resourcesRoot: string | null
  readonly folders: UserFolders
  readonly environment: Readonly<Record<string, string | undefined>>
}

export interface UserFolders {
  /** Tallowin's own data: settings, logs, indexes. */
  readonly userData: string
  /** Where programs keep their data; the parent of `userData`. */
  readonly applicationData: string
  readonly home: string
  readonly documents: string
  /** The system did not say where `documents` is; that is only where it usually lies. */
  readonly documentsGuessed?: boolean
  readonly downloads: string
  readonly desktop: string
  readonly temporary: string
}

export interface Application {
  /** Takes the lock that one running instance holds. False when another instance has it; that one is then told. */
  acquireSingleInstance(): Promise<boolean>
  onSecondInstance(listener: () => void): void
  /** The dock icon was clicked (macOS). */
  onActivate(listener: () => void): void
  /** The application is on its way out: its windows close, and nothing new should begin. */
  readonly quitting: boolean
  /** Asked once, when the windows have closed; the promise is awaited for a short while. */
  onQuit(listener: () => void | Promise<void>): void
  /** Ends the application in order: the quit listeners run first. */
  quit(): void
  /** Ends the process now, without the quit listeners. */
  exit(code: number): void
  /** A page's process or another helper process of the browser died. */
  onProcessGone(listener: (gone: ProcessGone) => void): void
}

export interface ProcessGone {
  readonly kind: 'page' | 'child'
  readonly details: Readonly<Record<string, unknown>>
}

export interface WindowOptions {
  readonly width: number
  readonly height: number
  readonly minWidth?: number
  readonly minHeight?: number
  readonly background: string
  readonly frameless?: boolean
  readonly resizable?: boolean
}

/** What a window loads: a whole page held in memory, or the application's own page from its built bundle. */
export type PageSource = { readonly kind: 'memory'; readonly html: string } | { readonly kind: 'application' }

export interface Windows {
  /**
   * Creates a window and starts loading its page; a hidden one stays out of sight until `show`. `prepare` sees the window
   * before its page can do anything, so that no news of it is missed.
   */
  create(
    page: PageSource,
    options: WindowOptions & { readonly hidden?: boolean },
    prepare?: (window: AppWindow) => void,
  ): Promise<AppWindow>
  /** All windows that have not been destroyed. */
  all(): readonly AppWindow[]
  onAllClosed(listener: () => void): void
}

export interface ContextMenuRequest {
  readonly x: number
  readonly y: number
  readonly editable: boolean
  readonly selection: string
  readonly can: Readonly<Record<EditAction, boolean>>
}

export interface KeyInput {
  readonly type: 'keyDown' | 'keyUp'
  /** The produced character or key name, such as "a" or "F5". */
  readonly key: string
  /** The physical key, such as "KeyA" or "F5". */
  readonly code: string
  readonly control: boolean
  readonly meta: boolean
  readonly shift: boolean
  readonly alt: boolean
}

export interface NavigationRequest {
  readonly kind: 'navigate' | 'new-window'
  readonly url: string
}

export interface AppWindow {
  readonly id: number
  readonly destroyed: boolean
  readonly visible: boolean
  /** Address of the page that the window's top frame shows now. */
  readonly url: string | null
  show(): Promise<void>
  /** Brings the window forward, out of the taskbar too. */
  focus(): Promise<void>
  /** Closes as a user would: the closing listeners run. */
  close(): Promise<void>
  destroy(): Promise<void>
  /** Runs in the page; returns a plain value. */
  evaluate(expression: string): Promise<unknown>
  /** A PNG of what the page shows. */
  capture(): Promise<Uint8Array>
  getZoomLevel(): Promise<number>
  setZoomLevel(level: number): Promise<void>
  /** A value from 0 to 1, or null to take the bar away. */
  setTaskbarProgress(value: number | null): void
  showMenu(entries: readonly MenuEntry[], at: { readonly x: number; readonly y: number }): Promise<void>
  /** The page has drawn its first frame and may be shown. */
  onReadyToShow(listener: () => void): void
  onContextMenu(listener: (request: ContextMenuRequest) => void): void
  /** Keys for which the filter answers true never reach the page. It is asked once for each key when the page loads. */
  swallowKeys(filter: (key: KeyInput) => boolean): void
  /** Decides each navigation of the top frame and each new window that the page asks for. False stops it. */
  onNavigation(decide: (request: NavigationRequest) => boolean): void
  /** The top frame shows another document (also after a reload). */
  onNavigated(listener: () => void): void
  onPageGone(listener: () => void): void
  /** The page is still there, but what it has asked so far reaches it no more. */
  onDisconnected(listener: () => void): void
  /** About to close, or the system ends the session. */
  onClosing(listener: () => void): void
  onClosed(listener: () => void): void
}

export interface FileFilter {
  readonly name: string
  /** Without the dot. */
  readonly extensions: readonly string[]
}

export interface OpenDialogOptions {
  readonly title: string
  readonly pick: 'file' | 'files' | 'folder'
  readonly filters?: readonly FileFilter[]
  readonly defaultPath?: string
}

export interface SaveDialogOptions {
  readonly title: string
  readonly defaultPath: string
  readonly filters?: readonly FileFilter[]
}

export interface Dialogs {
  /** The chosen paths; empty when the user cancelled. Fails when the system could not show the dialog. */
  open(options: OpenDialogOptions, parent?: AppWindow | null): Promise<readonly string[]>
  save(options: SaveDialogOptions, parent?: AppWindow | null): Promise<string | null>
  /** Tells the user why the application can't go on. It may end while the dialog still shows. */
  showFailure(text: string): Promise<void>
}

export interface DesktopShell {
  /** Opens a web address in the user's browser. */
  openExternal(url: string): Promise<void>
  /** Opens a file or folder with the program the system has for it. The error text, or "" when it worked. */
  openPath(path: string): Promise<string>
  showItemInFolder(path: string): Promise<void>
}

export interface Notifications {
  /** `onClick` runs when the user clicks the notice. */
  show(notice: { readonly title: string; readonly body: string; readonly onClick?: () => void }): void
}

export interface Clipboard {
  readText(): Promise<string>
  writeText(text: string): Promise<void>
  /** The picture on the clipboard as PNG, or null. */
  readImage(): Promise<Uint8Array | null>
  writeImage(png: Uint8Array): Promise<void>
}

export interface ImageSize {
  readonly width: number
  readonly height: number
}

export interface Images {
  /** Null when the bytes are not a picture. */
  size(image: Uint8Array | string): Promise<ImageSize | null>
  /**
   * Decodes the picture (bytes, or a file's path), scales it down so that its longer side has at most `longestSide`
   * pixels, and encodes it anew. Null when it cannot be decoded.
   */
  convert(
    image: Uint8Array | string,
    options: { readonly longestSide?: number; readonly format: 'png' | 'jpeg'; readonly quality?: number },
  ): Promise<{ readonly bytes: Uint8Array; readonly size: ImageSize } | null>
}

/** Keeps texts so that only this user on this computer can read them. */
export interface SecureStrings {
  readonly available: boolean
  encrypt(text: string): Uint8Array
  /** Fails when the bytes were not written here. */
  decrypt(bytes: Uint8Array): string
}

export interface Power {
  /** Keeps the display from sleeping until the blocker is released. */
  keepDisplayAwake(): DisplayBlocker
  /** The listener is told when it happened: sleep is often noticed only afterwards. */
  on(event: PowerEvent, listener: (at: number) => void): () => void
}
export type PowerEvent = 'suspend' | 'resume' | 'on-battery' | 'on-ac'

export interface DisplayBlocker {
  readonly active: boolean
  release(): void
}

/** The browser engine's cache of pages and compiled scripts. */
export interface WebCache {
  size(): Promise<number>
  clear(): Promise<void>
}
