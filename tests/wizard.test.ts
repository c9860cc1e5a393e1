import path from 'node:path'
import type { ElementHandle } from 'puppeteer-core'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openWizard } from './shorts-wizard.ts'

let office: Awaited<ReturnType<typeof openWizard>>
beforeAll(async () => {
  office = await openWizard()
})
afterAll(() => office?.close())

const goTo = (page: string) => office.goTo(page)
const history = () => office.history()
const finalScript = () =>
  office
    .page()
    .$$eval('textarea[aria-label$="최종 대본"]', (lines) => lines.map((line) => (line as HTMLTextAreaElement).value))

test('a viral short becomes a script, gets a voice and a frame, and lies on the disk as a draft', async () => {
  // Who has looked at the office in between isn't asked for a key that is there.
  await goTo('내 결과물')
  await goTo('영상 제작')
  await office.openAnew()
  await office.extract('https://www.youtube.com/shorts/night-walk1')
  await office.choose('나레이션 대사 선택 후 대본 생성하기')
  await office.shows('제목 추천')
  await office.choose('전부 담기')
  const script = await finalScript()
  expect(script.length).toBeGreaterThan(2)
  await office.page().locator('ol button[data-kind="subtitle"]').click()
  await office.choose('나레이션 TTS 사용하기')

  // A look at the archive leaves everything where it was.
  await goTo('레퍼런스 탐색')
  await goTo('영상 제작')
  await until(async () => expect(await finalScript()).toEqual(script))
  await office.shows('✓ 나레이션 TTS 사용 중')

  await office.choose('확정')
  await office.shows(`최종 대본 ${script.length}줄을 확정했어요`)
  await office.choose('CapCut으로 내보내기')
  await office.shows('✓ CapCut 프로젝트 폴더를 만들었어요')
  const [entry] = await history()
  expect(entry).toMatchObject({ mode: 'C', status: 'completed', cut_count: script.length })
  expect(playedFiles(entry?.draft_paths?.[0] ?? '')).toContainEqual(expect.stringContaining('narration-1.wav'))
})

/** Of the frame that a draft wears, at places in per cent. */
async function frameColours(draft: string, ...places: readonly (readonly [number, number])[]) {
  const frame = sharp(path.join(draft, 'look.png')).ensureAlpha().raw()
  const { data, info } = await frame.toBuffer({ resolveWithObject: true })
  return places.map(([x, y]) => {
    const pixel = Math.floor((y * info.height) / 100) * info.width + Math.floor((x * info.width) / 100)
    return [...data.subarray(pixel * 4, pixel * 4 + 4)].join()
  })
}

const places = () =>
  office
    .page()
    .$$eval('[aria-label="화면 배치"] button', (elements) =>
      elements.map((element) => `${element.ariaLabel} ${element.style.left} ${element.style.top}`),
    )

test('the frame is decorated by hand, goes into the draft as it shows, and comes back with the result', async () => {
  const { mouse } = office.page()
  await office.choose('밴드형')
  const upload = '[aria-label="화면 배치"] button[aria-label="로고"]'
  await office.page().locator(upload).click()
  const logo = await sharp({ create: { width: 2400, height: 2400, channels: 3, background: '#00ff00' } })
    .png()
    .toFile(path.join(office.home, 'logo.png'))
  expect(logo.width).toBe(2400)
  const file = await office.page().waitForSelector('input[type="file"][accept="image/*"]')
  await (file as ElementHandle<HTMLInputElement>).uploadFile(path.join(office.home, 'logo.png'))
  const shown = await office.page().waitForSelector(`${upload} img`)
  const box = await shown?.boundingBox()
  if (!box) throw new Error('the logo is out of sight')
  // From its place at the upper right, 100 pixels to the left and 200 down.
  await mouse.move(box.x + 10, box.y + 10)
  await mouse.down()
  await mouse.move(box.x - 90, box.y + 210, { steps: 4 })
  await mouse.up()
  const arranged = await places()
  expect(arranged).toContain('로고 210px 248px')

  const before = (await history())[0]?.draft_paths
  await office.choose('다시 내보내기')
  await until(async () => expect((await history())[0]?.draft_paths).not.toEqual(before))
  const [entry] = await history()
  const white = '255,255,255,255'
  const colours = await frameColours(entry?.draft_paths?.[0] ?? '', [2, 5], [2, 50], [58.3, 38.75], [2, 95])
  expect(colours).toEqual([white, '0,0,0,0', '0,255,0,255', white])

  await goTo('내 결과물')
  await office.choose('다시 편집')
  await office.shows('화면 꾸미기')
  await until(async () => expect(await places()).toEqual(arranged))
  await office.page().locator('::-p-text(조합 화면으로)').click()
  await until(async () => expect(await finalScript()).toHaveLength(entry?.cut_count ?? 0))
})

