import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { openOffice } from './open-office.ts'

/** Shorts about products, on both desks at once. */

let desk: Awaited<ReturnType<typeof openOffice>>
beforeAll(async () => {
  desk = await openOffice()
})
afterAll(() => desk?.close())

const goTo = async (member: string) => {
  await (await desk.page().waitForSelector(`::-p-text(${member})`))?.click()
}

test('two shorts are made side by side, and one again with another scene', async () => {
  await desk.choose('쇼핑')
  for (const member of ['Tobrin PD', 'Tobrin2 PD']) {
    await goTo(member)
    await desk.typeInto('잘된 쇼핑 쇼츠 링크', 'https://youtu.be/cookie-1')
    await desk.choose('제작 시작 →')
    await desk.shows('레퍼런스 읽고 소재 뽑는 중')
  }
  for (const member of ['Tobrin PD', 'Tobrin2 PD']) {
    await goTo(member)
    await desk.choose('✦ 대본 생성')
    await desk.choose('전부 담기')
    await desk.choose('대본 확정 →')
    await desk.shows('장면 콕 집는 중이에요')
  }
  for (const member of ['Tobrin PD', 'Tobrin2 PD']) {
    await goTo(member)
    await desk.choose('제작하기 →')
    await desk.shows('캡컷으로 내보내는 중이에요')
  }
  await until(() => expect(desk.draftFolders()).toHaveLength(2))

  await goTo('Tobrin PD')
  await desk.choose('장면 바꾸기')
  expect(await desk.text()).toContain('빈 장면 1')
  await desk.choose('4번 장면')
  await desk.choose('AI 로 그리기')
  await desk.shows('AI 그림 2')
  // A new drawing is what the short is made again for, also after a look at the other desk.
  await goTo('Tobrin2 PD')
  await goTo('Tobrin PD')
  await desk.choose('바꾼 장면으로 다시 만들기')
  await until(() => expect(desk.draftFolders()).toHaveLength(3))
  await desk.shows('캡컷에 걸어뒀어요')
  expect(await desk.text()).not.toContain('바꾼 장면으로 다시 만들기')
})

test('a short that no project keeps is still there after a reload and a restart, and is paid for once', async () => {
  const reload = async () => {
    await desk.page().reload()
    await desk.choose('쇼핑')
  }
  // It is made, so nobody is asked.
  await desk.choose('처음으로')
  await desk.typeInto('잘된 쇼핑 쇼츠 링크', 'https://youtu.be/cookie-2')
  await reload()
  await desk.choose('제작 시작 →')
  await desk.shows('✦ 대본 생성')
  await desk.kill()
  await desk.choose('쇼핑')
  await desk.choose('✦ 대본 생성')
  await desk.choose('전부 담기')
  await desk.shows('✓ 저장됨')
  await desk.restart()
  await desk.choose('쇼핑')
  await desk.choose('대본 확정 →')
  await desk.shows('장면 콕 집는 중이에요')
  await reload()
  await desk.shows('자료조사 끝')

  await desk.choose('제작하기 →')
  await desk.shows('캡컷으로 내보내는 중이에요')
  await reload()
  await desk.shows('캡컷에 걸어뒀어요')
  expect(desk.draftFolders()).toHaveLength(4)
})
