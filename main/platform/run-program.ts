import { execFile, spawn } from 'node:child_process'
import { systemProgram } from './system-program.ts'

export interface ProgramResult {
  readonly code: number | null
  readonly stdout: string
  readonly stderr: string
}

/** Runs a program without a shell and returns what it said. Rejects only when it could not be started. */
export function runProgram(
  program: string,
  args: readonly string[],
  options: { readonly timeoutMs?: number; readonly env?: Readonly<Record<string, string | undefined>> } = {},
): Promise<ProgramResult> {
  return new Promise((resolve, reject) => {
    const settings = {
      encoding: 'utf8' as const,
      windowsHide: true,
      timeout: options.timeoutMs ?? 0,
      env: { ...process.env, ...options.env },
    }
    const child = execFile(systemProgram(program), [...args], settings, (error, stdout, stderr) => {
      if (error && child.pid === undefined) reject(error)
      else resolve({ code: child.exitCode, stdout, stderr })
    })
  })
}

/** Starts a program that the user sees and that lives on by itself. Resolves once it runs. */
export function startProgram(
  program: string,
  args: readonly string[],
  /** For programs on Windows that read their command line in a way of their own. */
  { verbatim = false } = {},
): Promise<void> {
  return new Promise((resolve, reject) => {
    // Not with `windowsHide`, which would keep the program's own first window out of sight.
    const options = { detached: true, stdio: 'ignore', windowsVerbatimArguments: verbatim } as const
    const child = spawn(systemProgram(program), [...args], options)
    child.once('error', reject)
    child.once('spawn', () => {
      child.unref()
      resolve()
    })
  })
}

/** An opener that has found nothing wrong for this long has opened it. */
const openerLimitMs = 2_000

/** Has something opened that lives on by itself. Some openers end only with the program that they chose. */
export function runOpener(program: string, target: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, [target], { detached: true, stdio: 'ignore' })
    child.unref()
    const timer = setTimeout(resolve, openerLimitMs)
    const settle = (error: Error | null) => {
      clearTimeout(timer)
      if (error) reject(error)
      else resolve()
    }
    child.once('error', settle)
    child.once('exit', (code) => settle(code === 0 ? null : new Error(`${program}: ${code}`)))
  })
}

/** PowerShell text that reads its inputs from the environment, so that no input can become a command. */
export function powerShell(
  script: string,
  env: Readonly<Record<string, string>>,
  timeoutMs?: number,
): Promise<ProgramResult> {
  const utf8 = '[Console]::OutputEncoding = [Text.Encoding]::UTF8; '
  const args = ['-NoProfile', '-NonInteractive', '-STA', '-ExecutionPolicy', 'Bypass', '-Command', utf8 + script]
  return runProgram('powershell.exe', args, { env, ...(timeoutMs === undefined ? {} : { timeoutMs }) })
}
