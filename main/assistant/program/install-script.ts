/*
 * Fetches the install script that fits the system, checks its digest, runs it from a temporary
 * folder and then looks for the program it should have installed. The order matters: nothing is
 * written or run before the digest matches, and the search starts only after the script has ended
 * with code 0.
 */
import { createHash } from 'node:crypto'
import { mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { Timers } from '../../../common/races.ts'
import { removePatiently } from '../../files/patience.ts'
import { systemProgram } from '../../platform/system-program.ts'
import { type Environment, locateClaude, type System } from './claude-program.ts'
import type { InstalledClaude } from './install-claude.ts'
import { runClaudeCommand } from './run-claude.ts'

/** The SHA-256 that each of the vendor's install scripts must have. A script without one never runs. */
export interface ScriptDigests {
  readonly powershell?: string
  readonly shell?: string
}

export interface ScriptInstallParts {
  readonly env: Environment
  readonly system: System
  readonly timers: Timers
  readonly fetch: typeof fetch
  readonly scriptDigests: ScriptDigests
}

const scriptSite = 'https://claude.ai'
const scriptLimitMs = 15 * 60_000

/** The way around a release download that is out of reach: the vendor's own install script, once its digest is right. */
export async function installClaudeByScript(parts: ScriptInstallParts): Promise<InstalledClaude> {
  const { env, system, timers, scriptDigests } = parts
  const isWindows = system === 'win32'
  const [name, digest] = isWindows ? ['install.ps1', scriptDigests.powershell] : ['install.sh', scriptDigests.shell]
  const response = await parts.fetch(`${scriptSite}/${name}`, { signal: AbortSignal.timeout(60_000) })
  if (!response.ok) throw new Error(`claude_download_failed:${response.status}`)
  const script = new Uint8Array(await response.arrayBuffer())
  // A missing digest gives undefined here, which equals no hash, so it fails just like a wrong
  // one. The hash covers the same bytes that are written to the file below.
  const isExpected = digest?.toLowerCase() === createHash('sha256').update(script).digest('hex')
  if (!isExpected) throw new Error('claude_integrity_mismatch')

  const folder = await mkdtemp(path.join(tmpdir(), 'pobbin-install-'))
  try {
    const file = path.join(folder, name)
    await writeFile(file, script)
    const shell = isWindows
      ? { command: systemProgram('powershell.exe', system, env), args: powerShellSwitches }
      : { command: 'bash', args: [] }
    // Installing may take far longer than the 30 seconds a command gets by default. This call
    // doesn't reject when the shell can't start; that shows as a code other than 0.
    const run = await runClaudeCommand(shell, [file], { env, cwd: folder, timers, timeoutMs: scriptLimitMs })
    if (run.code !== 0) {
      const complaint = run.stderr.trim() || run.stdout.trim()
      throw new Error(`claude_install_failed:${complaint.slice(-200)}`)
    }
  } finally {
    await removePatiently(folder).catch(() => undefined)
  }
  // An exit code of 0 doesn't prove that the program is there. Its version isn't asked for, hence
  // the null below.
  const found = await locateClaude({ env, system })
  if (!found) throw new Error('claude_install_missing')
  return { path: found.path, installed: true, version: null, viaScript: true }
}

/**
 * `-File` must stay last: PowerShell takes the next argument as the script's path, and
 * `runClaudeCommand` appends it there.
 */
const powerShellSwitches = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-File']
