/*
 * Turns a system's id and its environment into a short list of browser programs to try. A path set
 * in the environment is used alone; otherwise known program names are joined to root folders, and
 * the first existing program of each maker is kept. The order of tables and roots therefore
 * decides which copy wins.
 */
import { existsSync } from 'node:fs'
import path from 'node:path'
import type { SystemId } from '../platform.ts'

type Environment = Readonly<Record<string, string | undefined>>

interface Candidate {
  readonly maker: 'Chromium' | 'Chrome' | 'Edge'
  readonly program: string
}

const linuxNames: readonly Candidate[] = [
  { maker: 'Chromium', program: 'chromium' },
  { maker: 'Chromium', program: 'chromium-browser' },
  { maker: 'Chrome', program: 'google-chrome-stable' },
  { maker: 'Chrome', program: 'google-chrome' },
  { maker: 'Edge', program: 'microsoft-edge-stable' },
  { maker: 'Edge', program: 'microsoft-edge' },
]

const windowsPrograms: readonly Candidate[] = [
  { maker: 'Chrome', program: 'Google\\Chrome\\Application\\chrome.exe' },
  { maker: 'Edge', program: 'Microsoft\\Edge\\Application\\msedge.exe' },
  { maker: 'Chromium', program: 'Chromium\\Application\\chrome.exe' },
]

const macPrograms: readonly Candidate[] = [
  { maker: 'Chrome', program: 'Applications/Google Chrome.app/Contents/MacOS/Google Chrome' },
  { maker: 'Edge', program: 'Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge' },
  { maker: 'Chromium', program: 'Applications/Chromium.app/Contents/MacOS/Chromium' },
]

/** Every place where a Chromium-based browser may be installed, the likeliest first. */
function browserCandidates(system: SystemId, environment: Environment): readonly Candidate[] {
  // Joins by the rules of the system asked about, not of the one running the code.
  const within = (folder: string, programs: readonly Candidate[], { join } = path.posix) =>
    programs.map(({ maker, program }) => ({ maker, program: join(folder, program) }))
  if (system === 'win32') {
    const roots = [environment.ProgramFiles, environment['ProgramFiles(x86)'], environment.LOCALAPPDATA]
    // An unset or empty root is skipped. Roots go before makers: Edge in ProgramFiles comes ahead
    // of Chrome in LOCALAPPDATA.
    return roots.flatMap((root) => (root ? within(root, windowsPrograms, path.win32) : []))
  }
  if (system === 'darwin') return ['/', environment.HOME ?? '/'].flatMap((root) => within(root, macPrograms))
  const folders = (environment.PATH ?? '').split(':').filter((folder) => folder !== '')
  // Names go before folders: `chromium` in the last folder of PATH still beats `google-chrome` in
  // the first.
  return linuxNames.flatMap((name) => folders.flatMap((folder) => within(folder, [name])))
}

/**
 * The browsers that can show the application, in the order in which they are tried: one of each maker, for what an
 * organisation forbids one maker's browser it forbids every copy of it. The setting stands alone.
 */
export function findBrowsers(system: SystemId, environment: Environment, exists = existsSync): readonly string[] {
  const chosen = environment.KESTRELBY_BROWSER
  // A chosen path that doesn't exist gives an empty list, with no search instead; an empty setting
  // counts as unset.
  if (chosen) return exists(chosen) ? [chosen] : []
  const byMaker = new Map<string, string>()
  for (const { maker, program } of browserCandidates(system, environment)) {
    // A map keeps the order of insertion, so the result follows the candidates.
    if (!byMaker.has(maker) && exists(program)) byMaker.set(maker, program)
  }
  return [...byMaker.values()]
}
