import { readdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { compareVersions } from '../../common/account/version-order.ts'
import { exists, isFile } from '../files/file-presence.ts'
import type { Platform, SystemFacts } from '../platform/platform.ts'
import { readRegistryValues, withoutQuotes } from '../platform/registry.ts'
import type { SystemPrograms } from './system-programs.ts'

export interface CapcutProgramParts {
  readonly platform: Pick<Platform, 'timers'> & { readonly system: Pick<SystemFacts, 'id' | 'folders' | 'environment'> }
  readonly programs: Pick<SystemPrograms, 'run' | 'powerShell'>
}

const programName = 'CapCut.exe'
const hives = ['HKCU', 'HKLM'] as const
const appPathKey = 'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\App Paths\\CapCut.exe'
const capcutUninstallKey = 'SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\CapCut'
const queryLimit = { timeoutMs: 3_000 }
const shortcutLimitMs = 5_000

/** Where Windows programs keep their data for this computer alone. */
export function localAppData({ environment, folders }: Pick<SystemFacts, 'environment' | 'folders'>): string {
  return environment.LOCALAPPDATA || join(folders.home, 'AppData', 'Local')
}

/** The folders into which CapCut's installers put it. */
export function capcutInstallFolders(system: Pick<SystemFacts, 'environment' | 'folders'>): readonly string[] {
  const { environment } = system
  const parents = [
    localAppData(system),
    join(localAppData(system), 'Programs'),
    environment.PROGRAMFILES || 'C:\\Program Files',
    environment['PROGRAMFILES(X86)'] || 'C:\\Program Files (x86)',
  ]
  return parents.flatMap((parent) => withApps(join(parent, 'CapCut')))
}

export async function isCapcutInstalled(parts: CapcutProgramParts): Promise<boolean> {
  const { id, folders } = parts.platform.system
  if (id === 'win32') return (await findCapcutExecutable(parts)) !== null
  if (id !== 'darwin') return false
  const places = ['/Applications', join(folders.home, 'Applications')]
  const found = await Promise.all(places.map((place) => exists(join(place, 'CapCut.app'))))
  return found.includes(true)
}

/** CapCut's program on Windows: where it is installed by default, else where the system says that it is. */
export async function findCapcutExecutable(parts: CapcutProgramParts): Promise<string | null> {
  const { system } = parts.platform
  return (
    (await findInFolders(capcutInstallFolders(system))) ??
    (await readCapcutAppPath(parts)) ??
    (await findCapcutShortcut(parts)) ??
    (await findInFolders(await readCapcutUninstallDirs(parts)))
  )
}

async function findInFolders(folders: readonly string[]): Promise<string | null> {
  for (const folder of folders) {
    const program = await findCapcutInFolder(folder)
    if (program !== null) return program
  }
  return null
}

/** In the folder itself, else in the newest of the versions side by side in it. */
async function findCapcutInFolder(folder: string): Promise<string | null> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const versions = entries
    .filter((entry) => entry.isDirectory() && /^\d+(\.\d+)*$/.test(entry.name))
    .map(({ name }) => name)
    .sort((one, other) => compareVersions(other, one))
  for (const place of ['', ...versions]) {
    const program = join(folder, place, programName)
    if (await isFile(program)) return program
  }
  return null
}

async function readCapcutAppPath({ programs }: CapcutProgramParts): Promise<string | null> {
  for (const hive of hives) {
    const values = await readRegistryValues(`${hive}\\${appPathKey}`, { ...queryLimit, run: programs.run })
    const program = withoutQuotes((values.get('') ?? '').trim())
    if (program !== '' && (await isFile(program))) return program
  }
  return null
}

async function findCapcutShortcut({ platform, programs }: CapcutProgramParts): Promise<string | null> {
  const { folders, environment } = platform.system
  const startMenu = ['Microsoft', 'Windows', 'Start Menu', 'Programs']
  const menus = [folders.applicationData, environment.PROGRAMDATA]
    .filter(Boolean)
    .map((data) => join(data ?? '', ...startMenu))
  const desktops = [folders.desktop, ...(environment.PUBLIC ? [join(environment.PUBLIC, 'Desktop')] : [])]
  const places = [
    ...menus.flatMap((menu) => [
      { folder: join(menu, 'CapCut'), beginning: '' },
      { folder: menu, beginning: 'capcut' },
    ]),
    ...desktops.map((folder) => ({ folder, beginning: 'capcut' })),
  ]
  for (const { folder, beginning } of places) {
    for (const shortcut of await shortcutsIn(folder, beginning)) {
      const target = await targetOf(shortcut, programs)
      if (basename(target).toLowerCase() === programName.toLowerCase() && (await isFile(target))) return target
    }
  }
  return null
}

async function shortcutsIn(folder: string, beginning: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const isWanted = (name: string) => name.toLowerCase().startsWith(beginning) && name.toLowerCase().endsWith('.lnk')
  return entries.filter((entry) => entry.isFile() && isWanted(entry.name)).map(({ name }) => join(folder, name))
}

/** Empty for a shortcut that can't be read. */
async function targetOf(shortcut: string, programs: Pick<SystemPrograms, 'powerShell'>): Promise<string> {
  const script = '(New-Object -ComObject WScript.Shell).CreateShortcut($env:TLW_SHORTCUT).TargetPath'
  const answer = await programs.powerShell(script, { TLW_SHORTCUT: shortcut }, shortcutLimitMs).catch(() => null)
  return answer?.stdout.trim() ?? ''
}

/** Folders that the uninstall entry of the program names. */
async function readCapcutUninstallDirs({ platform, programs }: CapcutProgramParts): Promise<readonly string[]> {
  const folder = platform.system.folders.temporary
  const found: string[] = []
  for (const hive of hives) {
    const options = { ...queryLimit, folder, run: programs.run }
    found.push(...foldersOfUninstallEntry(await readRegistryValues(`${hive}\\${capcutUninstallKey}`, options)))
  }
  const keys = found.map((folder) => folder.toLowerCase())
  return found.filter((_folder, at) => keys.indexOf(keys[at] ?? '') === at)
}

function foldersOfUninstallEntry(values: ReadonlyMap<string, string>): readonly string[] {
  const location = withoutQuotes((values.get('InstallLocation') ?? '').trim())
  const programs = ['UninstallString', 'DisplayIcon'].map((name) => programPathOf(values.get(name) ?? ''))
  return [...(location === '' ? [] : withApps(location)), ...programs.filter((path) => path !== '').map(dirname)]
}

/** The program at the beginning of a command line or of an icon's place. */
function programPathOf(value: string): string {
  const text = value.trim()
  const named = /^"([^"]*)"/.exec(text)?.[1] ?? /^.*?\.exe(?=$|[\s,])/i.exec(text)?.[0] ?? text
  return named.replace(/,\s*-?\d+$/, '')
}

const withApps = (folder: string): readonly string[] => [join(folder, 'Apps'), folder]
