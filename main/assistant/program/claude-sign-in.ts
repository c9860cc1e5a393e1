/*
 * Asks the agent program whether somebody is signed in, signs out, and opens the window in which
 * the user signs in. Status and sign-out are short commands run through `runClaudeCommand`; their
 * output or exit code becomes the result here. The two window openers don't wait for the sign-in.
 * Their `exited` promise resolves when the window is gone, can't be opened or, with the Mac
 * script, has taken too long, and it says nothing about success, so the status has to be asked for
 * again afterwards.
 */
import { spawn } from 'node:child_process'
import { chmod, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { ClaudeAccount } from '../../../common/assistant/agent-account.ts'
import { isRecord, type JsonRecord, parseJson, textOrNull } from '../../../common/json-fields.ts'
import type { Timers } from '../../../common/races.ts'
import { exists } from '../../files/file-presence.ts'
import { removePatiently } from '../../files/patience.ts'
import { type ClaudeLocation, type Environment, type System, scrubClaudeEnv } from './claude-program.ts'
import { type CommandOptions, runClaudeCommand } from './run-claude.ts'

/** Signing in happens between the user and the agent program, in a window of its own. We only ask how it stands. */

export interface ClaudeSignIn {
  /** Null when it could not be told. */
  readonly signedIn: boolean | null
  readonly account: ClaudeAccount | null
}

export async function claudeAuthStatus(location: ClaudeLocation, options: CommandOptions): Promise<ClaudeSignIn> {
  const { stdout, stderr } = await runClaudeCommand(location, ['auth', 'status', '--json'], options)
  return readAuthStatus(stdout, stderr)
}

export function readAuthStatus(stdout: string, stderr: string): ClaudeSignIn {
  // With `Warning: old\n{"loggedIn":true}` the first parse gives nothing, and the second starts at
  // the brace. Where there is no brace, `indexOf` gives -1, and `Math.max` keeps the slice from
  // taking just the last character.
  const output = stdout.trim()
  // A warning may stand before the object.
  const answer = parseJson(output) ?? parseJson(output.slice(Math.max(0, output.indexOf('{'))))
  if (isRecord(answer) && typeof answer.loggedIn === 'boolean') {
    return { signedIn: answer.loggedIn, account: answer.loggedIn ? accountOf(answer) : null }
  }
  // Reached only without a usable `loggedIn`. Silence or an unknown complaint must stay null and
  // not turn into "signed out": a program that didn't start leaves "spawn_failed", which matches
  // none of these phrases.
  const isSignedOut = /not logged in|log ?in required|please run \/?login/i.test(`${stdout}\n${stderr}`)
  return { signedIn: isSignedOut ? false : null, account: null }
}

function accountOf(answer: JsonRecord): ClaudeAccount {
  return {
    authMethod: textOrNull(answer.authMethod),
    apiProvider: textOrNull(answer.apiProvider),
    subscriptionType: textOrNull(answer.subscriptionType),
    email: textOrNull(answer.email),
  }
}

export async function logoutClaude(location: ClaudeLocation, options: CommandOptions): Promise<boolean> {
  return (await runClaudeCommand(location, ['auth', 'logout'], options)).code === 0
}

export interface SignInWindow {
  /** The window has closed, or was never there. */
  readonly exited: Promise<unknown>
}

export function openClaudeLoginWindows(
  location: ClaudeLocation,
  { env, cwd, system }: { readonly env: Environment; readonly cwd: string; readonly system: System },
): SignInWindow {
  if (system !== 'win32') throw new Error('claude_terminal_unsupported')
  const quoted = [location.command, ...location.args].map((word) => `"${word}"`)
  // `start` takes its first quoted word for the window's title, so without "Claude" it would take
  // the quoted program path for one. `/wait` keeps the interpreter running until the login ends,
  // which makes its end the sign that the window closed. The quotes are set by hand, because
  // verbatim arguments get none from Node.
  const child = spawn(
    env.ComSpec || env.COMSPEC || 'cmd.exe',
    ['/d', '/c', 'start', '"Claude"', '/wait', ...quoted, 'auth', 'login'],
    // Hides the interpreter only: `start` opens a console of its own, and that is what the user sees.
    { cwd, env: scrubClaudeEnv(env), windowsVerbatimArguments: true, windowsHide: true, stdio: 'ignore' },
  )
  child.unref()
  return {
    exited: new Promise<void>((resolve) => {
      child.once('error', () => resolve())
      child.once('close', () => resolve())
    }),
  }
}

const markerPeriodMs = 2_000
const signInLimitMs = 15 * 60_000

/** Terminal runs a script that leaves a mark when it ends; nothing else tells when its window closes. */
export async function openClaudeLoginMac(
  location: ClaudeLocation,
  { cwd, timers }: { readonly cwd: string; readonly timers: Timers },
): Promise<SignInWindow> {
  // A new folder for each sign-in, so a mark left by an earlier one can't end this one.
  const folder = await mkdtemp(path.join(tmpdir(), 'pobbin-login-'))
  const script = path.join(folder, 'Claude 로그인.command')
  const marker = path.join(folder, 'done')
  await chmod(folder, 0o700)
  await writeFile(script, macLoginScript(location, { cwd, marker }), { mode: 0o700 })
  const child = spawn('/usr/bin/open', ['-a', 'Terminal', script], { stdio: 'ignore' })
  child.unref()
  const exited = new Promise<void>((resolve) => {
    const end = () => {
      watch.cancel()
      limit.cancel()
      resolve()
    }
    // `open` hands the script to Terminal and ends long before the login does, so its exit is not
    // used. Only the mark counts, and it is noticed up to two seconds late.
    const watch = timers.every(markerPeriodMs, () => {
      void exists(marker).then((isThere) => isThere && end())
    })
    // A shell that is killed outright never runs its trap. After 15 minutes (900,000 ms) the wait
    // ends without the mark.
    const limit = timers.after(signInLimitMs, end)
    child.once('error', end)
  })
  // The folder holds the script and receives the mark, so it goes only once the wait is over. A
  // failed removal is swallowed, which keeps `exited` from rejecting.
  return { exited: exited.then(() => removePatiently(folder).catch(() => undefined)) }
}

export function macLoginScript(
  { command, args }: Pick<ClaudeLocation, 'command' | 'args'>,
  { cwd, marker }: { readonly cwd: string; readonly marker: string },
): string {
  // Closes the quotes, adds an escaped one and opens them again: `it's` becomes `'it'\''s'`.
  const quote = (text: string) => `'${text.replaceAll("'", "'\\''")}'`
  // The trap comes before the login, so a closed window (HUP) leaves the mark too. Terminal starts
  // the script in an environment of its own, so the variables are cleared inside the script.
  return [
    '#!/bin/sh',
    `MARK=${quote(marker)}`,
    `trap 'touch "$MARK"' EXIT HUP INT TERM`,
    'unset ANTHROPIC_API_KEY ANTHROPIC_AUTH_TOKEN NODE_OPTIONS',
    'export DISABLE_AUTOUPDATER=1',
    `cd ${quote(cwd)}`,
    [...[command, ...args].map(quote), 'auth', 'login'].join(' '),
    '',
  ].join('\n')
}
