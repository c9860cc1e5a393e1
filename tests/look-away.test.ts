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

test('a confirmed script is exported although its desk is left at once', async () => {
  await desk.choose('‹ 처음부터 다시')
  await desk.startRun('https://youtu.be/night-walk2')
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  // The search for the original still runs.
  await desk.choose('대본 확정 →')
  await desk.choose('예능')
  await until(() => expect(desk.draftFolders()).toHaveLength(2))
})
