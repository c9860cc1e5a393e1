import { type ChildProcess, spawn } from 'node:child_process'
import type { Timers } from '../../common/races.ts'
import { systemProgram } from './system-program.ts'

/** Ends a process together with everything it started, and without asking. */
export function endWindowsTree(pid: number, onFailure: () => void): void {
  const ender = spawn(systemProgram('taskkill'), ['/F', '/T', '/PID', String(pid)], {
    detached: true,
    windowsHide: true,
    stdio: 'ignore',
  })
  ender.once('error', onFailure)
  ender.once('exit', (code) => {
    if (code !== 0) onFailure()
  })
  ender.unref()
}

/**
 * Ends a child and what it started. Elsewhere than on Windows the child must lead a process group of its own, as one does
 * that was started "detached"; it may clear up unless the signal says otherwise.
 */
export function killProcessTree(child: ChildProcess, signal: 'SIGTERM' | 'SIGKILL'): void {
  const { pid } = child
  if (pid === undefined) return
  if (process.platform === 'win32') {
    endWindowsTree(pid, () => child.kill())
    return
  }
  try {
    process.kill(-pid, signal)
  } catch {
    // No group of that name: it is gone, or not a leader.
    child.kill(signal)
  }
}

/** How long the output of a dead process is waited for: its own children may hold the pipes open. */
const outputGraceMs = 1_000

/** Called once, when the process is gone and has said everything; with null when it never started. */
export function onProcessEnd(child: ChildProcess, timers: Timers, end: (code: number | null) => void): void {
  let ended = false
  const endOnce = (code: number | null) => {
    if (ended) return
    ended = true
    end(code)
  }
  child.once('error', () => endOnce(null))
  child.once('close', endOnce)
  child.once('exit', (code) => void timers.after(outputGraceMs, () => endOnce(code)))
}
