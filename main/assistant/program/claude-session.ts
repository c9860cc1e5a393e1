import { spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { isRecord, type JsonRecord, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import type { Timer, Timers } from '../../../common/races.ts'
import { guarded } from '../../platform/guarded.ts'
import { killProcessTree, onProcessEnd } from '../../platform/process-tree.ts'
import { LineReader } from '../../runner/line-reader.ts'
import { type ClaudeLocation, type Environment, scrubClaudeEnv } from './claude-program.ts'
import { isPictureData, withoutPictures } from './tool-pictures.ts'

/** A running agent program: one JSON object a line in each direction, and requests that each side answers by their id. */
export interface ClaudeSession {
  readonly pid: number | undefined
  readonly alive: boolean
  /** The last 4,000 characters of the error output. */
  readonly stderrTail: string
  /** False when the program is gone; then nothing was written. */
  send(message: JsonRecord): boolean
  /** Never fails: a lost or late answer comes as an error answer. */
  control(request: JsonRecord, options?: { readonly timeoutMs?: number }): Promise<ControlAnswer>
  respond(id: string, response: JsonRecord): boolean
  reject(id: string, error: string): boolean
  /** Lets the program end by itself, for a while. Resolves when it has. */
  close(): Promise<void>
  /** Ends the program and what it started, whether it wants to or not. Resolves when it is gone. */
  stop(): Promise<void>
}

export type ControlAnswer =
  { readonly ok: true; readonly response: JsonRecord } | { readonly ok: false; readonly error: string }

export interface SessionExit {
  /** Null when the program never started. */
  readonly code: number | null
  readonly stderrTail: string
}

export interface SessionOptions {
  readonly claude: ClaudeLocation
  readonly env: Environment
  readonly cwd: string
  readonly args?: readonly string[]
  readonly timers: Timers
  readonly onMessage: (message: JsonRecord) => void
  readonly onExit: (exit: SessionExit) => void
}

const streamJsonArgs = ['-p', '--output-format', 'stream-json', '--verbose', '--input-format', 'stream-json'] as const

const controlLimitMs = 30_000
const closeGraceMs = 3_000
/** For clearing up, once it was told to end. */
const killGraceMs = 500
const tailChars = 4_000

export function startClaudeSession(options: SessionOptions): ClaudeSession {
  const { claude, env, cwd, args = [], timers, onMessage, onExit } = options
  const child = spawn(claude.command, [...claude.args, ...streamJsonArgs, ...args], {
    cwd,
    env: scrubClaudeEnv(env),
    windowsHide: true,
    // Leads a group of its own, so that what its shell commands started ends with it.
    detached: process.platform !== 'win32',
    stdio: 'pipe',
  })
  const pending = new Map<string, { readonly timer: Timer; readonly resolve: (answer: ControlAnswer) => void }>()
  let alive = true
  let stderrTail = ''
  let requests = 0
  const { promise: ended, resolve: end } = Promise.withResolvers<void>()

  const write = (message: JsonRecord): boolean => {
    if (!alive || !child.stdin.writable) return false
    child.stdin.write(`${JSON.stringify(message)}\n`)
    return true
  }
  const settle = (id: string, answer: ControlAnswer) => {
    const request = pending.get(id)
    pending.delete(id)
    request?.timer.cancel()
    request?.resolve(answer)
  }
  const readLine = (line: string) => {
    const message = parseJson(withoutPictures(line))
    if (!isRecord(message)) return
    if (message.type !== 'control_response') {
      onMessage(message)
      return
    }
    const { request_id, subtype, response, error } = recordOf(message.response)
    const answer: ControlAnswer =
      subtype === 'success'
        ? { ok: true, response: recordOf(response) }
        : { ok: false, error: textOrNull(error) ?? 'control_failed' }
    settle(textOrNull(request_id) ?? '', answer)
  }

  const lines = new LineReader(guarded(readLine), undefined, undefined, isPictureData)
  const complaints = new TextDecoder()
  child.stdout.on('data', (chunk: Buffer) => lines.push(chunk))
  child.stderr.on('data', (chunk: Buffer) => {
    stderrTail = (stderrTail + complaints.decode(chunk, { stream: true })).slice(-tailChars)
  })
  // A write after the program has gone; its end tells everybody.
  for (const stream of [child.stdin, child.stdout, child.stderr]) stream.on('error', () => undefined)
  onProcessEnd(child, timers, (code) => {
    alive = false
    for (const id of [...pending.keys()]) settle(id, { ok: false, error: 'session_closed' })
    end()
    guarded(onExit)({ code, stderrTail })
  })

  const kill = () => {
    killProcessTree(child, 'SIGTERM')
    timers.after(killGraceMs, () => alive && killProcessTree(child, 'SIGKILL'))
  }

  return {
    pid: child.pid,
    get alive() {
      return alive
    },
    get stderrTail() {
      return stderrTail
    },
    send: write,
    control: (request, { timeoutMs = controlLimitMs } = {}) => {
      requests += 1
      const id = `qu_${requests}_${randomUUID().slice(0, 8)}`
      return new Promise((resolve) => {
        const timer = timers.after(timeoutMs, () => settle(id, { ok: false, error: 'control_timeout' }))
        pending.set(id, { timer, resolve })
        const isWritten = write({ type: 'control_request', request_id: id, request })
        if (!isWritten) settle(id, { ok: false, error: 'session_closed' })
      })
    },
    respond: (request_id, response) =>
      write({ type: 'control_response', response: { subtype: 'success', request_id, response } }),
    reject: (request_id, error) =>
      write({ type: 'control_response', response: { subtype: 'error', request_id, error } }),
    close: async () => {
      if (!alive) return
      child.stdin.end()
      const limit = timers.after(closeGraceMs, kill)
      await ended
      limit.cancel()
    },
    stop: async () => {
      if (!alive) return
      kill()
      await ended
    },
  }
}
