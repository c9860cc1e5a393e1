import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openOffice } from './open-office.ts'

/** A long video as it comes about in a conversation, from the first link to a change of the finished draft. */

let office: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  office = await openOffice()
})
afterAll(() => office?.close())

const wish = '시청자 호칭은 여러분'

async function press(selector: string): Promise<void> {
  await (await office.page().waitForSelector(selector))?.click()
}

async function tell(line: string): Promise<void> {
  const box = await office.page().waitForSelector('textarea[aria-label="Sabeth PD에게 할 말"]:not(:disabled)')
  await box?.type(line)
  await office.page().keyboard.press('Enter')
}

/** What each piece's writer was told. */
const orders = () =>
  readdirSync(office.home, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('agent-orders.txt'))
    .map((name) => path.join(office.home, name))

test('a link waits for key and voice, and its script outlives the end of the application', async () => {
  await office.choose('롱폼 해외반응')
  await press('::-p-text(Sabeth PD)')
  await tell(`앞으로는 ${wish}`)
  await office.shows(`기억했어요 — 앞으로 모든 편에 적용해요.\n「${wish}」`)
  await tell('https://youtu.be/night-walk1 3분으로')
  await (await office.page().waitForSelector('input[aria-label="클로드 API 키"]'))?.type('sk-ant-test-0000')
  await office.page().keyboard.press('Enter')
  await office.page().waitForSelector('::-p-text(등록됨 · 대본 생성에 사용)')
  await press('[role="dialog"] ::-p-text(목소리 미설정)')
  await press('::-p-text(차분한 중년 여성)')
  office.misbehave({ 'longform.execute': { stall: true } })
  await office.choose('닫기')
  await office.shows('제작 1% — 목소리 입히고 캡컷 초안 만드는 중이에요')
  await office.restart()
})

test('the next day it becomes a draft with sound, and another one when the user wants something changed', async () => {
  office.misbehave({})
  await office.choose('롱폼 해외반응')
  await press('::-p-text(멈춤·이어서)')
  await office.choose('그래도 열기')
  await office.choose('↻ 이어서 만들기')
  await office.shows('✅ 다 됐어요 — 캡컷에 초안을 올려뒀어요.')
  const [draft = ''] = office.draftFolders()
  expect(playedFiles(draft).length).toBeGreaterThan(10)
  // The writer looked at a scene of its own choice.
  expect(orders().map((file) => existsSync(path.join(path.dirname(file), 'check.jpg')))).toEqual([true])
  await tell('인트로를 짧게 고쳐 줘')
  await until(() => expect(office.draftFolders()).toHaveLength(2))
  await office.shows('대본 값')
})

test('what the user wanted remembered holds for the next piece, which ends when it is stopped', async () => {
  const before = orders()
  await tell('https://youtu.be/market-day2')
  const next = await until(() => orders().find((file) => !before.includes(file)) ?? expect.fail())
  expect(readFileSync(next, 'utf8')).toContain(wish)
  await office.choose('중단')
  await office.shows('대본을 완성하지 못했어요 — 중단됨')
})

test('a piece goes on through a reload, and gives its link back when the application ends before it has a script', async () => {
  const link = 'https://youtu.be/last-train1'
  const visit = async () => {
    await office.choose('롱폼 해외반응')
    await press('::-p-text(Sabeth PD)')
  }
  office.misbehave({ 'longform.prepare': { stall: true } })
  await tell(link)
  await office.hasLongOrder()
  await office.page().reload()
  await visit()
  await office.shows('맡기신 편은 그대로 만들고 있어요')
  await office.restart()
  await visit()
  await office.shows('같은 링크로 다시 맡겨 주세요')
  expect(await office.page().$eval('textarea', (box) => box.value)).toBe(link)
})
