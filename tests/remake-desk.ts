import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import { type RunningApplication, startApplication, until } from './application.ts'

/** The application in front of somebody who makes remakes, with a film in the archive and a folder for CapCut's drafts. */
export async function openRemakeDesk() {
  const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-remake-'))
  const faults = path.join(home, 'faults.json')
  const drafts = path.join(home, 'capcut')
  const film = path.join(home, 'night-market.mp4')
  const [picture, sound] = ['testsrc2=size=320x180:rate=10:duration=90', 'sine=frequency=300:duration=90']
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', picture, '-f', 'lavfi', '-i', sound, film])
  let application: RunningApplication
  const start = async () => {
    application = await startApplication({
      home,
      env: {
        TALLOWIN_RUNNER_DATA: path.join(home, 'runner'),
        TALLOWIN_RUNNER_FAULTS: faults,
        TALLOWIN_CAPCUT_DRAFTS: drafts,
      },
    })
  }
  await start()
  const page = (): Page => application.page
  const desktop = (operation: string, ...args: readonly unknown[]): Promise<unknown> =>
    page().evaluate((name, given) => Reflect.get(window, 'desktop')[name](...given), operation, args)
  await desktop('searchIndex', film)

  /** By keyboard: a notice may lie over a button for a moment. */
  const choose = async (name: string) => {
    const button = await page().waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
    await button?.focus()
    await page().keyboard.press('Enter')
  }
  const typeLink = async (link: string) => {
    const field = await page().waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]')
    await field?.click({ count: 3 })
    await field?.type(link)
  }
  const text = () => page().$eval('main', (room) => (room as HTMLElement).innerText)
  return {
    film,
    page,
    desktop,
    choose,
    typeLink,
    text,
    shows: (words: string) => until(async () => expect(await text()).toContain(words)),
    /** What the runner does wrong from now on. */
    misbehave: (methods: object) => writeFileSync(faults, JSON.stringify(methods)),
    draftFolders: () => (existsSync(drafts) ? readdirSync(drafts).map((name) => path.join(drafts, name)) : []),
    startRun: async (link: string) => {
      await typeLink(link)
      await choose('디테일 제작 →')
    },
    finalScript: () =>
      page().$$eval('textarea[aria-label$="최종 대본"]', (lines) =>
        lines.map((line) => (line as HTMLTextAreaElement).value),
      ),
    restart: async () => {
      await application.quit()
      await application.dispose()
      await start()
    },
    close: async () => {
      await application.dispose()
      rmSync(home, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}
