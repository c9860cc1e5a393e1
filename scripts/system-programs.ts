/*
 * Checks a table of needs against the computer and turns what is missing into one apt-get command.
 * As root on a Linux with apt-get it runs that command; otherwise it prints a sentence and ends
 * the process. Other systems are checked for a browser alone. A need is a test and its packages,
 * so a new one takes just another row in the table.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { findBrowsers } from '../main/platform/browser/find-browser.ts'

interface SystemNeed {
  readonly what: string
  readonly isThere: () => boolean
  readonly packages: readonly string[]
}

/**
 * Looks for the exact file name in the folders of PATH. An empty entry is skipped, for joined with
 * the name it would mean the current folder.
 */
function hasProgram(name: string): boolean {
  const folders = (process.env.PATH ?? '').split(path.delimiter)
  return folders.some((folder) => folder !== '' && existsSync(path.join(folder, name)))
}

/**
 * No matching font shows as empty output, so the exit code isn't enough. If fc-list itself can't
 * be started, the status is null and the font counts as missing; its packages then bring
 * fontconfig too.
 */
function hasKoreanFont(): boolean {
  const fonts = spawnSync('fc-list', [':lang=ko', 'family'], { encoding: 'utf8' })
  return fonts.status === 0 && fonts.stdout.trim() !== ''
}

export const hasDisplay = Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

const needs: readonly SystemNeed[] = [
  {
    what: 'a Chromium-based browser',
    isThere: () => findBrowsers('linux', process.env).length > 0,
    packages: ['chromium'],
  },
  { what: 'a Korean font', isThere: hasKoreanFont, packages: ['fontconfig', 'fonts-noto-cjk'] },
  { what: 'ffmpeg', isThere: () => hasProgram('ffmpeg'), packages: ['ffmpeg'] },
  { what: 'a dialog program', isThere: () => !hasDisplay || hasProgram('zenity'), packages: ['zenity'] },
  { what: 'a speech program', isThere: () => hasProgram('espeak-ng'), packages: ['espeak-ng'] },
]

/** Ends with one sentence; where this process stood is of no use to who reads it. */
function fail(sentence: string): never {
  console.error(`\n${sentence}\n`)
  process.exit(1)
}

/** Installs what the application and its development runner use of the system, or says which command does it. */
export function ensureSystemPrograms(): void {
  if (process.platform !== 'linux') {
    if (findBrowsers(process.platform === 'win32' ? 'win32' : 'darwin', process.env).length > 0) return
    fail('Tallowin shows its windows with Chrome, Edge or Chromium: please install one of them.')
  }
  const missing = needs.filter((need) => !need.isThere())
  if (missing.length === 0) return
  const names = missing.map((need) => need.what).join(', ')
  if (!existsSync('/usr/bin/apt-get')) {
    fail(`Missing on this computer: ${names}. Please install them with the system's package manager.`)
  }
  const packages = missing.flatMap((need) => need.packages)
  const command = `apt-get install -y --no-install-recommends ${packages.join(' ')}`
  // Without root the same command is handed to the reader, so what is printed and what is run
  // can't differ.
  if (process.getuid?.() !== 0) {
    fail(`Missing on this computer: ${names}. Run this once: sudo ${command}`)
  }
  console.log(`Installing ${names}…`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit', env })
  // The first word, apt-get, is cut off because it is the program here. A failing exit code
  // throws.
  execFileSync('apt-get', command.split(' ').slice(1), { stdio: ['ignore', 'ignore', 'inherit'], env })
}
