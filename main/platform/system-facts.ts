/*
 * Gathers facts about the machine, the account and the application's folder into one record. The
 * platform id is settled first, since it decides where application data lies and how the user's
 * folders are looked up: the registry on Windows, a text file on Linux, plain names on macOS. A
 * folder that the lookup doesn't find falls back to its usual name under the home folder.
 * Environment variables can set the user data folder and mark the run as packaged.
 */
import { existsSync, readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { SystemFacts, SystemId, UserFolders } from './platform.ts'
import { readRegistryValues } from './registry.ts'

type Environment = Readonly<Record<string, string | undefined>>

const applicationName = 'Tallowin'

/** Reads once what stays the same for the whole run. */
export async function readSystemFacts(applicationRoot: string, environment: Environment): Promise<SystemFacts> {
  // Every system other than Windows and macOS counts as linux, so FreeBSD would take the Linux
  // branches below.
  const id: SystemId = process.platform === 'win32' || process.platform === 'darwin' ? process.platform : 'linux'
  // A missing or malformed package.json throws here and fails the whole call. The cast checks
  // nothing at run time.
  const { version, packaged } = JSON.parse(readFileSync(path.join(applicationRoot, 'package.json'), 'utf8')) as {
    readonly version: string
    readonly packaged?: boolean
  }
  const resources = path.join(applicationRoot, 'resources')
  return {
    id,
    arch: process.arch,
    release: os.release(),
    hostName: os.hostname(),
    userName: userName(environment),
    version,
    packaged: packaged === true || environment.KESTRELBY_PACKAGED === '1',
    applicationRoot,
    resourcesRoot: existsSync(resources) ? resources : null,
    folders: await userFolders(id, environment),
    environment,
  }
}

function userName(environment: Environment): string | null {
  try {
    return os.userInfo().username
  } catch {
    // An account without an entry in the user list has no name but the one the session was started with.
    return environment.USERNAME ?? environment.USER ?? null
  }
}

async function userFolders(system: SystemId, environment: Environment): Promise<UserFolders> {
  const home = os.homedir()
  const applicationData = applicationDataFolder(system, home, environment)
  // macOS gets an empty record, so its three folders come from the fallbacks below.
  const named =
    system === 'win32' ? await windowsFolders(environment) : system === 'linux' ? linuxFolders(home, environment) : {}
  return {
    userData: environment.KESTRELBY_USER_DATA ?? path.join(applicationData, applicationName),
    applicationData,
    home,
    documents: named.documents ?? path.join(home, 'Documents'),
    // Elsewhere the usual place is the rule.
    documentsGuessed: system === 'win32' && named.documents === undefined,
    downloads: named.downloads ?? path.join(home, 'Downloads'),
    desktop: named.desktop ?? path.join(home, 'Desktop'),
    temporary: os.tmpdir(),
  }
}

function applicationDataFolder(system: SystemId, home: string, environment: Environment): string {
  if (system === 'win32') return environment.APPDATA ?? path.join(home, 'AppData', 'Roaming')
  if (system === 'darwin') return path.join(home, 'Library', 'Application Support')
  return environment.XDG_CONFIG_HOME ?? path.join(home, '.config')
}

type NamedFolders = Partial<Pick<UserFolders, 'documents' | 'downloads' | 'desktop'>>

/** Desktops give these folders names in the user's language; a file says which. */
function linuxFolders(home: string, environment: Environment): NamedFolders {
  // A missing or unreadable file counts as one that names no folders, which leaves the caller its
  // defaults.
  try {
    const file = path.join(environment.XDG_CONFIG_HOME ?? path.join(home, '.config'), 'user-dirs.dirs')
    const text = readFileSync(file, 'utf8')
    // The m flag lets ^ match at each line, so a line that starts with # is passed over. With the
    // home /home/a, XDG_DOWNLOAD_DIR="$HOME/Télé" gives /home/a/Télé.
    const folder = (name: string) => new RegExp(`^XDG_${name}_DIR="(.+)"$`, 'm').exec(text)?.[1]?.replace('$HOME', home)
    return withoutUndefined({
      documents: folder('DOCUMENTS'),
      downloads: folder('DOWNLOAD'),
      desktop: folder('DESKTOP'),
    })
  } catch {
    return {}
  }
}

/** Users and cloud drives move these folders; the registry knows where to. */
async function windowsFolders(environment: Environment): Promise<NamedFolders> {
  const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders'
  const values = await readRegistryValues(key)
  // These values may hold variables: %USERPROFILE%\Docs becomes C:\Users\a\Docs. A variable that
  // the environment lacks stays as written, percent signs included.
  const folder = (name: string) =>
    values.get(name)?.replace(/%(\w+)%/g, (whole, variable: string) => environment[variable] ?? whole)
  return withoutUndefined({
    documents: folder('Personal'),
    downloads: folder('{374DE290-123F-4565-9164-39C4925E467B}'),
    desktop: folder('Desktop'),
  })
}

/**
 * Leaves out the keys without a value, so a folder that wasn't found is absent, as the optional
 * fields of NamedFolders have it.
 */
function withoutUndefined(folders: { readonly [Name in keyof NamedFolders]: string | undefined }): NamedFolders {
  return Object.fromEntries(Object.entries(folders).filter(([, folder]) => folder !== undefined))
}
