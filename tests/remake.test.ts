import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { recordOf } from '../common/json-fields.ts'
import { until } from './application.ts'
import { playedFiles } from './capcut-draft.ts'
import { openRemakeDesk } from './remake-desk.ts'

/** A remake as a person makes it, from the link to the draft in CapCut, and the next day. */

let desk: Awaited<ReturnType<typeof openRemakeDesk>>
beforeAll(async () => {
  desk = await openRemakeDesk()
})
afterAll(() => desk?.close())

test('a short becomes a script and a draft in CapCut, though the runner dies while looking for its original', async () => {
  await desk.choose('영화·드라마')
  desk.misbehave({ 'search.query_url': { stall: true } })
  await desk.startRun('https://youtu.be/night-walk1')
  await desk.page().waitForSelector('::-p-aria([name="✦ 대본 생성"])')
  const { pid } = recordOf(await desk.desktop('ping', '거기 있나요'))
  desk.misbehave({})
  process.kill(Number(pid), 'SIGKILL')
  await desk.shows('원본 찾음')
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  await until(async () => expect(await desk.finalScript()).toHaveLength(5))
  desk.misbehave({ 'mode_c.remake_install': { stall: true } })
  await desk.choose('대본 확정 →')
  await desk.choose('멈추기')
  await desk.shows('캡컷로 보낼 준비가 됐어요')
  desk.misbehave({})
  await desk.choose('캡컷로 내보내기 →')
  await desk.shows('캡컷에 걸어뒀어요')

  const [draft = ''] = desk.draftFolders()
  // The work folder may be cleared: a draft in CapCut plays files of its own.
  expect(playedFiles(draft)).toContain(path.join(draft, 'media', path.basename(desk.film)))

  await (await desk.page().waitForSelector('textarea[aria-label="녹음할 문장"]'))?.type('한 줄이 모자라요.')
  await desk.choose('음성 만들기')
  await desk.shows('✓ 1개 저장했어요')
})

test('tomorrow the script is where it was left, and a change can still be taken back', async () => {
  await desk.choose('‹ 대본 확인으로')
  await desk.shows('🎙 추가 녹음')
  const [first = '', ...rest] = await desk.finalScript()
  const line = await desk.page().waitForSelector('textarea[aria-label$="최종 대본"]')
  await line?.click()
  await desk.page().keyboard.press('End')
  await desk.page().keyboard.type(' 그날')
  await desk.shows('✓ 저장됨')
  await desk.page().keyboard.type(' 밤')
  // The service process ends by force before it is asked to save that; by then the browser has it.
  await desk.page().waitForFunction(`Object.values(localStorage).some((text) => text.includes(' 그날 밤'))`)
  await desk.kill()
  await desk.choose('영화·드라마')
  await (await desk.page().waitForSelector('::-p-text(night-walk1 영상)'))?.click()
  await desk.choose('그래도 열기')
  await until(async () => expect(await desk.finalScript()).toEqual([`${first} 그날 밤`, ...rest]))
  await desk.choose('비우기')
  expect(await desk.finalScript()).toEqual([])
  await desk.choose('되돌리기')
  expect(await desk.finalScript()).toEqual([`${first} 그날 밤`, ...rest])
})

test('a few more lines are recorded the next day, and told in the corner when nobody looks at the remake', async () => {
  const corner = (words: string) =>
    until(async () => expect(await desk.page().$eval('body', (body) => body.innerText)).toContain(words))
  const lines = async () => (await desk.page().waitForSelector('textarea[aria-label="녹음할 문장"]')) ?? expect.fail()
  const record = async (line: string) => {
    await (await lines()).type(line)
    await desk.choose('음성 만들기')
    await until(() => expect(desk.callsOf('tts.render_lines')).toBe(1))
    await desk.hasLongOrder()
  }
  const reopen = async () => {
    await desk.choose('영화·드라마')
    await (await desk.page().waitForSelector('::-p-text(night-walk1 영상)'))?.click()
    await desk.choose('그래도 열기')
    await desk.choose('🎙 추가 녹음')
  }
  desk.misbehave({ 'tts.render_lines': { delayMs: 1_500 } })
  await desk.choose('🎙 추가 녹음')
  await record('한 줄 더.')
  await desk.page().reload()
  await corner('추가 녹음을 마쳤어요')
  expect(desk.callsOf('tts.render_lines')).toBe(1)

  await desk.restart()
  desk.misbehave({ 'tts.render_lines': { stall: true } })
  await reopen()
  await record('또 한 줄.')
  await desk.kill()
  await corner('추가 녹음: 녹음이 끝나기 전에 앱이 꺼진')
  await reopen()
  expect(await (await lines()).evaluate((field) => (field as HTMLTextAreaElement).value)).toBe('또 한 줄.')
})
