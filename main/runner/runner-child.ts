import { spawn } from 'node:child_process'
import { endWindowsTree } from '../platform/process-tree.ts'
import type { RunnerCommand } from './runner-command.ts'

/** The runner's process as the client sees it. */
export interface RunnerChild {
  readonly pid: number | undefined
  /** Resolves once the line has been handed over; fails when the process can no longer be reached. */
  write(line: string): Promise<void>
  /** Closes its input and ends it, on Windows together with everything it started. */
  stop(): void
}

export interface RunnerChildEvents {
  onOutput(chunk: Uint8Array): void
  onErrorOutput(chunk: Uint8Array): void
  onError(error: Error): void
  /** The process is gone, or never came to life. Output that it left behind may still follow. */
  onExit(code: number | null, signal: string | null): void
  /** Nothing more will come. Always follows `onExit`. */
  onEnd(): void
}

export type StartRunnerChild = (
  command: RunnerCommand,
  environment: Readonly<Record<string, string | undefined>>,
  events: RunnerChildEvents,
) => RunnerChild

/** How long a dead runner's output is waited for: its own children may hold the pipes open. */
const outputGraceMs = 1000

export const startRunnerChild: StartRunnerChild = (command, environment, events) => {
  const child = spawn(command.program, command.args, {
    cwd: command.folder,
    env: environment,
    stdio: 'pipe',
    windowsHide: true,
  })
  let exited = false
  let ended = false
  const end = () => {
    if (ended) return
    ended = true
    events.onEnd()
  }
  const exit = (code: number | null, signal: string | null) => {
    if (exited) return
    exited = true
    events.onExit(code, signal)
    setTimeout(end, outputGraceMs).unref()
  }
  child.stdout.on('data', events.onOutput)
  child.stderr.on('data', events.onErrorOutput)
  // A failed write is told to the one who wrote; a pipe that breaks off goes with its process.
  for (const pipe of child.stdio) pipe?.on('error', () => {})
  child.on('exit', exit)
  child.on('close', end)
  child.on('error', (error) => {
    events.onError(error)
    // A program that could not be started has no process id, and no exit follows.
    if (child.pid !== undefined) return
    exit(null, null)
    end()
  })
  return {
    pid: child.pid,
    write: (line) =>
      new Promise((resolve, reject) => {
        child.stdin.write(line, (error) => (error ? reject(error) : resolve()))
      }),
    stop: () => {
      child.stdin.end()
      if (process.platform === 'win32' && child.pid !== undefined) endWindowsTree(child.pid, () => child.kill())
      else child.kill()
    },
  }
}
