import type { PageMessage, ServiceMessage, WindowNews } from '../common/app/wire.ts'

/** The part of a socket that the connection uses. */
export interface Socket {
  send(text: string): void
  close(): void
  onopen: (() => void) | null
  onmessage: ((event: { readonly data: unknown }) => void) | null
  onclose: (() => void) | null
}

export interface ConnectionOptions {
  readonly openSocket: () => Socket
  readonly key: string | null
  readonly wait: (delayMs: number, run: () => void) => void
}

const reconnectDelayMs = 250

type Listener = (payload: unknown) => void

/**
 * The page's end of the socket. Calls made before it is open wait. When it breaks, those that have no answer are sent again
 * over the next one: the service does each of them once.
 */
export class ServiceConnection {
  readonly #options: ConnectionOptions
  readonly #calls = new Map<
    number,
    { readonly message: PageMessage & { kind: 'call' }; resolve(value: unknown): void; reject(error: Error): void }
  >()
  readonly #listeners = new Map<string, Set<Listener>>()
  readonly #shellListeners = new Set<(message: ServiceMessage) => void>()
  #socket: Socket | null = null
  #waiting: PageMessage[] = []
  /** No two pages give their calls the same numbers, or one would be answered what the page before it has asked. */
  #lastId = Math.floor(Math.random() * 2 ** 52)

  constructor(options: ConnectionOptions) {
    this.#options = options
    this.#open()
  }

  call(operation: string, args: readonly unknown[]): Promise<unknown> {
    this.#lastId += 1
    const id = this.#lastId
    return new Promise((resolve, reject) => {
      const message = { kind: 'call', id, operation, args } as const
      this.#calls.set(id, { message, resolve, reject })
      this.#send(message)
    })
  }

  on(event: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(event) ?? new Set()
    this.#listeners.set(event, listeners)
    // A listener of its own, so that one function that subscribed twice can leave once.
    const own: Listener = (payload) => listener(payload)
    listeners.add(own)
    return () => {
      listeners.delete(own)
    }
  }

  /** Messages for the window's frame: menus and keys. */
  onShellMessage(listener: (message: ServiceMessage) => void): void {
    this.#shellListeners.add(listener)
  }

  tellWindow(news: WindowNews): void {
    this.#send({ kind: 'window', news })
  }

  #open(): void {
    const socket = this.#options.openSocket()
    socket.onopen = () => {
      this.#socket = socket
      socket.send(JSON.stringify({ kind: 'hello', key: this.#options.key } satisfies PageMessage))
      for (const message of this.#waiting) socket.send(JSON.stringify(message))
      this.#waiting = []
    }
    socket.onmessage = (event) => this.#receive(JSON.parse(String(event.data)) as ServiceMessage)
    socket.onclose = () => {
      this.#socket = null
      // Whatever waits already is newer.
      const unsent = new Set(this.#waiting)
      const sent = [...this.#calls.values()].map(({ message }) => message).filter((message) => !unsent.has(message))
      this.#waiting.unshift(...sent)
      this.#options.wait(reconnectDelayMs, () => this.#open())
    }
  }

  #send(message: PageMessage): void {
    if (this.#socket) this.#socket.send(JSON.stringify(message))
    else this.#waiting.push(message)
  }

  #receive(message: ServiceMessage): void {
    if (message.kind === 'event') {
      for (const listener of [...(this.#listeners.get(message.event) ?? [])]) listener(message.payload)
      return
    }
    if (message.kind === 'answer' || message.kind === 'failure') {
      const call = this.#calls.get(message.id)
      this.#calls.delete(message.id)
      if (message.kind === 'answer') call?.resolve(message.value)
      else call?.reject(new Error(cleanFailureText(message.message)))
      return
    }
    for (const listener of this.#shellListeners) listener(message)
  }
}

const updateRequiredPrefix = 'update_required:'

/** What a screen may show of a failed call: only the service's own words. */
export function cleanFailureText(message: string): string {
  let text = message.trim()
  if (text.startsWith(updateRequiredPrefix)) text = text.slice(updateRequiredPrefix.length).trim()
  return text || '알 수 없는 오류가 났어요.'
}
