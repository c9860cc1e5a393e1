import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { startApplication } from '../tests/application.ts'

/** From the click to the picture, in milliseconds. */
export interface LibrarySpeed {
  readonly films: number
  readonly references: number
}

const count = 5_000

/** How fast the lists of a user open who has collected for years. */
export async function measureLibrary(): Promise<LibrarySpeed> {
  const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-library-'))
  const runner = path.join(home, 'runner')
  const userData = path.join(home, 'user-data')
  for (const folder of [runner, userData]) mkdirSync(folder)
  const films = Array.from({ length: count }, (_, id) => ({
    local_video_id: `film-${id}`,
    file_name: `작품 ${id % 200} ${id}화.mp4`,
    status: 'completed',
    chunks: 300,
    file_path: path.join(home, `작품 ${id % 200}`, `${id}화.mp4`),
    indexed_at: '2026-01-01',
    error: null,
  }))
  const own = Array.from({ length: count }, (_, id) => ({
    id: `r${id}`,
    video_id: `video${id}`,
    url: `https://youtu.be/video${id}`,
    title: `레퍼런스 ${id}`,
    bucket: '레퍼런스',
    yt_type: '쇼츠',
    country: '한국',
    category: '영화',
    subtype: null,
    score: '참고',
    comment: '첫 장면이 좋다',
    ref_date: '2026-01-01',
    favorite: false,
    origin: 'mine',
  }))
  writeFileSync(path.join(userData, 'search-library.json'), JSON.stringify(films))
  writeFileSync(path.join(runner, 'references.json'), JSON.stringify({ own }))
  const application = await startApplication({ home, env: { TALLOWIN_RUNNER_DATA: runner } })
  const { page } = application
  const press = async (text: string) => (await page.waitForSelector(`::-p-text(${text})`))?.click()
  /** Until something that the selector names has been drawn. */
  const untilShown = async (begin: string, selector: string) =>
    Number(
      await page.evaluate(`(async () => {
        const startedAt = performance.now()
        ${begin}
        while (!document.querySelector(${JSON.stringify(selector)})) await new Promise(requestAnimationFrame)
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
        return performance.now() - startedAt
      })()`),
    )
  await press('영화·드라마')
  await press('Nolwen 팀장')
  await press(`맡기신 원본 ${count}편`)
  const toggle = `Array.from(document.querySelectorAll('button')).find((button) => button.textContent.endsWith('⌄')).click()`
  const filmsMs = await untilShown(toggle, '[aria-label="맡긴 원본"] li')
  const olderScreens = `dispatchEvent(new KeyboardEvent('keydown', { code: 'KeyL', ctrlKey: true, altKey: true }))`
  // The first time their program is loaded as well.
  await untilShown(olderScreens, 'article')
  await untilShown(olderScreens, 'body:not(:has(article))')
  const speed = { films: filmsMs, references: await untilShown(olderScreens, 'article') }
  await application.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
  return speed
}
