import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { pageOrigin } from '../common/app/wire.ts'
import { startStandIns } from '../scripts/stand-ins.ts'

const projectRoot = path.resolve(import.meta.dirname, '..')

/** The built application, running for one test file with folders of its own. */
export interface RunningApplication {
  /** The main window's page, once it is shown. */
  readonly page: Page
  readonly browser: Browser
  readonly service: ChildProcess
  readonly userData: string
  readonly home: string
  /** Everything the service process printed so far. */
  output(): string
  /** Ends the application as a user would and returns its exit code. */
  quit(): Promise<number | null>
  /** Ends whatever still runs and removes the folders. */
  dispose(): Promise<void>
}

export interface StartOptions {
  readonly env?: Readonly<Record<string, string>>
  /** Folders of an earlier run, to start again on the same data. */
  readonly home?: string
  /** The test answers the page's requests itself. Otherwise the browser keeps no record of them, which costs much. */
  readonly watchesRequests?: boolean
}

/** The service process of the built application, with stand-ins and folders of its own. */
export interface LaunchedService {
  readonly process: ChildProcess
  readonly home: string
  readonly userData: string
  readonly startedAt: number
  output(): string
  /** Connects to the browser that shows the application, as soon as it runs. */
  connect(): Promise<Browser>
  readonly exited: Promise<number | null>
  dispose(): Promise<void>
}

export async function launchService(options: StartOptions = {}): Promise<LaunchedService> {
  const home = options.home ?? mkdtempSync(path.join(os.tmpdir(), 'tallowin-test-'))
  const userData = path.join(home, 'user-data')
  const port = await freePort()
  const standIns = await startStandIns({ ...process.env, ...options.env }, path.join(home, 'accounts.json'))
  const env = {
    ...process.env,
    ...standIns.env,
    HOME: home,
    XDG_CONFIG_HOME: path.join(home, '.config'),
    KESTRELBY_USER_DATA: userData,
    KESTRELBY_DEBUG_PORT: String(port),
    KESTRELBY_HEADLESS: '1',
    ...options.env,
  }
  const startedAt = Date.now()
  const service = spawn(process.execPath, [path.join(projectRoot, 'dist', 'service', 'service.js')], {
    env,
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  const lines: string[] = []
  for (const stream of [service.stdout, service.stderr]) stream.on('data', (chunk) => lines.push(String(chunk)))
  const exited = new Promise<number | null>((resolve) => service.once('exit', resolve))
  return {
    process: service,
    home,
    userData,
    startedAt,
    output: () => lines.join(''),
    connect: () =>
      until(() =>
        puppeteer.connect({
          browserURL: `http://127.0.0.1:${port}`,
          defaultViewport: null,
          networkEnabled: options.watchesRequests === true,
        }),
      ),
    exited,
    dispose: async () => {
      service.kill('SIGTERM')
      const timer = setTimeout(() => service.kill('SIGKILL'), 10_000)
      await exited
      clearTimeout(timer)
      standIns.stop()
      if (!options.home) rmSync(home, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** The first page of the browser that answers true. */
export function pageWhere(browser: Browser, isWanted: (page: Page) => Promise<boolean>): Promise<Page> {
  return until(async () => {
    for (const page of await browser.pages()) if (await isWanted(page).catch(() => false)) return page
    throw new Error('no such page yet')
  })
}

export async function startApplication(options: StartOptions = {}): Promise<RunningApplication> {
  const service = await launchService(options)
  try {
    const browser = await service.connect()
    const page = await pageWhere(
      browser,
      async (candidate) =>
        candidate.url().startsWith(pageOrigin) && candidate.evaluate(() => document.visibilityState === 'visible'),
    )
    const quit = async () => {
      service.process.kill('SIGTERM')
      return service.exited
    }
    const { userData, home, output, dispose } = service
    return { page, browser, service: service.process, userData, home, output, quit, dispose }
  } catch (error) {
    await service.dispose()
    throw new Error(`the application did not start: ${error}\n${service.output()}`)
  }
}

/** Tries again until it works; the application tells a test nothing about when it is ready. */
export async function until<T>(attempt: () => T | Promise<T>, limitMs = 30_000): Promise<T> {
  const deadline = Date.now() + limitMs
  for (;;) {
    try {
      return await attempt()
    } catch (error) {
      if (Date.now() > deadline) throw error
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  }
}

function freePort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const server = createServer().once('error', reject)
    server.listen(0, '127.0.0.1', () => {
      const address = server.address()
      server.close(() =>
        typeof address === 'object' && address ? resolve(address.port) : reject(new Error('no port')),
      )
    })
  })
}
