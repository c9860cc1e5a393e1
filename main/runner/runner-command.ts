import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { SystemFacts } from '../platform/platform.ts'

export interface RunnerCommand {
  readonly program: string
  readonly args: readonly string[]
  readonly folder: string
}

type Place = Pick<SystemFacts, 'id' | 'packaged' | 'applicationRoot' | 'resourcesRoot' | 'folders'>

const moduleArgs = ['-m', 'kestrelby_runner']

/**
 * Where the runner program is: in development the one that `KESTRELBY_PYTHON` names, then the packaged program, then in
 * development an interpreter with the runner's module. Null when a packaged build has none.
 */
export function resolveRunnerCommand(place: Place, developmentProgram: string | undefined): RunnerCommand | null {
  const { applicationRoot } = place
  if (!place.packaged && developmentProgram) return developmentCommand(developmentProgram, applicationRoot)
  const packaged = packagedRunnerPath(place)
  if (packaged) return { program: packaged, args: [], folder: place.folders.userData }
  if (place.packaged) return null
  const program = findDevInterpreter(place) ?? 'python3'
  return { program, args: moduleArgs, folder: path.join(applicationRoot, 'python') }
}

/** The runner program that comes with a packaged build. */
export function packagedRunnerPath({ resourcesRoot, id }: Pick<Place, 'resourcesRoot' | 'id'>): string | null {
  if (!resourcesRoot) return null
  const program = path.join(resourcesRoot, 'python', `kestrelby_runner${id === 'win32' ? '.exe' : ''}`)
  return existsSync(program) ? program : null
}

/** A script of ours runs in the Node that runs this process, so that it needs no launcher on any system. */
function developmentCommand(program: string, folder: string): RunnerCommand {
  if (!/\.[cm]?[jt]s$/i.test(program)) return { program, args: moduleArgs, folder }
  return { program: process.execPath, args: [path.resolve(folder, program), ...moduleArgs], folder }
}

function findDevInterpreter(place: Place): string | null {
  const interpreter = place.id === 'win32' ? 'python/.venv/Scripts/python.exe' : 'python/.venv/bin/python'
  const own = path.join(place.applicationRoot, interpreter)
  if (existsSync(own)) return own
  const primaryRoot = primaryWorktreeRoot(path.resolve(place.applicationRoot, '../..'), place.id === 'win32')
  if (!primaryRoot) return null
  const shared = path.join(primaryRoot, 'apps/desktop', interpreter)
  return existsSync(shared) ? shared : null
}

/** A linked git worktree has no environment of its own; the checkout that it hangs on may have one. */
function primaryWorktreeRoot(checkout: string, ignoreCase: boolean): string | null {
  try {
    const linked = /^gitdir:\s*(.+)$/im.exec(readFileSync(path.join(checkout, '.git'), 'utf8'))?.[1]
    if (!linked) return null
    const gitFolder = path.resolve(checkout, linked.trim())
    const common = readFileSync(path.join(gitFolder, 'commondir'), 'utf8').trim()
    if (common === '') return null
    const commonFolder = path.resolve(gitFolder, common)
    if (path.basename(commonFolder).toLowerCase() !== '.git') return null
    const root = path.dirname(commonFolder)
    const key = (folder: string) => (ignoreCase ? folder.toLowerCase() : folder)
    return key(root) === key(path.resolve(checkout)) ? null : root
  } catch {
    // An ordinary checkout: its `.git` is a folder.
    return null
  }
}

/** The media and voice tools that the runner uses. */
export function runnerToolsDir(place: Pick<Place, 'applicationRoot' | 'resourcesRoot'>): string | null {
  const folders = [path.join(place.applicationRoot, '.tools')]
  if (place.resourcesRoot) folders.push(path.join(place.resourcesRoot, 'tools'))
  return folders.find((folder) => existsSync(folder)) ?? null
}
