import { access, readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import path from 'node:path'
import type { ClaudeSource } from '../../../common/assistant/agent-account.ts'
import { textsOf } from '../../../common/json-fields.ts'
import { isNotFound } from '../../files/file-presence.ts'
import { readPatiently } from '../../files/patience.ts'

/**
 * The assistant's agent is the model vendor's command-line program, which does not come with the application. It is used
 * where it is already installed, or the application gets a copy of its own.
 */

/** The version that the application's own copy has. */
export const pinnedClaudeVersion = '2.1.285'

export type Environment = Readonly<Record<string, string | undefined>>
export type System = 'win32' | 'darwin' | 'linux'

export interface ClaudeLocation {
  readonly command: string
  /** Stand before every command's own arguments. */
  readonly args: readonly string[]
  readonly path: string
  readonly source: ClaudeSource
}

const programName = (system: System) => (system === 'win32' ? 'claude.exe' : 'claude')

export function appClaudePath(binRoot: string, system: System): string {
  return path.join(binRoot, pinnedClaudeVersion, programName(system))
}

/** Beside each copy lies its size. */
export const sizeFileOf = (program: string): string => `${program}.size`

export interface LocateOptions {
  readonly env: Environment
  readonly system: System
  /** Where the application keeps its own copy, in a folder for each version. */
  readonly dir?: string
  /** For trial runs: what else is installed on the computer stays untouched. */
  readonly ownCopyOnly?: boolean
}

/** The first program that is there. An override that names no usable file finds nothing, so that it never misleads. */
export async function locateClaude({ env, system, dir, ownCopyOnly }: LocateOptions): Promise<ClaudeLocation | null> {
  const override = env.BRONTEL_CLAUDE
  if (override) return fromOverride(override)
  if (dir) {
    const own = appClaudePath(dir, system)
    if (await isWholeCopy(own)) return at(own, 'app')
    const previous = await previousCopy(dir, system)
    if (previous) return at(previous, 'app-previous')
  }
  if (ownCopyOnly) return null
  const home = system === 'win32' ? env.USERPROFILE || env.HOME : env.HOME || homedir()
  if (home) {
    const official = path.join(home, '.local', 'bin', programName(system))
    if (await isPresent(official)) return at(official, 'official')
  }
  const folders = (env.PATH ?? env.Path ?? '').split(path.delimiter)
  // A relative folder would be looked up anew in the conversation's folder, where the agent writes.
  for (const folder of folders.filter((entry) => path.isAbsolute(entry))) {
    const found = path.join(folder, programName(system))
    if (await isPresent(found)) return at(found, 'path')
  }
  return null
}

const at = (file: string, source: ClaudeSource): ClaudeLocation => ({ command: file, args: [], path: file, source })

async function fromOverride(override: string): Promise<ClaudeLocation | null> {
  if (override.startsWith('[')) {
    const [command, ...args] = textsOf(JSON.parse(override))
    return command ? { command, args, path: command, source: 'environment' } : null
  }
  return path.isAbsolute(override) && (await isPresent(override)) ? at(override, 'environment') : null
}

async function previousCopy(dir: string, system: System): Promise<string | null> {
  const byVersion = new Intl.Collator('en', { numeric: true })
  const versions = (await readdir(dir).catch(() => [])).filter((name) => name !== pinnedClaudeVersion)
  for (const version of versions.sort((one, other) => byVersion.compare(other, one))) {
    const file = path.join(dir, version, programName(system))
    if (await isWholeCopy(file)) return file
  }
  return null
}

/** Full disks and virus scanners leave programs behind of which a part is missing: those have to be downloaded again. */
async function isWholeCopy(program: string): Promise<boolean> {
  const found = await stat(program).catch(() => null)
  if (!found?.isFile()) return false
  // Copies of earlier versions have no size beside them.
  const size = await readPatiently(sizeFileOf(program), 'utf8').catch((error: unknown) =>
    isNotFound(error) ? null : String(found.size),
  )
  return size === null || size === String(found.size)
}

function isPresent(file: string): Promise<boolean> {
  return access(file).then(
    () => true,
    () => false,
  )
}

/** Names of this runtime and of the vendor's program, which a program started by us would take for its own. */
const notPassedOn = new Set([
  'CLAUDECODE',
  'CLAUDE_CODE_ENTRYPOINT',
  'CLAUDE_CODE_SSE_PORT',
  'NODE_OPTIONS',
  'ELECTRON_RUN_AS_NODE',
  'BRONTEL_CLAUDE',
])

/** The environment of every run of the agent program. */
export function scrubClaudeEnv(env: Environment): Environment {
  const passedOn = Object.entries(env).filter(([name]) => !notPassedOn.has(name))
  return {
    ...Object.fromEntries(passedOn),
    DISABLE_AUTOUPDATER: '1',
    CLAUDE_CODE_DISABLE_BACKGROUND_TASKS: '1',
  }
}
