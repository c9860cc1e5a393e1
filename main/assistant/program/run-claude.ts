/*
 * Runs a program once without input, gathers both of its outputs and resolves with them and the
 * exit code when the process has ended. Callers have to look at the code, since failures don't
 * reject.
 */
import { spawn } from 'node:child_process'
import type { Timers } from '../../../common/races.ts'
import { onProcessEnd } from '../../platform/process-tree.ts'
import { type ClaudeLocation, type Environment, scrubClaudeEnv } from './claude-program.ts'

export interface CommandResult {
  readonly code: number | null
  readonly stdout: string
  readonly stderr: string
}

export interface CommandOptions {
  readonly env: Environment
  readonly cwd: string
  readonly timers: Timers
  readonly timeoutMs?: number
}

const commandLimitMs = 30_000

/** Runs the agent program for one command. Never fails: a program that can't start says so in its error output. */
export function runClaudeCommand(
  location: Pick<ClaudeLocation, 'command' | 'args'>,
  extra: readonly string[],
  { env, cwd, timers, timeoutMs = commandLimitMs }: CommandOptions,
): Promise<CommandResult> {
  return new Promise((resolve) => {
    // Kept as bytes until the end, because a character of several bytes may be split between two
    // chunks.
    const output = { stdout: [] as Buffer[], stderr: [] as Buffer[] }
    const text = (name: keyof typeof output) => Buffer.concat(output[name]).toString('utf8')
    const child = spawn(location.command, [...location.args, ...extra], {
      cwd,
      env: scrubClaudeEnv(env),
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    // Only kills the process. The promise still resolves through `onProcessEnd`, with whatever was
    // printed until then.
    const limit = timers.after(timeoutMs, () => child.kill())
    for (const name of ['stdout', 'stderr'] as const) {
      child[name].on('data', (chunk: Buffer) => output[name].push(chunk))
      child[name].on('error', () => undefined)
    }
    let complaint = ''
    // Node throws an "error" event that nobody listens to. With an empty error output, `stderr`
    // becomes just "spawn_failed".
    child.once('error', () => {
      complaint = 'spawn_failed'
    })
    onProcessEnd(child, timers, (code) => {
      limit.cancel()
      resolve({ code, stdout: text('stdout'), stderr: [text('stderr'), complaint].filter(Boolean).join('\n') })
    })
  })
}
