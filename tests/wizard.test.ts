import { afterAll, beforeAll, expect, test } from 'vitest'
import type { HistoryEntry } from '../common/production/edit-history.ts'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openOffice } from './open-office.ts'

/** Shorts as they are made in the older screens, which only a shortcut opens. */

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
  await office.desktop('setGeminiApiKey', 'AQ.a-key-for-tests')
  await openClassic()
})
afterAll(() => office?.close())

async function openClassic(): Promise<void> {
  const { keyboard } = office.page()
  await keyboard.down('Control')
  await keyboard.down('Alt')
  await keyboard.press('KeyL')
  await keyboard.up('Alt')
  await keyboard.up('Control')
}

const goTo = (page: string) => office.page().locator(`nav[aria-label="클래식 메뉴"] ::-p-text(${page})`).click()
const finalScript = () =>
  office
    .page()
    .$$eval('textarea[aria-label$="최종 대본"]', (lines) => lines.map((line) => (line as HTMLTextAreaElement).value))
const history = async () => (await office.desktop('historyList')) as readonly HistoryEntry[]

test('a viral short becomes a script, gets a voice and a frame, and lies on the disk as a draft', async () => {
  await goTo('영상 제작')
  await office.choose('바이럴')
  await office.typeInto('https://www.youtube.com/watch', 'https://www.youtube.com/shorts/night-walk1')
  await office.choose('자막 추출')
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
