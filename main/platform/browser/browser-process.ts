import { type ChildProcess, spawn } from 'node:child_process'
import { accessSync, constants, existsSync, mkdirSync, rmSync, statfsSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { pageOrigin } from '../../../common/app/wire.ts'
import { DevtoolsPipe } from './devtools-pipe.ts'

export interface BrowserOptions {
  readonly program: string
  readonly profileFolder: string
  readonly pagePort: number
  readonly headless: boolean
  /** Address and size of the first window. */
  readonly firstPage: string
  readonly firstWidth: number
  readonly firstHeight: number
  /** Lets a test connect to the same browser. */
  readonly debugPort?: string | undefined
}

export interface BrowserProcess {
  readonly devtools: DevtoolsPipe
  readonly child: ChildProcess
}

/** Starts the browser with one window and without anything that belongs to browsing. */
export function startBrowser(options: BrowserOptions): BrowserProcess {
  prepareProfile(options.profileFolder)
  const child = spawn(options.program, browserArguments(options), {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    // On Linux a window has the desktop's colour until its page is drawn, which would be a white flash.
    env: { ...process.env, GTK_THEME: 'Adwaita:dark' },
  })
  return { child, devtools: new DevtoolsPipe(child.stdio[3] as Writable, child.stdio[4] as Readable) }
}

function browserArguments(options: BrowserOptions): string[] {
  const isRoot = process.getuid?.() === 0
  return [
    `--app=${options.firstPage}`,
    `--window-size=${options.firstWidth},${options.firstHeight}`,
    `--user-data-dir=${options.profileFolder}`,
    '--remote-debugging-pipe',
    // The shell loads its own small extension, which zooms and places windows.
    '--enable-unsafe-extension-debugging',
    `--host-resolver-rules=MAP ${new URL(pageOrigin).hostname} 127.0.0.1:${options.pagePort}`,
    // Without this the browser warns about the resolver rule in a bar over the page.
    '--test-type',
    '--autoplay-policy=no-user-gesture-required',
    // Windows are dark before their page is drawn, and the browser's own few words are Korean.
    '--force-dark-mode',
    '--lang=ko',
    '--no-first-run',
    '--no-default-browser-check',
    '--no-service-autorun',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-sync',
    '--disable-quic',
    '--disable-session-crashed-bubble',
    '--hide-crash-restore-bubble',
    '--password-store=basic',
    // The page's own storage would otherwise reach the disk minutes late, and a crash take what was typed last.
    '--enable-aggressive-domstorage-flushing',
    '--disable-features=Translate,MediaRouter,OptimizationHints,GlobalMediaControls,InterestFeedContentSuggestions',
    ...(options.debugPort ? [`--remote-debugging-port=${options.debugPort}`] : []),
    ...(options.headless ? ['--headless=new', '--mute-audio', '--screen-info={1600x1000}'] : []),
    // The browser's own sandbox can't be had as root; everybody else keeps it.
    ...(isRoot ? ['--no-sandbox'] : []),
  ]
}

/** What no command-line switch turns off: offers to translate, to keep passwords and to fill in addresses. */
const profilePreferences = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { theme: { color_scheme2: 2 } },
}

/** What the browser writes before its first window works; without the room for it, it would start for ever. */
const roomOfNewProfile = 32 * 1024 ** 2
const roomOfOneStart = 2 * 1024 ** 2

function prepareProfile(folder: string): void {
  const file = path.join(folder, 'Default', 'Preferences')
  try {
    mkdirSync(path.dirname(file), { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch (cause) {
    throw new Error(`이 폴더에 파일을 쓸 수 없어요: ${folder}`, { cause })
  }
  // Left by a crash or a power cut. They name a computer and a process; the application's own lock says who runs.
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
    rmSync(path.join(folder, name), { force: true })
  }
  const isNew = !existsSync(file)
  requireRoom(folder, isNew ? roomOfNewProfile : roomOfOneStart)
  if (isNew) writeFileSync(file, JSON.stringify(profilePreferences))
}

/** Without room the browser doesn't fail, it stops answering. */
export function requireRoom(profileFolder: string, room = roomOfOneStart): void {
  const { bavail, bsize, blocks } = statfsSync(profileFolder)
  // Some network drives don't know their size.
  if (blocks > 0 && bavail * bsize < room) {
    throw new Error(`디스크 공간이 부족해요. 공간을 비운 뒤 다시 켜 주세요: ${profileFolder}`)
  }
}
