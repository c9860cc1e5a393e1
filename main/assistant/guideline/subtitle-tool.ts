import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import { isFile, isFolder } from '../../files/file-presence.ts'
import type { SystemId } from '../../platform/platform.ts'

/** How the agent gets a video's facts and subtitles: with commands that stand in its guideline, word for word. */

const subtitleLangs = '.*-orig,en.*'
const quoted = (text: string) => `"${text}"`
const videoAddress = quoted('<영상 주소>')

export function subtitleToolLines(command: readonly string[] | null): string {
  if (!command) {
    return '  · 자막 받기 도구를 이 PC 에서 찾지 못했다 — 그렇다고 보고하고 멈춘다(자막 없이 쓰면 육성이 지어낸 것이 된다).'
  }
  const base = [...command.map(shellArg), '--skip-download', '--ignore-no-formats-error', '--no-playlist'].join(' ')
  const subtitles = [
    '--ignore-errors --write-subs --write-auto-subs',
    `--sub-langs ${quoted(subtitleLangs)}`,
    `--sub-format ${quoted('vtt/best')}`,
    `-o ${quoted('subs/%(id)s.%(ext)s')}`,
  ].join(' ')
  return [
    `  · 정보: ${base} --print ${quoted('%(duration)s|%(channel)s|%(title)s')} ${videoAddress}`,
    `  · 자막: ${base} ${subtitles} ${videoAddress}`,
    '  · PowerShell 이면 맨 앞에 & 를 붙인다. 명령은 한 줄 그대로 쓴다(앞부분을 줄이거나 빼면 자막이 깎일 수 있다).',
  ].join('\n')
}

/** The program always stands in quotation marks; with slashes, shells of every system read the path alike. */
function shellArg(word: string, position: number): string {
  const plain = word.replaceAll('\\', '/')
  return position === 0 || /[^A-Za-z0-9_\-.=:/]/.test(plain) ? quoted(plain) : plain
}

export interface YtDlpPlaces {
  readonly system: SystemId
  readonly home: string
  /** In development builds, the runner's own copy. */
  readonly devYtDlp: string | null
  /** In packaged builds, the runner program, which brings one along. */
  readonly runner: string | null
  readonly toolsDir: string | null
}

export async function ytDlpCommand(places: YtDlpPlaces): Promise<readonly string[] | null> {
  const program = await findProgram(places)
  if (!program) return null
  const { toolsDir, system } = places
  const command = [...program, '--ignore-config', '--extractor-args', 'youtube:player_client=android,ios,tv']
  if (toolsDir === null) return command
  const plugin = path.join(toolsDir, 'bgutil-pot')
  const server = path.join(plugin, 'server')
  const hasPlugin =
    (await isFolder(path.join(plugin, 'plugin', 'yt_dlp_plugins'))) &&
    (await isFile(path.join(server, 'src', 'generate_once.ts')))
  if (hasPlugin) {
    command.push('--plugin-dirs', plugin, '--extractor-args', `youtubepot-bgutilscript:server_home=${server}`)
  }
  const deno = path.join(toolsDir, system === 'win32' ? 'deno.exe' : 'deno')
  if (await isFile(deno)) command.push('--js-runtimes', `deno:${deno}`)
  return command
}

async function findProgram({ devYtDlp, home, system, runner }: YtDlpPlaces): Promise<readonly string[] | null> {
  if (devYtDlp !== null && path.isAbsolute(devYtDlp) && (await isFile(devYtDlp))) return [devYtDlp]
  const own = await newestYtDlp(home, system)
  if (own) return [own]
  return runner !== null && (await isFile(runner)) ? [runner, '-m', 'yt_dlp'] : null
}

/** The application keeps a copy in the user's home, in a folder for each version. */
async function newestYtDlp(home: string, system: SystemId): Promise<string | null> {
  const root = path.join(home, '.kestrelby', 'ytdlp')
  const versions = await readdir(root).catch(() => [])
  let newest: { readonly file: string; readonly at: number } | null = null
  for (const version of versions) {
    const file = path.join(root, version, system === 'win32' ? 'yt-dlp.exe' : 'yt-dlp')
    const facts = await stat(file).catch(() => null)
    if (facts?.isFile() && facts.mtimeMs > (newest?.at ?? -1)) newest = { file, at: facts.mtimeMs }
  }
  return newest?.file ?? null
}