test('what the wizard saved in its three modes is opened again, edited and exported', async () => {
  const url = 'https://www.youtube.com/watch?v=abcdefghijk'
  const asked = { source_url: url, work_dir: await office.desktop('getDefaultWorkDir', 'job'), gemini_api_key: 'key' }
  for (const [title, mode, analyze] of [
    ['한 편짜리', 'A', 'modeAAnalyze'],
    ['두 편짜리', 'B', 'modeBAnalyze'],
    ['변형 두 개', 'C', 'modeCAnalyze'],
  ]) {
    const analysis = await office.desktop(analyze ?? '', { ...asked, reference_url: url, target_count: 2 })
    const facts = { mode, title, source_url: url, short_count: 1, cut_count: 3 }
    await office.desktop('historyCreate', { ...facts, analysis, edits: { shorts: [] } })
  }
  const { reopen } = office
  const draftsOf = async (title: string) => (await history()).find((entry) => entry.title === title)?.draft_paths ?? []

  // The way into the remake of a short leaves other work what it is.
  await goTo('내 결과물')
  await goTo('영상 제작')
  await reopen('변형 두 개')
  await office.choose('전체 내보내기 (2개)')
  await office.shows('리메이크 완성!')
  expect(await draftsOf('변형 두 개')).toHaveLength(2)

  // Words between two cuts are kept without being saved by hand, and spoken in the draft.
  const words = '여기서 반전'
  const field = 'textarea[placeholder^="비워두면 이 컷은"]'
  office.misbehave({ 'subtitles.propose': { delayMs: 500 } })
  await reopen('두 편짜리')
  const place = () => office.page().$eval(field, (box) => box.getBoundingClientRect().top)
  await office.page().waitForSelector(field)
  const before = await place()
  await office.shows('AI 추천 한 줄')
  // Whoever was about to click there would have missed it.
  expect(await place()).toBe(before)
  await office.page().locator(field).click()
  await office.page().keyboard.type(words)
  await office.choose('← 레퍼런스 목록')
  await reopen('한 편짜리')
  await office.choose('CapCut 파일 만들기')
  await office.shows('완성됐어요!')
  await office.choose('← 레퍼런스 목록')
  expect(await draftsOf('한 편짜리')).toHaveLength(1)
  await reopen('두 편짜리')
  await until(async () => expect(await office.page().$eval(field, (text) => text.textContent)).toBe(words))
  await office.choose('CapCut 파일 만들기')
  await until(async () => expect(await draftsOf('두 편짜리')).toHaveLength(2))
  const [first = ''] = await draftsOf('두 편짜리')
  expect(playedFiles(first)).toContainEqual(expect.stringContaining('narration-1.wav'))
})

test('what was ordered ends in the history, though the page is loaded anew and other work is on screen', async () => {
  office.misbehave({ 'mode_c.extract_subtitles': { delayMs: 3_000 } })
  const extract = () => office.extract('https://www.youtube.com/shorts/late-night1')
  await office.choose('← 레퍼런스 목록')
  await goTo('내 결과물')
  await office.choose('새로 만들기')
  await extract()
  await office.shows('화면 자막을 읽고 있어요')
  await office.page().reload()
  await office.page().waitForSelector('main h1')
  await office.switchScreens()
  await goTo('영상 제작')
  // Ordered once more it would be paid for twice.
  await extract()
  await office.shows('이미 하고 있는 작업이에요')
  const isThere = async () => (await history()).some(({ source_url }) => source_url.endsWith('late-night1'))
  await until(async () => expect(await isThere()).toBe(true))
  // Ordered again afterwards, it is new work, not what came of the old.
  const message = '이번에는 영상을 받지 못했어요'
  office.misbehave({ 'mode_c.extract_subtitles': { fail: { code: -32001, message } } })
  await office.choose('다시 추출')
  await office.shows(message)
})
