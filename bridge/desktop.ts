import { type DesktopEventName, type DesktopEvents, desktopEventNames } from '../common/app/desktop-events.ts'
import type { OrderToken } from '../common/app/run-token.ts'
import { developmentMarkName, droppedFilesName, socketPath, windowKeyName } from '../common/app/wire.ts'
import type { Operations } from '../main/composition.ts'
import type { Call } from '../main/operations.ts'
import { installMediaAddresses } from './media-addresses.ts'
import { ServiceConnection, type Socket } from './service-connection.ts'
import { installWindowFrame } from './window-frame.ts'

/** What may take long and cost money is ordered. */
type Ordered<Arg> = 'run_token' extends keyof NonNullable<Arg>
  ? 'isPassing' extends keyof NonNullable<Arg>
    ? Arg
    : Arg & { readonly run_token: OrderToken }
  : Arg
type PageArguments<Handler> = Handler extends (call: Call, ...args: infer Args) => unknown
  ? { [Place in keyof Args]: Ordered<Args[Place]> }
  : never
type PageResult<Handler> = Handler extends (...args: never[]) => infer Result ? Promise<Awaited<Result>> : never

/** One method for each operation of the service process, one subscription for each of its events. */
export type Desktop = {
  readonly [Name in Exclude<keyof Operations, 'droppedFilePath'>]: (
    ...args: PageArguments<Operations[Name]>
  ) => PageResult<Operations[Name]>
} & {
  /** Returns the function that ends the subscription. */
  readonly [Name in DesktopEventName]: (listener: (payload: DesktopEvents[Name]) => void) => () => void
} & {
  /** Path of a file that was dropped onto the page or picked in it; empty when it has none. */
  readonly searchPathForFile: (file: File) => Promise<string>
}

function createDesktop(connection: Pick<ServiceConnection, 'call' | 'on'>, page: typeof globalThis): Desktop {
  const members = new Map<string, unknown>()
  for (const event of desktopEventNames) {
    members.set(event, (listener: (payload: unknown) => void) => connection.on(event, listener))
  }
  const files = new Map<number, File>()
  Object.defineProperty(page, droppedFilesName, { value: files })
  let lastFile = 0
  members.set('searchPathForFile', async (file: File) => {
    lastFile += 1
    const id = lastFile
    files.set(id, file)
    try {
      return await connection.call('droppedFilePath', [id])
    } finally {
      files.delete(id)
    }
  })
  // Every other name is an operation; the type lists which there are.
  return new Proxy(Object.freeze({}) as Desktop, {
    get(_target, name) {
      if (typeof name !== 'string' || name === 'then') return undefined
      const known = members.get(name)
      if (known) return known
      // What the caller left out is not sent: in a JSON text it would become null.
      const method = (...args: unknown[]) =>
        connection.call(name, args.slice(0, args.findLastIndex((arg) => arg !== undefined) + 1))
      members.set(name, method)
      return method
    },
  })
}

/** Takes the window's key out of reach of everything that runs later. */
function takeWindowKey(): string | null {
  const key: unknown = Reflect.get(window, windowKeyName)
  Reflect.deleteProperty(window, windowKeyName)
  return typeof key === 'string' ? key : null
}

function connect(): Desktop {
  const connection = new ServiceConnection({
    openSocket: () => new WebSocket(new URL(socketPath, location.href.replace(/^http/, 'ws'))) as Socket,
    key: takeWindowKey(),
    wait: (delayMs, run) => setTimeout(run, delayMs),
  })
  installMediaAddresses(globalThis)
  installWindowFrame(window, connection)
  const desktop = createDesktop(connection, globalThis)
  if (Reflect.get(window, developmentMarkName) === true) Object.defineProperty(window, 'desktop', { value: desktop })
  return desktop
}

export const desktop: Desktop = connect()
