import { createHash } from 'node:crypto'
import { rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import os from 'node:os'
import path from 'node:path'

/**
 * One running instance for each user-data folder. The lock is a local socket: it goes with its process, and a second
 * instance can tell the first one that it was asked for.
 */
export class SingleInstance {
  readonly #address: string
  readonly #listeners = new Set<() => void>()
  #server: Server | null = null

  constructor(userData: string) {
    const name = `tallowin-${createHash('sha256').update(path.resolve(userData)).digest('hex').slice(0, 16)}`
    this.#address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : path.join(os.tmpdir(), `${name}.sock`)
  }

  async acquire(): Promise<boolean> {
    if (await this.#listen()) return true
    if (await this.#tellOther()) return false
    // Nobody answers: the socket was left behind by a process that was killed.
    if (process.platform !== 'win32') rmSync(this.#address, { force: true })
    return this.#listen()
  }

  onSecond(listener: () => void): void {
    this.#listeners.add(listener)
  }

  release(): void {
    this.#server?.close()
    this.#server = null
  }

  #listen(): Promise<boolean> {
    return new Promise((resolve) => {
      const server = createServer((socket) => {
        socket.end()
        socket.on('error', () => undefined)
        for (const listener of this.#listeners) listener()
      })
      server.once('error', () => resolve(false))
      server.listen(this.#address, () => {
        this.#server = server
        server.unref()
        resolve(true)
      })
    })
  }

  #tellOther(): Promise<boolean> {
    return new Promise((resolve) => {
      const socket = connect(this.#address)
      socket.once('connect', () => {
        socket.end()
        resolve(true)
      })
      socket.once('error', () => resolve(false))
    })
  }
}
