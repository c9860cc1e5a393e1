import { copyFileSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { until } from './application.ts'
import { openRemakeDesk } from './remake-desk.ts'

/**
 * What a creator has ordered is made and paid for once, whatever becomes of the page and the application meanwhile. A new
 * kind of order is a row of the table.
 */

type Office = Awaited<ReturnType<typeof openRemakeDesk>>

interface OrderRow {
  readonly name: string
  readonly visit: (office: Office) => Promise<unknown>
  readonly order: (office: Office) => Promise<unknown>
  /** Makes room for the next order where something was made. */
  readonly startOver?: (office: Office) => Promise<unknown>
  /** What the runner is asked for once. */
  readonly method: string
  /** What the desk shows when it is there. */
  readonly made: string | RegExp
  /** What it says when the application's end has cut it off. */
  readonly cutOff: string | RegExp
  /** Where the user can stop it. */
  readonly stop?: (office: Office) => Promise<unknown>
}

/** By what the sidebar says of the member. */
const openDesk = async ({ page, choose }: Office, tab: string, member: string) => {
  await choose(tab)
  await (await page().waitForSelector(`::-p-text(${member})`))?.click()
}

const rows: readonly OrderRow[] = [
  {
    name: 'a remake that makes itself',
    visit: (office) => openDesk(office, '영화·드라마', '영화·드라마 쇼츠'),
    order: async (office) => {
      await office.typeLink('https://youtu.be/night-walk1')
      await office.choose('프리패스 제작 →')
    },
    method: 'mode_c.extract_subtitles',
    made: '다 걸어뒀어요',
    cutOff: '앱이 꺼지면서 만들던 쇼츠가 멈췄어요',
    startOver: ({ choose }) => choose('‹ 처음부터 다시'),
    stop: ({ choose }) => choose('취소'),
  },
  {
    name: 'the source of a clip',
    visit: (office) => openDesk(office, '영화·드라마', '출처 찾기 · 원본 보관'),
    order: async ({ typeInto, choose }) => {
      await typeInto('https://www', 'https://youtu.be/some-clip')
      await choose('출처(원작) 찾아보기 →')
    },
    method: 'mode_c.find_original',
    made: 'some-clip 영상',
    cutOff: '앱이 꺼지면서 원본 찾기가 멈췄어요',
  },
  {
    name: 'the plot of a film',
    visit: (office) => openDesk(office, '영화·드라마', '작품명으로 쇼츠 8편 기획'),
    order: async ({ page }) => {
      const field = await page().waitForSelector('input[aria-label="작품 이름"]')
      await field?.click({ count: 3 })
      await field?.type('괴물')
      await page().keyboard.press('Enter')
    },
    method: 'plotpd.plot',
    made: '📜 괴물 · 영화 줄거리',
    cutOff: '앱이 꺼지면서 「괴물」 줄거리 가져오기가 멈췄어요',
    stop: ({ choose }) => choose('그만두기'),
  },
  {
    name: 'a recording of the studio',
    visit: async ({ choose }) => {
      await choose('🎙 녹음실')
      await choose('TLW 보이스 우리 소속 성우')
    },
    order: async ({ page, choose }) => {
      await (await page().waitForSelector('textarea[aria-label="단락 1 대본"]'))?.type('첫 단락이에요.')
      await choose('🔊 전체 음성 다운로드')
    },
    method: 'tts.render_lines',
    made: '✓ 전체 음성 — 파일 1개 저장했어요',
    cutOff: '녹음이 끝나기 전에 앱이 꺼진 것 같아요',
    stop: ({ choose }) => choose('■ 중단'),
  },
]

let office: Office
beforeAll(async () => {
  office = await openRemakeDesk()
})
afterAll(() => office?.close())

const openOrders = () => readdirSync(path.join(office.home, 'user-data', 'orders'))

/** Orders everything, each held back by the runner. */
async function orderAll(fault: object): Promise<void> {
  office.misbehave(Object.fromEntries(rows.map(({ method }) => [method, fault])))
  for (const { visit, order, method } of rows) {
    await visit(office)
    await order(office)
    await until(() => expect(office.callsOf(method)).toBe(1))
  }
  // A busy disk takes a moment longer than the runner.
  await until(() => expect(openOrders().length).toBeGreaterThanOrEqual(rows.length))
}

async function expectAll(text: (row: OrderRow) => string | RegExp): Promise<void> {
  for (const row of rows) {
    await row.visit(office)
    await office.shows(text(row))
  }
}

const nothingIsOpen = () => until(() => expect(openOrders()).toEqual([]))

test('goes on through a reload and a broken connection, is there in the end, and was asked for once', async () => {
  await office.page().evaluateOnNewDocument(() => {
    const sockets: WebSocket[] = []
    const Socket = window.WebSocket
    window.WebSocket = class extends Socket {
      constructor(...given: ConstructorParameters<typeof WebSocket>) {
        super(...given)
        sockets.push(this)
      }
    }
    Object.assign(window, { cutConnection: () => sockets.at(-1)?.close() })
  })
  await orderAll({ delayMs: 4_000 })
  await office.page().reload()
  await office.page().waitForSelector('main')
  await office.page().evaluate(() => Reflect.get(window, 'cutConnection')())
  await expectAll(({ made }) => made)
  expect(rows.map(({ method }) => office.callsOf(method))).toEqual(rows.map(() => 1))
  await nothingIsOpen()
  for (const { visit, startOver } of rows) {
    await visit(office)
    await startOver?.(office)
  }
})

test('that the application’s end has cut off is said once', async () => {
  await orderAll({ stall: true })
  await office.kill()
  await expectAll(({ cutOff }) => cutOff)
  await nothingIsOpen()
})

test('that the user has stopped is never spoken of again', async () => {
  const stoppable = rows.filter(({ stop }) => stop)
  await orderAll({ stall: true })
  for (const { visit, stop } of stoppable) {
    await visit(office)
    await stop?.(office)
  }
  await office.restart()
  for (const { visit, cutOff } of stoppable) {
    await visit(office)
    expect(await office.text()).not.toMatch(cutOff)
  }
})

test('of films to be analysed goes on by itself after a restart, each film once', async () => {
  const visit = () => openDesk(office, '영화·드라마', '출처 찾기 · 원본 보관')
  const films = ['one', 'two'].map((name) => path.join(office.home, `${name}.mp4`))
  for (const film of films) copyFileSync(office.film, film)
  office.pickInDialogs(films.join('\n'))
  office.misbehave({ 'search.index': { delayMs: 2_000 } })
  await visit()
  await office.choose('파일 맡기기')
  await office.shows('정리하는 중이에요 — 0/2편')
  await office.page().reload()
  await visit()
  await office.shows('정리하는 중이에요 — 1/2편')
  expect(office.callsOf('search.index')).toBe(2)
  await office.kill()
  await visit()
  await office.shows('분석 완료 — two.mp4')
  expect(office.callsOf('search.index')).toBe(3)
})
