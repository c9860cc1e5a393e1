import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

/** The application in front of somebody who makes videos, with a folder for CapCut's drafts and folders that outlive a restart. */
export async function openOffice() {
  const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-office-'))
  const faults = path.join(home, 'faults.json')
  const drafts = path.join(home, 'capcut')
  /** Whatever file dialog opens, the user picks what this file names. */
  const dialogAnswer = path.join(home, 'dialog-answer')
  const dialogs = path.join(home, 'dialogs')
  writeFileSync(dialogs, `#!/bin/sh\ncat '${dialogAnswer}'\n`, { mode: 0o755 })
  /** In the browser that opens to sign in, the user picks whom this file names. */
  const account = path.join(home, 'account')
  const programs = path.join(home, 'programs')
  mkdirSync(programs)
  const pick = `#!/bin/sh\ncurl --silent --location --data-urlencode "account=$(cat '${account}')" "$1"\n`
  writeFileSync(path.join(programs, 'xdg-open'), pick, { mode: 0o755 })
  let application: RunningApplication
  const start = async () => {
    application = await startApplication({
      home,
      env: {
        TALLOWIN_RUNNER_DATA: path.join(home, 'runner'),
        TALLOWIN_RUNNER_FAULTS: faults,
        TALLOWIN_CAPCUT_DRAFTS: drafts,
        KESTRELBY_ZENITY: dialogs,
        PATH: [programs, process.env.PATH].join(path.delimiter),
      },
    })
    await application.page.evaluateOnNewDocument(() => {
      let newest: WebSocket | null = null
      Object.assign(window, { cutConnection: () => newest?.close() })
      window.WebSocket = class extends window.WebSocket {
        constructor(...given: ConstructorParameters<typeof WebSocket>) {
          super(...given)
          newest = this
        }
      }
    })
  }
  await start()
  const page = (): Page => application.page
  const startAgain = async () => {
    await application.dispose()
    await start()
  }
  const desktop = (operation: string, ...args: readonly unknown[]): Promise<unknown> =>
    page().evaluate((name, given) => Reflect.get(window, 'desktop')[name](...given), operation, args)
  /** By keyboard: a notice may lie over a button for a moment. */
  const choose = async (name: string) => {
    const button = await page().waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
    await button?.focus()
    await page().keyboard.press('Enter')
  }
  const typeInto = async (placeholder: string, words: string) => {
    const field = await page().waitForSelector(`input[placeholder^="${placeholder}"]`)
    await field?.click({ count: 3 })
    await field?.type(words)
  }
  const text = () => page().$eval('main', (room) => (room as HTMLElement).innerText)
  return {
    home,
    page,
    desktop,
    choose,
    typeInto,
    text,
    shows: (words: string | RegExp) => until(async () => expect(await text()).toMatch(words)),
    /** What the runner does wrong from now on. */
    misbehave: (methods: object) => {
      writeFileSync(faults, JSON.stringify(methods))
      rmSync(`${faults}.calls`, { force: true })
    },
    /** What was held back goes on, and calls are counted on. */
    letGo: () => writeFileSync(faults, '{}'),
    signIn: async (name: string) => {
      writeFileSync(account, `${name}@tallowin.example`)
      expect(await desktop('accountSignIn')).toMatchObject({ ok: true })
    },
    pickInDialogs: (file: string) => writeFileSync(dialogAnswer, file),
    /** A desk shows a long video's order a moment before the service has it; a reload in between takes it back. */
    hasLongOrder: () =>
      until(() => {
        const folder = path.join(home, 'user-data', 'orders')
        const stored = existsSync(folder) ? readdirSync(folder) : []
        expect(stored.filter((name) => name.endsWith('.json'))).toHaveLength(1)
      }),
    draftFolders: () => (existsSync(drafts) ? readdirSync(drafts).map((name) => path.join(drafts, name)) : []),
    /** How often the runner was asked for this since `misbehave` was last called. */
    callsOf: (method: string) =>
      existsSync(`${faults}.calls`)
        ? readFileSync(`${faults}.calls`, 'utf8')
            .split('\n')
            .filter((line) => line === method).length
        : 0,
    restart: async () => {
      await application.quit()
      await startAgain()
    },
    /** Breaks the page's way to its service for a moment. The page has to have been loaded anew since the start. */
    cutConnection: () => page().evaluate(() => Reflect.get(window, 'cutConnection')()),
    /** As the system's own task manager ends it. */
    kill: async () => {
      application.service.kill('SIGKILL')
      await startAgain()
    },
    close: async () => {
      await application.dispose()
      rmSync(home, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
