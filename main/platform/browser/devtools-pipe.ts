import type { Readable, Writable } from 'node:stream'

import { guarded } from '../guarded.ts'

/** A message of the browser's debugging protocol, as far as the shell looks into it. */
interface Reply {
  readonly id?: number
  readonly method?: string
  readonly params?: Record<string, unknown>
  readonly sessionId?: string
  readonly result?: Record<string, unknown>
  readonly error?: { readonly message: string }
}

export type DevtoolsParams = Record<string, unknown>
export type DevtoolsListener = (params: DevtoolsParams, sessionId: string | undefined) => void

/** The browser went away, or the window that was spoken to did. */
export class DevtoolsClosed extends Error {
  override readonly name = 'DevtoolsClosed'
}

/**
 * Speaks the browser's debugging protocol over its two pipes: one JSON document after the other, each ended by a zero
 * byte. Commands may name the session of one page; without one they go to the browser itself.
 */
export class DevtoolsPipe {
  readonly #input: Writable
  readonly #waiting = new Map<number, { resolve(result: DevtoolsParams): void; reject(error: Error): void }>()
  readonly #listeners = new Map<string, Set<DevtoolsListener>>()
  #chunks: Buffer[] = []
  #lastId = 0
  #closed = false

  constructor(input: Writable, output: Readable) {
    this.#input = input
    input.on('error', () => this.#close())
    output.on('data', (chunk: Buffer) => this.#read(chunk))
    output.on('close', () => this.#close())
    output.on('error', () => this.#close())
  }

  send(method: string, params: DevtoolsParams = {}, sessionId?: string): Promise<DevtoolsParams> {
    if (this.#closed) return Promise.reject(new DevtoolsClosed(`${method}: the browser is gone`))
    this.#lastId += 1
    const id = this.#lastId
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject })
      this.#input.write(`${JSON.stringify({ id, method, params, ...(sessionId ? { sessionId } : {}) })}\0`)
    })
  }

  on(method: string, listener: DevtoolsListener): () => void {
    const listeners = this.#listeners.get(method) ?? new Set()
    this.#listeners.set(method, listeners)
    listeners.add(listener)
    return () => {
      listeners.delete(listener)
    }
  }

  /** A listener that fails must not take the messages with it that came in the same chunk. */
  readonly #dispatch = guarded((text: string) => this.#tell(JSON.parse(text) as Reply))

  /** Screenshots are megabytes long, so only the new chunk is searched and a message is joined once. */
  #read(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#chunks.push(chunk.subarray(start, end))
      const text = Buffer.concat(this.#chunks).toString('utf8')
      this.#chunks = []
      start = end + 1
      this.#dispatch(text)
    }
    if (start < chunk.length) this.#chunks.push(chunk.subarray(start))
  }

  #tell(reply: Reply): void {
    if (reply.id === undefined) {
      for (const listener of [...(this.#listeners.get(reply.method ?? '') ?? [])]) {
        listener(reply.params ?? {}, reply.sessionId)
      }
      return
    }
    const call = this.#waiting.get(reply.id)
    this.#waiting.delete(reply.id)
    if (reply.error) call?.reject(new Error(reply.error.message))
    else call?.resolve(reply.result ?? {})
  }

  #close(): void {
    if (this.#closed) return
    this.#closed = true
    for (const call of this.#waiting.values()) call.reject(new DevtoolsClosed('the browser is gone'))
    this.#waiting.clear()
  }
}
