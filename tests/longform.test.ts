import { afterAll, beforeAll, expect, test } from 'vitest'
import { recordOf } from '../common/json-fields.ts'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openOffice } from './open-office.ts'

/** A vlog becomes a long video, as a person has it made. */

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
  await wantMinutes(3)
})
afterAll(() => office?.close())

/** How long the next script becomes. */
const wantMinutes = async (targetMinutes: number) => {
  const profile = recordOf(await office.desktop('getLongformProfile', 'marlo'))
  await office.desktop('setLongformProfile', { voiceId: 'clone:MEL-OR', ...profile, targetMinutes }, 'marlo')
}
const open = async (selector: string) => (await office.page().waitForSelector(selector))?.click()
const openLayer = (name: string) => open(`[aria-label="스타일 층"] ::-p-text(${name})`)
const openTab = (name: string) => open(`[role="tab"] ::-p-text(${name})`)

test('with a key and the channel’s name a link becomes a draft with sound', async () => {
  await office.choose('롱폼 해외반응')
  await office.shows('⚠ API 키부터 등록해 주세요')
  await office.choose('바꾸기')
  await office.typeInto('여기에 API 키를 붙여넣으세요 · 예 AQ.', 'AQ.my-own-key')
  await office.choose('저장')
  await openLayer('이름')
  await office.typeInto('예: 한국 사랑방', '한국 사랑방')
  await office.choose('닫기')
  await office.shows('채널 한국 사랑방')

  await office.typeInto('https://www.youtube.com/watch', 'https://youtu.be/busan-days1')
  await office.shows('원본 영상 준비됨 — 맡기면 다시 받지 않아요')
  await office.choose('바로 제작!! GO GO →')
  await office.shows('드디어 완성')
  const [draft = ''] = office.draftFolders()
  expect(playedFiles(draft).length).toBeGreaterThan(20)
})

test('it comes with texts to upload, a bill and a thumbnail to edit', async () => {
  await office.shows('원본 링크')
  await office.shows('I run a Korean channel called "한국 사랑방."')
  await openTab('정산 · 보고서')
  await office.shows(/대본 집필\s+약 \d+원/)
  await openTab('썸네일')
  await office.page().waitForSelector('main canvas')
})

test('a page that is loaded anew in any stage goes on with it, and knows what it has cost', async () => {
  await office.choose('+ 새 영상 또 만들기')
  const slow = { delayMs: 3_000 }
  office.misbehave({ 'longform.prepare': slow, 'longform.execute': slow })
  await office.typeInto('https://www.youtube.com/watch', 'https://youtu.be/reloaded-01')
  await office.choose('바로 제작!! GO GO →')
  await office.shows('제작중')
  await office.hasLongOrder()
  for (const stage of ['재료 준비 중 — 영상·자막을 받고 있어요', '목소리 입히고 편집본을 맞추는 중이에요']) {
    await office.page().reload()
    await office.choose('롱폼 해외반응')
    await office.shows(stage)
  }
  await office.shows('드디어 완성')
  office.misbehave({})
  await office.shows(/만든 편\s+2편\s+비용\s+4\d\d원/)
})

test('after a restart in the middle it goes on from the recent projects, with the voice that exists', async () => {
  await office.choose('+ 새 영상 또 만들기')
  await wantMinutes(5)
  await office.typeInto('https://www.youtube.com/watch', 'https://youtu.be/jeju-island')
  await office.choose('바로 제작!! GO GO →')
  await office.shows(/목소리 \d+\//)
  await office.restart()
  await office.choose('롱폼 해외반응')
  await office.shows('앱이 꺼지면서 만들던 영상이 멈췄어요')
  await open('::-p-text(멈춤·이어서)')
  await office.choose('그래도 열기')
  await office.shows('앱이 꺼져 멈춘 제작이에요')
  await office.choose('↻ 이어서 만들기')
  await office.shows('드디어 완성')
  await openTab('정산 · 보고서')
  await office.shows('목소리 재사용')
  expect(office.draftFolders()).toHaveLength(3)
})

test('a script that was being checked when the application ended is not written again, and its video opens any time', async () => {
  await office.choose('+ 새 영상 또 만들기')
  await wantMinutes(3)
  office.misbehave({ 'longform.length_preview': { stall: true } })
  await office.typeInto('https://www.youtube.com/watch', 'https://youtu.be/seoul-walk1')
  await office.choose('바로 제작!! GO GO →')
  await open('::-p-text(만드는 중)')
  await office.restart()
  office.misbehave({})
  await office.choose('롱폼 해외반응')
  await open('::-p-text(대본까지)')
  await office.choose('그래도 열기')
  await office.choose('지금 대본으로 만들기(무료)')
  await office.shows('드디어 완성')
  await office.choose('+ 새 영상 또 만들기')
  await open('::-p-text(완성)')
  await office.choose('그래도 열기')
  await office.shows('드디어 완성')
  await openTab('정산 · 보고서')
  await office.shows('이미 냄')
})

test('a page that loses its connection in the middle still gets its video, made and paid for once', async () => {
  await office.choose('+ 새 영상 또 만들기')
  await office.page().reload()
  await office.choose('롱폼 해외반응')
  const slow = { delayMs: 2_000 }
  office.misbehave({ 'longform.prepare': slow, 'longform.probe': slow, 'longform.execute': slow })
  const drafts = office.draftFolders().length
  await office.typeInto('https://www.youtube.com/watch', 'https://youtu.be/broken-line')
  await office.choose('바로 제작!! GO GO →')
  for (const method of ['longform.prepare', 'longform.probe', 'longform.execute']) {
    await until(() => expect(office.callsOf(method)).toBe(1))
    await office.cutConnection()
  }
  await office.shows('드디어 완성')
  office.misbehave({})
  expect(office.draftFolders()).toHaveLength(drafts + 1)
})
