import { extname, isAbsolute, resolve } from 'node:path'
import { type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import { findPathKey, isNetworkPath, isPathInside, placeWithin, writtenPathKey } from '../../files/local-paths.ts'
import { isHidden, isVideoLine, pictureOptionNames, sceneFilters, type VideoTools } from './video-commands.ts'

/**
 * What the writing agent may do. It works through the subtitles of somebody else's video, and a line in them could ask it
 * for anything. So it reads and searches its work folder, writes texts there, and makes pictures of scenes.
 */
export interface AgentSurroundings extends VideoTools {
  /** The one other command that the agent is told to run. */
  readonly selfCheck: string
}

/** Null when the tool may run, else the reason for the agent. */
export async function toolRefusal(
  tool: string,
  input: JsonRecord,
  surroundings: AgentSurroundings,
): Promise<string | null> {
  const file = textOrNull(input.file_path) ?? ''
  switch (tool) {
    case 'Bash': {
      const line = textOrNull(input.command) ?? ''
      return line.trim() === surroundings.selfCheck || (await isVideoLine(line, surroundings)) ? null : onlyPictures
    }
    case 'Read':
      return (await placeOf(file, surroundings)) === null ? outside : null
    case 'Write':
    case 'Edit': {
      const place = await placeOf(file, surroundings)
      if (place === null) return outside
      return writtenEndings.includes(extname(place)) && !isHidden(place) ? null : onlyTexts
    }
    case 'Glob':
    case 'Grep': {
      const path = textOrNull(input.path) ?? '.'
      const pattern = tool === 'Glob' ? (textOrNull(input.pattern) ?? '') : ''
      return (await isSearchable(path, pattern, surroundings)) ? null : outside
    }
    default:
      return '이 도구는 쓸 수 없다 — 파일 도구와 ffmpeg 만 쓴다.'
  }
}

const writtenEndings = ['.txt', '.json']
const outside = '작업 폴더 밖의 파일은 읽거나 쓸 수 없다.'
const onlyTexts = '파일 도구로는 .txt 와 .json 만 쓸 수 있다.'
const onlyPictures = [
  '셸에서는 안내한 자가검사 명령과 ffmpeg·ffprobe 만 쓸 수 있다.',
  '파일은 작업 폴더 안 영상·그림의 이름 그대로 쓰고, 결과는 jpg·png·webp 한 장이다.',
  `ffmpeg 옵션: ${pictureOptionNames}. 필터: ${sceneFilters.join(', ')}.`,
].join(' ')

async function placeOf(path: string, surroundings: AgentSurroundings): Promise<string | null> {
  return (await meansAsWritten(path, surroundings)) ? placeWithin(surroundings.dir, path, surroundings.system) : null
}

/** May the path be looked up at all, to see where it leads? */
async function meansAsWritten(path: string, { dir, system }: AgentSurroundings): Promise<boolean> {
  // The agent program takes blanks off the ends of a path, and reads this sign at its start as the user's home folder.
  if (path !== path.trim() || path.startsWith('~')) return false
  if (!isNetworkPath(path)) return true
  // Windows signs the user in at another computer as soon as a path there is looked up.
  const folders = [writtenPathKey(dir, system), await findPathKey(dir, system)]
  return folders.some((folder) => isPathInside(folder, writtenPathKey(path, system), system))
}

/** May this folder be searched, with all that the pattern leads to? */
async function isSearchable(path: string, pattern: string, surroundings: AgentSurroundings): Promise<boolean> {
  const { dir, system } = surroundings
  // The search is a program of its own, which could take such a path for an option.
  if (path.startsWith('-') || path.includes('..') || !(await meansAsWritten(path, surroundings))) return false
  if (isAbsolute(pattern) || /\.\.|\{[^}]*[\\/]/.test(pattern)) return false
  const folders = pattern.split(/[\\/]/).slice(0, -1)
  const firstOpen = folders.findIndex((name) => /[*?{[]/.test(name))
  const start = resolve(dir, path, ...(firstOpen < 0 ? folders : folders.slice(0, firstOpen)))
  return (
    (await findPathKey(start, system)) === (await findPathKey(dir, system)) ||
    (await placeOf(start, surroundings)) !== null
  )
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
