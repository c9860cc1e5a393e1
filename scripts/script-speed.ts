import type { Page } from 'puppeteer-core'
import { pageWorkFor } from './page-work.ts'

/** What the page works for one step of the user in a script of three hundred lines, in milliseconds. */
export interface ScriptSpeed {
  readonly key: number
  readonly wheelTurn: number
  /** All lines at once: the most that one step can take back. */
  readonly undo: number
  /** From the click on the member, coming from another desk, to the picture of the script where it was left. */
  readonly comeBack: number
}

const lineCount = 300
const title = '삼백 줄'

/** How fast the three columns of a remake's script answer when they are full. */
export async function measureScript(page: Page): Promise<ScriptSpeed> {
  await page.evaluate(`(async () => {
    const words = ['그때 문이 열리고', '두 사람은 아무 말 없이 창밖을 바라봅니다', '여기서 아무도 생각하지 못한 사람이 손을 들어요']
    const times = Array.from({ length: ${lineCount} }, (_, index) => index * 2)
    const segments = times.map((sec, index) => ({ timecode: String(sec), text: words[index % 3], kind: 'subtitle' }))
    const extract = { style_id: 'quenna', title: '${title}', top_text: '', segments, screen_texts: [], raw: '', analysis: '' }
    const compose = {
      v: 1,
      scripts: { variants: [{ index: 1, segments, screen_texts: [], top_text: '' }], titles: [], raw: '' },
      slots: times.map((sec) => ({ sec, origSec: sec, line: null })),
      refKinds: null, screenTexts: [], topText: '', refLines: null, refDirty: false,
    }
    const state = { srcUrl: 'https://youtu.be/bbbbbbbbbbb', extract, compose, match: { status: 'skipped' }, exports: [] }
    const { openToken: t } = await desktop.remakeNewProject({ member: 'quenna' })
    await desktop.projectsPatchState({ t, patch: { kind: 'remake', stage: 'compose', title: '${title}', state } })
    await desktop.projectsClose({ t })
  })()`)
  const press = async (text: string) => (await page.waitForSelector(`::-p-text(${text})`))?.click()
  await press(title)
  await press('그래도 열기')
  await press('전부 담기')
  const lines = '[aria-label$="최종 대본"]'
  await page.waitForSelector(lines)

  const workFor = async (count: number, step: () => Promise<void>) => {
    await new Promise((resolve) => setTimeout(resolve, 2_000))
    return pageWorkFor(page, count, step)
  }
  const line = (await page.$$(lines))[lineCount / 2]
  await line?.focus()
  const key = await workFor(60, () => page.keyboard.type('가'))
  await line?.hover()
  const wheelTurn = await workFor(60, () => page.mouse.wheel({ deltaY: 100 }))
  const comeBack = await comeBackToScript(page)
  await page.evaluate('document.activeElement.blur()')
  await page.keyboard.down('Control')
  const undo = await workFor(1, () => page.keyboard.press('KeyZ'))
  await page.keyboard.up('Control')
  return { key, wheelTurn, undo, comeBack }
}

async function comeBackToScript(page: Page): Promise<number> {
  return Number(
    await page.evaluate(`(async () => {
      const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      const members = [...document.querySelectorAll('nav button:not([aria-expanded]):has(img)')]
      const own = members.find((member) => member.getAttribute('aria-current') === 'page')
      const other = members.find((member) => member !== own)
      if (!own || !other) throw new Error('no two desks to go between')
      const times = []
      for (let round = 0; round < 7; round += 1) {
        other.click()
        await new Promise((resolve) => setTimeout(resolve, 400))
        if (document.querySelector('[data-zr]')) throw new Error('the script is still there')
        const startedAt = performance.now()
        own.click()
        await painted()
        if (!document.querySelector('[data-zr="299"]')) throw new Error('the script has not come back')
        times.push(performance.now() - startedAt)
        await new Promise((resolve) => setTimeout(resolve, 200))
      }
      return times.sort((a, b) => a - b)[3]
    })()`),
  )
}
