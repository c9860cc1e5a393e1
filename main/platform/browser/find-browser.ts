import { existsSync } from 'node:fs'
import path from 'node:path'
import type { SystemId } from '../platform.ts'

type Environment = Readonly<Record<string, string | undefined>>

const names = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
]

/** Every place where a Chromium-based browser may be installed, the likeliest first. */
function browserCandidates(system: SystemId, environment: Environment): readonly string[] {
  if (system === 'win32') {
    const roots = [environment.ProgramFiles, environment['ProgramFiles(x86)'], environment.LOCALAPPDATA]
    const programs = [
      'Google\\Chrome\\Application\\chrome.exe',
      'Microsoft\\Edge\\Application\\msedge.exe',
      'Chromium\\Application\\chrome.exe',
    ]
    return roots.flatMap((root) => (root ? programs.map((program) => path.win32.join(root, program)) : []))
  }
  if (system === 'darwin') {
    const programs = ['Google Chrome', 'Microsoft Edge', 'Chromium'].map(
      (name) => `Applications/${name}.app/Contents/MacOS/${name}`,
    )
    return ['/', environment.HOME ?? '/'].flatMap((root) => programs.map((program) => path.posix.join(root, program)))
  }
  const folders = (environment.PATH ?? '').split(':').filter((folder) => folder !== '')
  return names.flatMap((name) => folders.map((folder) => path.posix.join(folder, name)))
}

/** The browser that shows the application, or null when the computer has none. The setting wins. */
export function findBrowser(system: SystemId, environment: Environment, exists = existsSync): string | null {
  const chosen = environment.KESTRELBY_BROWSER
  if (chosen) return exists(chosen) ? chosen : null
  return browserCandidates(system, environment).find((candidate) => exists(candidate)) ?? null
}
