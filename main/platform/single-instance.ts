import { createHash } from 'node:crypto'
import { rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import os from 'node:os'
import path from 'node:path'

/** Ends in an error where the lock can be neither had nor asked for, such as another user's. */
const mostTries = 5

/**
 * One running instance for each user-data folder. The lock is a local socket: it goes with its process, and a second
 * instance can tell the first one that it was asked for. One that comes while the first is ending waits for its end.
 */
export class SingleInstance {
  readonly #address: string
  readonly #listeners = new Set<() => void>()
  #server: Server | null = null
  #ending = false
  readonly #waiting: Socket[] = []

  constructor(userData: string) {
    const name = `tallowin-${createHash('sha256').update(path.resolve(userData)).digest('hex').slice(0, 16)}`
    this.#address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : path.join(os.tmpdir(), `${name}.sock`)
  }

  async acquire(): Promise<boolean> {
    for (let tries = 0; tries < mostTries; tries += 1) {
      if (await this.#listen()) return true
      const asked = this.#file()
      const other = await this.#askOther()
      if (other === 'running') return false
      // A killed process leaves its socket behind; a third instance may have put its own there by now.
      if (other === 'dead' && this.#file() === asked) rmSync(this.#address, { force: true })
    }
    throw new Error(`the lock ${this.#address} can't be taken`)
  }

  onSecond(listener: () => void): void {
    this.#listeners.add(listener)
  }

  /** From now on another instance waits until the lock is released. */
  end(): void {
    this.#ending = true
  }

  release(): void {
    this.#server?.close()
    this.#server = null
    for (const socket of this.#waiting) socket.destroy()
  }

  #listen(): Promise<boolean> {
    return new Promise((resolve) => {
      const server = createServer((socket) => {
        socket.on('error', () => undefined)
        if (this.#ending) {
          this.#waiting.push(socket)
          return
        }
        socket.end('running')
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

  #askOther(): Promise<'running' | 'ended' | 'dead'> {
    return new Promise((resolve) => {
      const socket = connect(this.#address)
      socket.once('data', () => {
        socket.end()
        resolve('running')
      })
      socket.once('error', () => resolve('dead'))
      socket.once('close', () => resolve('ended'))
    })
  }

  #file(): number | undefined {
    return process.platform === 'win32' ? undefined : statSync(this.#address, { throwIfNoEntry: false })?.ino
  }
}
