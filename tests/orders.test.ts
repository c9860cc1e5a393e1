import { readdirSync } from 'node:fs'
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
]

let office: Office
beforeAll(async () => {
  office = await openRemakeDesk()
})
afterAll(() => office?.close())

/** Orders everything, each held back by the runner. */
async function orderAll(fault: object): Promise<void> {
  office.misbehave(Object.fromEntries(rows.map(({ method }) => [method, fault])))
  for (const { visit, order, method } of rows) {
    await visit(office)
    await order(office)
    await until(() => expect(office.callsOf(method)).toBe(1))
  }
}

async function expectAll(text: (row: OrderRow) => string | RegExp): Promise<void> {
  for (const row of rows) {
    await row.visit(office)
    await office.shows(text(row))
  }
}

const nothingIsOpen = () => until(() => expect(readdirSync(path.join(office.home, 'user-data', 'orders'))).toEqual([]))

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
