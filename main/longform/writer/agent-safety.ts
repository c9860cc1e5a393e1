import { realpath } from 'node:fs/promises'
import { basename, dirname, isAbsolute, join, resolve } from 'node:path'
import { type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { isInsidePath } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'

/**
 * What the writing agent may do. It works through the subtitles of somebody else's video, and a line in them could ask it
 * for anything: files outside the work folder and programs other than the video tools are out of its reach.
 */
export interface AgentSurroundings {
  readonly dir: string
  readonly system: SystemId
  readonly ffmpegPath: string
  readonly ffprobePath: string
  /** The one other command that the agent is told to run. */
  readonly selfCheck: string
}

/** Null when the tool may run, else the reason for the agent. */
export async function toolRefusal(
  tool: string,
  input: JsonRecord,
  surroundings: AgentSurroundings,
): Promise<string | null> {
  if (tool === 'Bash') return commandRefusal(textOrNull(input.command) ?? '', surroundings)
  if (!fileTools.includes(tool)) return '이 도구는 쓸 수 없다 — 파일 도구와 ffmpeg 만 쓴다.'
  const paths = [input.file_path, input.path].flatMap((path) => textOrNull(path) ?? [])
  const patterns = tool === 'Glob' ? [textOrNull(input.pattern) ?? ''] : []
  if (patterns.some((pattern) => isAbsolute(pattern) || pattern.includes('..'))) return outside
  const inside = await Promise.all(paths.map((path) => isReallyInside(path, surroundings)))
  return inside.every(Boolean) ? null : outside
}

const fileTools = ['Read', 'Write', 'Edit', 'Glob', 'Grep']
const outside = '작업 폴더 밖의 파일은 읽거나 쓸 수 없다.'

/** Follows links, also where the file itself is still to be written. */
async function isReallyInside(path: string, { dir, system }: AgentSurroundings): Promise<boolean> {
  const home = await realpath(dir)
  let existing = resolve(dir, path)
  const missing: string[] = []
  for (;;) {
    try {
      const real = join(await realpath(existing), ...missing)
      return real === home || isInsidePath(home, real, system)
    } catch {
      const parent = dirname(existing)
      if (parent === existing) return false
      missing.unshift(basename(existing))
      existing = parent
    }
  }
}

async function commandRefusal(command: string, surroundings: AgentSurroundings): Promise<string | null> {
  if (command.trim() === surroundings.selfCheck) return null
  const commands = readCommands(command)
  if (!commands) return onlyVideoTools
  for (const [program = '', ...rest] of commands) {
    if (!isVideoTool(program, surroundings)) return onlyVideoTools
    const allowed = await Promise.all(rest.map((argument) => isHarmless(argument, surroundings)))
    if (!allowed.every(Boolean)) return outside
  }
  return null
}

const onlyVideoTools = '셸에서는 안내한 ffmpeg·ffprobe 와 자가검사 명령만, 그대로 쓸 수 있다.'

function isVideoTool(program: string, { ffmpegPath, ffprobePath }: AgentSurroundings): boolean {
  return [ffmpegPath, ffprobePath, 'ffmpeg', 'ffprobe'].includes(program)
}

/** The video tools read addresses and files from any argument, also from within a filter. */
const reachesOut: readonly RegExp[] = [
  /:\/\/|\.\./,
  // A protocol, such as "file:" or "pipe:". One letter is a drive or a kind of stream.
  /^(?:[a-z][a-z\d+]+:|subfile,)/i,
  /(?:movie|textfile|filename|fontfile|script)\s*=/i,
  /=\s*['"]?(?:[\\/]|[a-z]\\*:[\\/])/i,
  // A further output of several, or one with options before it.
  /[|\]]\s*(?:[\\/]|[a-z]:[\\/])/i,
  // Options that read further options from a file, or lift the tools' own limits.
  /^-(?:\/|filter(?:_complex)?_script|protocol_whitelist|safe$|allowed_|extension_picky)/,
]

async function isHarmless(argument: string, surroundings: AgentSurroundings): Promise<boolean> {
  if (reachesOut.some((pattern) => pattern.test(argument))) return false
  return !isAbsolute(argument) || isReallyInside(argument, surroundings)
}

/**
 * Splits a shell line into its plain commands. Null as soon as the shell would do more than start programs, or could read
 * the line differently: a backslash before a quotation mark keeps the text open, and what follows would run.
 */
function readCommands(line: string): readonly (readonly string[])[] | null {
  const commands: string[][] = [[]]
  const quiet = line.replaceAll(/\s(?:2>&1|[12]?>\s?\/dev\/null)(?=\s|$)/g, ' ')
  const token = /\s*(?:(&&|;|\n)|((?:"(?:[^"$`\\\n]|\\(?![\\"$`\n]))*"|'[^'\n]*'|[^\s"'$`;&|<>()\\*?~{}[\]#!])+))/y
  while (/\S/.test(quiet.slice(token.lastIndex))) {
    const found = token.exec(quiet)
    if (!found) return null
    const [, separator, word] = found
    if (separator) commands.push([])
    else commands.at(-1)?.push((word ?? '').replaceAll(/"([^"]*)"|'([^']*)'/g, '$1$2'))
  }
  const filled = commands.filter((command) => command.length > 0)
  return filled.length > 0 ? filled : null
}

const passedOn = [
  'PATH',
  'Path',
  'PATHEXT',
  'HOME',
  'USERPROFILE',
  'HOMEDRIVE',
  'HOMEPATH',
  'APPDATA',
  'LOCALAPPDATA',
  'PROGRAMFILES',
  'ProgramFiles',
  'ProgramData',
  'SystemRoot',
  'SYSTEMROOT',
  'windir',
  'ComSpec',
  'TEMP',
  'TMP',
  'TMPDIR',
  'LANG',
  'LC_ALL',
  'SHELL',
  'HTTP_PROXY',
  'HTTPS_PROXY',
  'NO_PROXY',
  'http_proxy',
  'https_proxy',
  'no_proxy',
  'NODE_EXTRA_CA_CERTS',
  'CLAUDE_CODE_GIT_BASH_PATH',
  'ANTHROPIC_API_KEY',
]

/** The agent gets what its programs need and the one key it works with, not all that this process knows. */
export function agentEnvironment(
  environment: Readonly<Record<string, string | undefined>>,
  apiKey: string | null,
): Readonly<Record<string, string>> {
  const known = passedOn.flatMap((name) => (environment[name] === undefined ? [] : [[name, environment[name]]]))
  return { ...Object.fromEntries(known), PYTHONIOENCODING: 'utf-8', ...(apiKey && { ANTHROPIC_API_KEY: apiKey }) }
}
