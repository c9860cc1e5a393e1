import { readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { openRemakeDesk } from './remake-desk.ts'

/** What a creator has ordered is made, whatever they look at meanwhile. */

let desk: Awaited<ReturnType<typeof openRemakeDesk>>
beforeAll(async () => {
  desk = await openRemakeDesk()
})
afterAll(() => desk?.close())

test('a short makes itself while the creator is in another department', async () => {
  await desk.choose('영화·드라마')
  await desk.typeLink('https://youtu.be/night-walk1')
  await desk.choose('프리패스 제작 →')
  await desk.choose('예능')
  await until(() => expect(desk.draftFolders()).toHaveLength(1))
  await desk.choose('영화·드라마')
  await desk.shows('다 걸어뒀어요')
})

test('a typed link waits for its desk, and an order is made behind the older screens', async () => {
  const page = () => desk.page()
  const linkAtDesk = () =>
    page().$eval('input[placeholder^="레퍼런스 쇼츠 링크"]', (field) => (field as HTMLInputElement).value)
  const switchScreens = async () => {
    for (const key of ['Control', 'Alt'] as const) await page().keyboard.down(key)
    await page().keyboard.press('KeyL')
    for (const key of ['Alt', 'Control'] as const) await page().keyboard.up(key)
  }
  const link = 'https://youtu.be/night-walk9'
  await desk.choose('‹ 처음부터 다시')
  await desk.typeLink(link)
  await desk.choose('예능')
  await desk.choose('영화·드라마')
  expect(await linkAtDesk()).toBe(link)
  await page().reload()
  await desk.choose('영화·드라마')
  await until(async () => expect(await linkAtDesk()).toBe(link))

  await desk.choose('프리패스 제작 →')
  await switchScreens()
  await page().waitForSelector('::-p-text(내 결과물)')
  await until(() => expect(desk.draftFolders()).toHaveLength(2))
  await switchScreens()
  await desk.shows('다 걸어뒀어요')
})

test('a confirmed script is exported although its desk is left at once', async () => {
  await desk.choose('‹ 처음부터 다시')
  await desk.startRun('https://youtu.be/night-walk2')
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  // The search for the original still runs.
  await desk.choose('대본 확정 →')
  await desk.choose('예능')
  await until(() => expect(desk.draftFolders()).toHaveLength(3))
})

test('work that no folder takes is named until it is saved', async () => {
  const workspace = path.join(desk.home, 'Documents', 'Tallowin', 'workspace')
  renameSync(workspace, `${workspace}.away`)
  writeFileSync(workspace, 'no folder')
  await desk.choose('영화·드라마')
  await desk.choose('‹ 처음부터 다시')
  await desk.startRun('https://youtu.be/night-walk8')
  const notice = '::-p-aria([name="저장 알림"])'
  await desk.page().waitForSelector(notice)
  rmSync(workspace)
  renameSync(`${workspace}.away`, workspace)
  await desk.choose('지금 다시 저장')
  await until(async () => expect(await desk.page().$(notice)).toBeNull())
  await desk.shows('✓ 저장됨')
})

test('scripts and an export go on through a reload, and can still be stopped where their project is opened again', async () => {
  await desk.choose('← 원본 다시')
  await desk.startRun('https://youtu.be/night-walk3')
  await desk.shows('원본 찾음')
  await desk.shows('✓ 저장됨')
  const loadAnew = async (load: () => Promise<unknown> = () => desk.page().reload()) => {
    await load()
    await desk.choose('영화·드라마')
  }
  /** The desk shows it at once, but finds out about voices before it is sent. */
  const isSent = async () => {
    await desk.shows('캡컷 초안 만드는 중')
    await until(() => expect(readdirSync(path.join(desk.home, 'user-data', 'orders'))).toHaveLength(1))
  }
  desk.misbehave({ 'mode_c.generate_scripts': { delayMs: 3_000 } })
  await desk.choose('✦ 대본 생성')
  await desk.shows('생성 중…')
  await loadAnew()
  await desk.choose('전부 담기')
  desk.misbehave({ 'mode_c.remake_install': { delayMs: 3_000 } })
  await desk.choose('대본 확정 →')
  await desk.choose('캡컷로 내보내기 →')
  await isSent()
  await loadAnew()
  await desk.shows('캡컷 초안 만드는 중')
  await desk.shows('캡컷에 걸어뒀어요')
  expect(desk.draftFolders()).toHaveLength(4)

  desk.misbehave({ 'mode_c.remake_install': { stall: true } })
  await desk.choose('다시 내보내기')
  await isSent()
  await loadAnew()
  await desk.choose('멈추기')
  await desk.shows('캡컷로 보낼 준비가 됐어요')
  expect(desk.draftFolders()).toHaveLength(4)

  // Nobody is left in doubt about an export that the application's end has cut off.
  await desk.choose('캡컷로 내보내기 →')
  await isSent()
  await loadAnew(desk.restart)
  await desk.shows('내보내기가 끝나지 않았어요')
})
