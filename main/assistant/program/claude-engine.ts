/*
 * Binds the separate functions that find, install, sign in, probe and run the agent program to one
 * system and one set of timers. Callers first get a location from locate, installing a copy if
 * there is none, and then hand that location to the other calls, since the engine does not
 * remember it. A trial setup changes three of them: locate and install keep to the application's
 * own copy, and the login runs without a window.
 */
import type { Timers } from '../../../common/races.ts'
import { type ClaudeProbe, probeClaude } from './claude-probe.ts'
import { type ClaudeLocation, type Environment, locateClaude, type System } from './claude-program.ts'
import { type ClaudeSession, type SessionOptions, startClaudeSession } from './claude-session.ts'
import {
  type ClaudeSignIn,
  claudeAuthStatus,
  logoutClaude,
  openClaudeLoginMac,
  openClaudeLoginWindows,
  type SignInWindow,
} from './claude-sign-in.ts'
import { createClaudeInstaller, type InstallClaude } from './install-claude.ts'
import { runClaudeCommand } from './run-claude.ts'

interface Surroundings {
  readonly env: Environment
  readonly cwd: string
}

/** Everything that can be done with the agent program. Tests and trial runs put another in its place. */
export interface ClaudeEngine {
  locate(options: { readonly env: Environment; readonly dir: string }): Promise<ClaudeLocation | null>
  readonly install: InstallClaude
  authStatus(location: ClaudeLocation, options: Surroundings): Promise<ClaudeSignIn>
  /** Fails where the system has no window for it. */
  openLogin(location: ClaudeLocation, options: Surroundings): Promise<SignInWindow>
  logout(location: ClaudeLocation, options: Surroundings): Promise<boolean>
  probe(location: ClaudeLocation, options: Surroundings & { readonly usage: boolean }): Promise<ClaudeProbe>
  start(options: Omit<SessionOptions, 'timers'>): ClaudeSession
}

export interface EngineParts {
  readonly system: System
  readonly arch: string
  readonly timers: Timers
  /**
   * The installer gets the global fetch first and these parts spread over it, so leave the key out
   * rather than set it to undefined.
   */
  readonly fetch?: typeof fetch
  /** For trial runs with a program that plays the real one: where its releases lie. It signs in without a window. */
  readonly trialReleases?: string | undefined
}

export function createClaudeEngine(parts: EngineParts): ClaudeEngine {
  const { system, timers, trialReleases } = parts
  const ownCopyOnly = trialReleases !== undefined
  return {
    // Even with ownCopyOnly, locateClaude looks at the BRONTEL_CLAUDE override before anything
    // else.
    locate: (options) => locateClaude({ ...options, system, ownCopyOnly }),
    install: createClaudeInstaller({ fetch, ...parts, releases: trialReleases, ownCopyOnly }),
    authStatus: (location, options) => claudeAuthStatus(location, { ...options, timers }),
    openLogin: async (location, options) => {
      // The running command is handed over inside `exited` and not awaited, so openLogin resolves
      // while the login still goes on.
      if (ownCopyOnly) return { exited: runClaudeCommand(location, ['auth', 'login'], { ...options, timers }) }
      if (system === 'darwin') return openClaudeLoginMac(location, { ...options, timers })
      // Every system but darwin comes this way, linux included.
      return openClaudeLoginWindows(location, { ...options, system })
    },
    logout: (location, options) => logoutClaude(location, { ...options, timers }),
    probe: (location, options) => probeClaude(location, { ...options, timers }),
    start: (options) => startClaudeSession({ ...options, timers }),
  }
}
