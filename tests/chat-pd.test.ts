import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { listOf, recordOf } from '../common/json-fields.ts'
import { type RunningApplication, startApplication, until } from './application.ts'

/** A long video as it comes about in a conversation, from the first link to a change of the finished draft. */

const home = mkdtempSync(path.join(os.tmpdir(), 'tallowin-chat-'))
const faults = path.join(home, 'faults.json')
const drafts = path.join(home, 'capcut')
const wish = '시청자 호칭은 여러분'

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
beforeAll(start)
afterAll(async () => {
  await application?.dispose()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
})

const shows = (words: string) =>
  until(async () => {
    const room = await application.page.$eval('main', (main) => (main as HTMLElement).innerText)
    expect(room).toContain(words)
  })

/** By keyboard: a notice may lie over a button for a moment. */
async function choose(name: string): Promise<void> {
  const button = await application.page.waitForSelector(`::-p-aria([name="${name}"][role="button"])`)
  await button?.focus()
  await application.page.keyboard.press('Enter')
}

async function tell(line: string): Promise<void> {
  const box = await application.page.waitForSelector('textarea[aria-label="Sabeth PD에게 할 말"]:not(:disabled)')
  await box?.type(line)
  await application.page.keyboard.press('Enter')
}

const draftFolders = () => (existsSync(drafts) ? readdirSync(drafts).map((name) => path.join(drafts, name)) : [])

/** What each piece's writer was told. */
const orders = () =>
  readdirSync(home, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('agent-orders.txt'))
    .map((name) => path.join(home, name))

test('a link waits for key and voice, becomes a script, and outlives the end of the application', async () => {
  const { page } = application
  await choose('롱폼 해외반응')
  await (await page.waitForSelector('::-p-text(Sabeth PD)'))?.click()
  await tell(`앞으로는 ${wish}`)
  await shows(`기억했어요 — 앞으로 모든 편에 적용해요.\n「${wish}」`)
  await tell('https://youtu.be/night-walk1 3분으로')
  await (await page.waitForSelector('input[aria-label="클로드 API 키"]'))?.type('sk-ant-test-0000')
  await page.keyboard.press('Enter')
  await page.waitForSelector('::-p-text(등록됨 · 대본 생성에 사용)')
  await (await page.waitForSelector('[role="dialog"] ::-p-text(목소리 미설정)'))?.click()
  await (await page.waitForSelector('::-p-text(차분한 중년 여성)'))?.click()
  writeFileSync(faults, JSON.stringify({ 'longform.execute': { stall: true } }))
  await choose('닫기')
  await shows('제작 1% — 목소리 입히고 캡컷 초안 만드는 중이에요')
  await application.quit()
  await application.dispose()
})

test('the next day its script is made into a draft with sound, and changed as the user says', async () => {
  writeFileSync(faults, '{}')
  await start()
  const { page } = application
  await choose('롱폼 해외반응')
  await (await page.waitForSelector('::-p-text(대본까지)'))?.click()
  await choose('그래도 열기')
  await choose('↻ 이어서 만들기')
  await shows('✅ 다 됐어요 — 캡컷에 초안을 올려뒀어요.')
  const [draft = ''] = draftFolders()
  const content = recordOf(JSON.parse(readFileSync(path.join(draft, 'draft_content.json'), 'utf8')))
  const { audios, videos } = recordOf(content.materials)
  expect(listOf(audios).length).toBeGreaterThan(10)
  for (const { path: file } of [...listOf(audios).slice(0, 3), ...listOf(videos).slice(0, 1)].map(recordOf)) {
    const probe = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', String(file)]
    expect(Number(execFileSync('ffprobe', probe, { encoding: 'utf8' }))).toBeGreaterThan(0.5)
  }

  await tell('인트로를 짧게 고쳐 줘')
  await shows('알겠어요 — 말씀하신 부분만 다시 쓸게요.')
  await until(() => expect(draftFolders()).toHaveLength(2))
  await shows('대본 값')
  // What was said before the first piece holds for the next one too.
  const before = orders()
  await tell('https://youtu.be/market-day2')
  const next = await until(() => orders().find((file) => !before.includes(file)) ?? expect.fail())
  expect(readFileSync(next, 'utf8')).toContain(wish)
  await choose('중단')
  await shows('대본을 완성하지 못했어요 — 중단됨')
})
