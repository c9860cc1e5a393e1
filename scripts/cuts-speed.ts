import type { Page } from 'puppeteer-core'
import { pageWorkFor } from './page-work.ts'

/** What the page works for one step of the user among the cuts of ten shorts, in milliseconds. */
export interface CutsSpeed {
  /** A letter in the narration of a cut. */
  readonly key: number
  /** The next cut, with its picture in the preview. */
  readonly nextCut: number
}

const shortCount = 10
const cutCount = 30

/** How fast the older screens' cut editor answers when it is full. */
export async function measureCuts(page: Page): Promise<CutsSpeed> {
  await page.evaluate(`(async () => {
    const cuts = Array.from({ length: ${cutCount} }, (_, at) => ({
      cut_id: 'cut_' + at, original_text: at + '번째 장면에서 들리는 말', suggested_text: '여기서 반전', user_text: '', mode: 'S',
      proxy_start_sec: at * 2, proxy_end_sec: at * 2 + 2, source_start_sec: at * 2, source_end_sec: at * 2 + 2,
    }))
    const shorts = Array.from({ length: ${shortCount} }, (_, at) => ({ short_index: at, title: at + '편', subtitles: cuts, confidence: 1 }))
    const source_url = 'https://www.youtube.com/watch?v=abcdefghijk'
    const facts = { mode: 'B', title: '열 편', source_url, short_count: ${shortCount}, cut_count: ${shortCount * cutCount} }
    await desktop.historyCreate({ ...facts, analysis: { analysis_id: 'many', mode: 'B', shorts }, edits: { shorts: [] } })
  })()`)
  await page.keyboard.down('Control')
  await page.keyboard.down('Alt')
  await page.keyboard.press('KeyL')
  await page.keyboard.up('Alt')
  await page.keyboard.up('Control')
  for (const name of ['만든 결과물 보기', '이어서 편집']) await page.locator(`::-p-text(${name})`).click()
  const narration = 'textarea[placeholder^="비워두면 이 컷은"]'
  await page.locator(narration).click()
  const key = await pageWorkFor(page, 40, () => page.keyboard.type('가'))
  const nextCut = await pageWorkFor(page, 20, () => page.locator('::-p-text(다음 컷)').click())
  return { key, nextCut }
}
