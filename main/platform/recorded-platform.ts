import { join } from 'node:path'
import { createHandDrivenTimers, type HandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { hostSystem } from '../files/local-paths.ts'
import type {
  DisplayBlocker,
  ImageSize,
  Platform,
  PowerEvent,
  ProcessGone,
  SystemFacts,
  UserFolders,
} from './platform.ts'
import { RecordedWindow } from './recorded-window.ts'

/**
 * The desktop for tests: everything in memory, nothing waits, nothing asks. What the application asked of it is in
 * `calls`; what the user and the system would answer stands in `script`; what happens to the application by itself, the
 * test starts with `happen`.
 *
 *     const platform = createRecordedPlatform({ folder })
 *     platform.script.openAnswers.push(['/videos/a.mp4'])
 *     await pickMedia(platform)
 *     expect(platform.callsTo('dialogs.open')).toEqual([[{ title: '…', pick: 'files' }]])
 */
export interface RecordedPlatform extends Platform {
  readonly timers: HandDrivenTimers
  readonly script: DesktopScript
  readonly happen: DesktopHappenings
  readonly createdWindows: readonly RecordedWindow[]
  /** Each call of the desktop, such as "shell.openPath" with its arguments. */
  readonly calls: readonly RecordedCall[]
  callsTo(name: string): readonly (readonly unknown[])[]
}

export interface RecordedCall {
  readonly name: string
  readonly args: readonly unknown[]
}

export interface DesktopScript {
  /** One entry for each open dialog to come; a missing one cancels, an error is a dialog that could not be shown. */
  readonly openAnswers: (readonly string[] | Error)[]
  readonly saveAnswers: (string | null | Error)[]
  /** What `openPath` gives: "" opens. */
  openPathAnswer: string
  clipboardText: string
  clipboardImage: Uint8Array | null
  /** Size of any picture; null for bytes that are none. */
  imageSize: ImageSize | null
  /** "missing": there is no secure storage. "broken": it refuses to work. */
  secureStorage: 'working' | 'missing' | 'broken'
  otherInstanceRuns: boolean
  webCacheSize: number
}

export interface DesktopHappenings {
  secondInstance(): void
  activate(): void
  processGone(gone: ProcessGone): void
  power(event: PowerEvent): void
  /** Runs the quit listeners; resolves when they are done. */
  quit(): Promise<void>
  clickNotice(index: number): void
}

export interface RecordedPlatformOptions {
  /** Parent of the user's folders, for code that writes real files. */
  readonly folder?: string
  readonly system?: Partial<SystemFacts>
}

export function createRecordedPlatform(options: RecordedPlatformOptions = {}): RecordedPlatform {
  const calls: RecordedCall[] = []
  const timers = createHandDrivenTimers()
  const script: DesktopScript = {
    openAnswers: [],
    saveAnswers: [],
    openPathAnswer: '',
    clipboardText: '',
    clipboardImage: null,
    imageSize: { width: 1280, height: 720 },
    secureStorage: 'working',
    otherInstanceRuns: false,
    webCacheSize: 0,
  }
  const secondInstance = new Set<() => void>()
  const activate = new Set<() => void>()
  const processGone = new Set<(gone: ProcessGone) => void>()
  const quit = new Set<() => void | Promise<void>>()
  const allClosed = new Set<() => void>()
  const power = new Map<PowerEvent, Set<(at: number) => void>>()
  const clicks: ((() => void) | undefined)[] = []
  const createdWindows: RecordedWindow[] = []

  /** Writes an object's calls down before it carries them out. */
  const recorded = <Part extends object>(part: string, target: Part): Part =>
    new Proxy(target, {
      get: (_target, key) => {
        const member: unknown = Reflect.get(target, key, target)
        if (typeof member !== 'function') return member
        return (...args: readonly unknown[]): unknown => {
          calls.push({ name: `${part}.${String(key)}`, args })
          return Reflect.apply(member, target, args)
        }
      },
    })

  let quitting = false
  const runQuit = async () => {
    quitting = true
    await Promise.all([...quit].map((listener) => listener()))
  }

  return {
    calls,
    callsTo: (name) => calls.filter((call) => call.name === name).map((call) => call.args),
    script,
    timers,
    createdWindows,
    happen: {
      secondInstance: () => tell(secondInstance),
      activate: () => tell(activate),
      processGone: (gone) => {
        for (const listener of processGone) listener(gone)
      },
      power: (event) => {
        for (const listener of power.get(event) ?? []) listener(timers.now())
      },
      quit: runQuit,
      clickNotice: (index) => clicks[index]?.(),
    },
    system: systemFacts(options),
    application: recorded('application', {
      get quitting() {
        return quitting
      },
      acquireSingleInstance: async () => !script.otherInstanceRuns,
      onSecondInstance: (listener) => void secondInstance.add(listener),
      onActivate: (listener) => void activate.add(listener),
      onQuit: (listener) => void quit.add(listener),
      quit: () => void runQuit(),
      exit: () => {},
      onProcessGone: (listener) => void processGone.add(listener),
    }),
    windows: recorded('windows', {
      create: async (page, windowOptions, prepare?: (window: RecordedWindow) => void) => {
        const url = page.kind === 'application' ? 'http://tallowin.localhost/' : null
        const window = new RecordedWindow(createdWindows.length + 1, page, windowOptions, url)
        createdWindows.push(window)
        window.onClosed(() => {
          if (createdWindows.every((other) => other.destroyed)) tell(allClosed)
        })
        prepare?.(window)
        return window
      },
      all: () => createdWindows.filter((window) => !window.destroyed),
      onAllClosed: (listener) => void allClosed.add(listener),
    }),
    dialogs: recorded('dialogs', {
      open: async () => answered(script.openAnswers.shift() ?? []),
      save: async () => answered(script.saveAnswers.shift() ?? null),
      showFailure: async () => {},
    }),
    shell: recorded('shell', {
      openExternal: async () => {},
      openPath: async () => script.openPathAnswer,
      showItemInFolder: async () => {},
    }),
    notifications: recorded('notifications', {
      show: ({ onClick }) => void clicks.push(onClick),
    }),
    clipboard: recorded('clipboard', {
      readText: async () => script.clipboardText,
      writeText: async (text) => {
        script.clipboardText = text
      },
      readImage: async () => script.clipboardImage,
      writeImage: async (png) => {
        script.clipboardImage = png
      },
    }),
    images: recorded('images', {
      size: async () => script.imageSize,
      convert: async (image, { longestSide }) => {
        if (!script.imageSize) return null
        const size = scaledDown(script.imageSize, longestSide)
        return { bytes: typeof image === 'string' ? Buffer.from(image) : image, size }
      },
    }),
    // Not written down: a secret has no place in what a failing test prints.
    secureStrings: {
      get available() {
        return script.secureStorage !== 'missing'
      },
      encrypt: (text) => turned(Buffer.from(text), script),
      decrypt: (bytes) => Buffer.from(turned(bytes, script)).toString(),
    },
    power: recorded('power', {
      keepDisplayAwake: () => displayBlocker(),
      on: (event, listener) => {
        const listeners = power.get(event) ?? new Set()
        power.set(event, listeners.add(listener))
        return () => void listeners.delete(listener)
      },
    }),
    webCache: recorded('webCache', {
      size: async () => script.webCacheSize,
      clear: async () => {
        script.webCacheSize = 0
      },
    }),
  }
}

function systemFacts({ folder = '/home/kim', system }: RecordedPlatformOptions): SystemFacts {
  const folders: UserFolders = {
    userData: join(folder, 'data', 'Tallowin'),
    applicationData: join(folder, 'data'),
    home: folder,
    documents: join(folder, 'Documents'),
    downloads: join(folder, 'Downloads'),
    desktop: join(folder, 'Desktop'),
    temporary: join(folder, 'temporary'),
  }
  return {
    // Real files are written and compared as this computer does it.
    id: hostSystem,
    arch: 'x64',
    release: '6.1.0',
    hostName: 'studio',
    userName: 'kim',
    version: '1.0.0',
    packaged: false,
    applicationRoot: join(folder, 'application'),
    resourcesRoot: null,
    folders,
    environment: {},
    ...system,
  }
}

function tell(listeners: Iterable<() => void>): void {
  for (const listener of listeners) listener()
}

function answered<Answer>(answer: Answer | Error): Answer {
  if (answer instanceof Error) throw answer
  return answer
}

function displayBlocker(): DisplayBlocker {
  let active = true
  return {
    get active() {
      return active
    },
    release: () => {
      active = false
    },
  }
}

function scaledDown({ width, height }: ImageSize, longestSide = Number.POSITIVE_INFINITY): ImageSize {
  const scale = Math.min(1, longestSide / Math.max(width, height))
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}

/** Stands for encryption: unreadable at a glance, and the same turn takes it back. */
function turned(bytes: Uint8Array, script: DesktopScript): Uint8Array {
  if (script.secureStorage !== 'working') throw new Error('secure storage refused')
  return bytes.map((byte) => byte ^ 0xa5)
}
