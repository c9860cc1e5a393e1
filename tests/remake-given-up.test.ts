import { afterAll, beforeAll, test } from 'vitest'
import { recordOf } from '../common/json-fields.ts'
import { openRemakeDesk } from './remake-desk.ts'

/** Remakes that come to nothing. */

let desk: Awaited<ReturnType<typeof openRemakeDesk>>
beforeAll(async () => {
  desk = await openRemakeDesk()
})
afterAll(() => desk?.close())

test('a link that can’t be remade, a cancelled run and a runner that dies all lead back to the link', async () => {
  await desk.choose('영화·드라마')
  await desk.startRun('https://youtu.be/long-film-1?seconds=900')
  await desk.shows('영상이 너무 길어요(900초). 10분 이하만 리메이크할 수 있어요.')

  desk.misbehave({ 'mode_c.extract_subtitles': { stall: true } })
  await desk.startRun('https://youtu.be/night-walk1')
  await desk.choose('취소')
  await desk.page().waitForSelector('input[placeholder="레퍼런스 쇼츠 링크"]')

  await desk.startRun('https://youtu.be/night-walk1')
  await desk.shows('레퍼런스 뜯고 원본')
  const { pid } = recordOf(await desk.desktop('ping', '거기 있나요'))
  desk.misbehave({})
  process.kill(Number(pid), 'SIGKILL')
  await desk.shows('문제가 생겨서 멈췄어요')
})
