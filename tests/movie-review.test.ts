import { rmSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { playedFiles } from './capcut-draft.ts'
import { openRemakeDesk } from './remake-desk.ts'

/** A film of the archive becomes a review, as a person orders one. */

let office: Awaited<ReturnType<typeof openRemakeDesk>>
let draft = ''
beforeAll(async () => {
  office = await openRemakeDesk()
  await office.desktop('setAnthropicApiKey', 'sk-ant-my-own-key')
})
afterAll(async () => {
  await office?.close()
  // Reviews are made beside their film's drive, outside the test's own folder.
  if (draft.includes('Teodin_작업')) rmSync(path.dirname(draft), { recursive: true, force: true })
})

test('a review that was stopped leads back to the order, and the next one to a draft with sound', async () => {
  await office.choose('영화·드라마')
  await (await office.page().waitForSelector('::-p-text(영화리뷰 롱폼)'))?.click()
  await office.shows('✓ 영화 롱폼 제작 준비 완료')
  office.misbehave({ 'longform.teodin_produce': { stall: true } })
  await office.choose('＋ 맡긴 원본에서 고르기')
  await (await office.page().waitForSelector('[role="dialog"] li button'))?.click()
  await office.shows(path.basename(office.film))
  await office.typeInto('잘된 장면', 'https://youtu.be/best-review')
  await office.choose('의뢰서 보내기 →')
  await office.shows('의뢰 접수')
  await office.hasLongOrder()
  // The page that is loaded anew finds the review at work, and can stop it.
  await office.page().reload()
  await office.choose('영화·드라마')
  await (await office.page().waitForSelector('::-p-text(영화리뷰 롱폼)'))?.click()
  await office.choose('중지하기')
  await office.choose('그래도 중지')

  office.misbehave({})
  // Film and link are still there.
  await office.choose('의뢰서 보내기 →')
  await office.shows('초안이 나왔어요')
  await office.shows(/만든 편\s+1편/)
  const folder = await office.page().waitForSelector('::-p-aria([name="📁 초안 폴더 열기"][role="button"])')
  draft = (await folder?.evaluate((button) => button.getAttribute('title'))) ?? ''
  expect(playedFiles(draft)).toContainEqual(expect.stringContaining(path.basename(office.film)))
})
