/*
 * Times how the voice list opens, scrolls and searches with thousands of voices in a throwaway
 * home folder. The list is opened five times with the page's own clock, and it stays open after
 * the last round for the wheel and then the search box, which pageWorkFor measures. The order
 * therefore matters: neither later measurement opens the list itself.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { startApplication } from '../tests/application.ts'
import { pageWorkFor } from './page-work.ts'

/** In milliseconds. */
export interface StudioSpeed {
  /** From the press on a paragraph's voice to the picture of the list. */
  readonly openVoices: number
  /** What the page works for a letter in its search box, and for a turn of the wheel over it. */
  readonly search: number
  readonly wheelTurn: number
}

const voiceCount = 3_000

/** How fast the recording studio answers somebody who has thousands of voices. */
export async function measureStudio(): Promise<StudioSpeed> {
  const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-studio-'))
  const runner = path.join(home, 'runner')
  mkdirSync(runner)
  writeFileSync(path.join(runner, 'speech.json'), JSON.stringify({ clones: voiceCount }))
  const application = await startApplication({ home, env: { TALLOWIN_RUNNER_DATA: runner } })
  const { page } = application
  const press = async (name: string) =>
    (await page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`))?.click()
  await page.evaluate(`desktop.setTtsApiKey('fishaudio', 'key')`)
  await press('🎙 녹음실')
  await press('피시오디오 추천 템플릿 제공 · 가격 저렴')
  const voice = 'button[title^="눌러서 성우 고르기"]'
  await page.waitForSelector('::-p-text(내 계정 목소리)')
  const openings: number[] = []
  for (let round = 0; round < 5; round += 1) {
    // The half second before the clock starts keeps the closing of the last list out of the
    // number. The timer set within the frame callback lets that frame be drawn before the time is
    // taken.
    openings.push(
      Number(
        await page.evaluate(`(async () => {
          await new Promise((resolve) => setTimeout(resolve, 500))
          const startedAt = performance.now()
          document.querySelector('${voice}').click()
          await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
          if (!document.querySelector('[data-voice]')) throw new Error('the list has not come')
          return performance.now() - startedAt
        })()`),
      ),
    )
    // The fifth list is left open, for the hover below needs a voice to point at.
    if (round < 4) await page.keyboard.press('Escape')
  }
  await (await page.waitForSelector('[data-voice]'))?.hover()
  const wheelTurn = await pageWorkFor(page, 60, () => page.mouse.wheel({ deltaY: 100 }))
  await (await page.waitForSelector('input[aria-label="목소리 이름으로 찾기"]'))?.focus()
  // One step changes the box four times, two letters in and two out, hence the division by four
  // below.
  const search = await pageWorkFor(page, 8, async () => {
    await page.keyboard.type('차분')
    await page.keyboard.press('Backspace')
    await page.keyboard.press('Backspace')
  })
  await application.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  // The middle of five rounds: 40, 41, 43, 60 and 200 give 43, so one slow round doesn't count.
  return { openVoices: openings.toSorted((a, b) => a - b)[2] ?? Number.NaN, search: search / 4, wheelTurn }
}
