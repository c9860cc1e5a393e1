import { createHash } from 'node:crypto'
import { chmodSync, lstatSync, mkdirSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import path from 'node:path'
import { sleep, type Timers } from '../../common/races.ts'

/** Ends in an error where the lock can be neither had nor asked for. */
const mostTries = 5
/** The other instance may be ending, which has its own limits. */
const answerLimitMs = 15_000
/** What every system takes as the name of a local socket. */
const longestAddress = 100
/** Leaves room for the socket's own name. */
const longestFolder = 60

/**
 * One running instance for each user-data folder. The lock is a local socket: it goes with its process, and a second
 * instance can tell the first one that it was asked for. One that comes while the first is ending waits for its end.
 */
export class SingleInstance {
  readonly #userData: string
  readonly #timers: Timers
  readonly #listeners = new Set<() => void>()
  #address = ''
  #server: Server | null = null
  #ending = false
  readonly #waiting: Socket[] = []

  constructor(userData: string, timers: Timers) {
    this.#userData = path.resolve(userData)
    this.#timers = timers
  }

  async acquire(): Promise<boolean> {
    this.#address = lockAddress(this.#userData)
    for (let tries = 0; tries < mostTries; tries += 1) {
      if (await this.#listen()) return true
      const asked = this.#file()
      const other = await this.#askOther()
      if (other === 'running') return false
      if (other === 'silent') {
        throw new Error('이미 켜져 있는 Tallowin이 대답하지 않아요. 작업 관리자에서 끝낸 뒤 다시 켜 주세요.')
      }
      // A killed process leaves its socket behind; a third instance may have put its own there by now.
      if (other === 'dead' && this.#file() === asked) rmSync(this.#address, { force: true })
    }
    throw new Error(`이 폴더를 쓰는 다른 Tallowin이 있는지 알 수 없어요: ${this.#userData}`)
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

  #askOther(): Promise<'running' | 'ended' | 'dead' | 'silent'> {
    return new Promise((resolve) => {
      const socket = connect(this.#address)
      const settle = (answer: 'running' | 'ended' | 'dead' | 'silent') => {
        socket.destroy()
        resolve(answer)
      }
      socket.once('data', () => settle('running'))
      socket.once('error', () => settle('dead'))
      socket.once('close', () => settle('ended'))
      sleep(answerLimitMs, this.#timers).then(() => settle('silent'))
    })
  }

  #file(): number | undefined {
    return process.platform === 'win32' ? undefined : statSync(this.#address, { throwIfNoEntry: false })?.ino
  }
}

/** A place that only this user can write to, and that is the same whatever the environment says of temporary files. */
function lockAddress(userData: string, environment = process.env): string {
  mkdirSync(userData, { recursive: true, mode: 0o700 })
  // Keys, logs and drafts of works lie there.
  chmodSync(userData, 0o700)
  const name = `tallowin-${createHash('sha256').update(userData).digest('hex').slice(0, 16)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  const own = path.join(userData, 'running.sock')
  if (Buffer.byteLength(own) <= longestAddress) return own
  return path.join(privateFolder(environment), `${name}.sock`)
}

/** Another user can take the name of a folder for temporary files first, but not the folder that the system gives us. */
function privateFolder({ XDG_RUNTIME_DIR }: NodeJS.ProcessEnv): string {
  const user = process.getuid?.() ?? 0
  const isPrivate = (folder: string) => {
    const facts = lstatSync(folder, { throwIfNoEntry: false })
    return facts?.isDirectory() === true && facts.uid === user && (facts.mode & 0o077) === 0
  }
  // Its usual place comes first: not every way to start a program passes the setting on.
  const given = [`/run/user/${user}`, ...(XDG_RUNTIME_DIR ? [XDG_RUNTIME_DIR] : [])]
  const found = given.find(
    (folder) => path.isAbsolute(folder) && Buffer.byteLength(folder) <= longestFolder && isPrivate(folder),
  )
  if (found !== undefined) return found
  const folder = `/tmp/tallowin-${user}`
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  if (!isPrivate(folder)) throw new Error(`다른 사람도 쓸 수 있는 폴더예요: ${folder}`)
  return folder
}
