import { copyFileSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { defaultLongformProfile } from '../common/longform/longform-profile.ts'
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
  /** Brings the desk to where the order can be given, wherever it stands. */
  readonly prepare?: (office: Office) => Promise<unknown>
  readonly order: (office: Office) => Promise<unknown>
  /** Makes room for the next order where something was made. */
  readonly startOver?: (office: Office) => Promise<unknown>
  /** What the runner is asked for once. */
  readonly method: string
  /** What it has the runner do after that. */
  readonly thenAsks?: readonly string[]
  /** What the desk shows when it is there. */
  readonly made: string | RegExp
  /** What it says when the application's end has cut it off. */
  readonly cutOff: string | RegExp
  /** Where the user can stop it. */
  readonly stop?: (office: Office) => Promise<unknown>
  /** Nobody can sign out meanwhile. */
  readonly holdsAccount?: true
}

/** By what the sidebar says of the member. */
const openDesk = async ({ page, choose }: Office, tab: string, member: string) => {
  await choose(tab)
  // Not by its place, which changes as work ends.
  const entry = await page().waitForSelector(`::-p-text(${member})`)
  await entry?.evaluate((name) => (name as HTMLElement).click())
}

/** A remake by hand, up to its script. */
const readReference = async ({ page, text, choose }: Office, button: string) => {
  for (const back of ['‹ 대본 확인으로', '← 대본 다시', '← 원본 다시']) {
    if ((await text()).includes(back)) await choose(back)
  }
  if ((await text()).includes('예능 쇼츠') && (await text()).includes('원본 영상 고르기')) {
    await (await page().waitForSelector('::-p-text(원본 영상 고르기)'))?.click()
    await (await page().waitForSelector('li button ::-p-text(night-market)'))?.click()
  }
  const field = await page().waitForSelector('main input')
  await field?.click({ count: 3 })
  await field?.type('https://youtu.be/night-walk2')
  await choose(button)
  await page().waitForSelector('::-p-aria([name="되돌리기"])')
}

/** What was made before is asked about first: a vlog's script, and the draft of a film's review. */
let vlogs = 0
let isReviewed = false

const rows: readonly OrderRow[] = [
  {
    name: 'scripts for a reference',
    visit: (office) => openDesk(office, '예능', '예능 쇼츠'),
    prepare: async (office) => {
      await readReference(office, '제작 시작 →')
      await office.shows('원본 찾음')
    },
    order: ({ choose }) => choose('✦ 대본 생성'),
    method: 'mode_c.generate_scripts',
    made: '다시 생성',
    cutOff: '앱이 꺼지면서 대본 쓰기가 멈췄어요',
    stop: ({ choose }) => choose('← 원본 다시'),
  },
  {
    name: 'pictures for a script',
    visit: (office) => openDesk(office, '바이럴 쇼츠', '자막형 쇼츠 제작'),
    prepare: async (office) => {
      await readReference(office, '제작 시작 →')
      await office.choose('전부 담기')
    },
    order: ({ choose }) => choose('대본 확정 →'),
    method: 'merrit.materials',
    made: '넣을 그림',
    cutOff: '앱이 꺼지면서 찾기가 멈췄어요',
    stop: ({ choose }) => choose('처음으로'),
  },
  {
    name: 'the draft of a script',
    visit: (office) => openDesk(office, '영화·드라마', '해외 미드폼 한국화'),
    prepare: async (office) => {
      await readReference(office, '디테일 제작 →')
      await office.shows('원본 찾음')
      await office.choose('✦ 대본 생성')
      await office.choose('전부 담기')
    },
    order: ({ choose }) => choose('대본 확정 →'),
    method: 'mode_c.remake_install',
    made: '캡컷에 걸어뒀어요',
    cutOff: '내보내기가 끝나지 않았어요',
    stop: ({ choose }) => choose('멈추기'),
  },
  {
    name: 'a remake that makes itself',
    visit: (office) => openDesk(office, '영화·드라마', '영화·드라마 쇼츠'),
    order: async (office) => {
      await office.typeLink('https://youtu.be/night-walk1')
      await office.choose('프리패스 제작 →')
    },
    method: 'mode_c.extract_subtitles',
    thenAsks: ['mode_c.generate_scripts', 'mode_c.remake_install'],
    made: '다 걸어뒀어요',
    cutOff: '앱이 꺼지면서 만들던 쇼츠가 멈췄어요',
    startOver: ({ choose }) => choose('‹ 처음부터 다시'),
    stop: ({ choose }) => choose('취소'),
  },
  {
    name: 'the reading for a short about a person',
    visit: ({ choose }) => choose('인물이슈'),
    order: async ({ typeInto, choose }) => {
      await typeInto('잘된 인물 이슈 쇼츠 링크', 'https://youtu.be/person-1?seconds=12')
      await choose('제작 시작 →')
    },
    method: 'issue.prepare',
    made: '✦ 대본 생성',
    cutOff: '레퍼런스를 읽다가 끊겼어요',
    startOver: ({ choose }) => choose('← 링크 다시'),
    stop: ({ choose }) => choose('취소'),
  },
  {
    name: 'the scenes of a short about a product',
    visit: ({ choose }) => choose('쇼핑'),
    prepare: async ({ page, typeInto, choose }) => {
      // One that was cut off lies there still.
      if (await page().$('::-p-text(처음으로)')) return choose('← 대본 다시')
      await typeInto('잘된 쇼핑 쇼츠 링크', 'https://youtu.be/cookie-1?seconds=12')
      for (const step of ['제작 시작 →', '✦ 대본 생성', '전부 담기']) await choose(step)
    },
    order: ({ choose }) => choose('대본 확정 →'),
    method: 'shopping.scenes',
    made: '자료조사 끝',
    cutOff: '자료조사가 멈췄어요',
    startOver: async ({ choose }) => {
      await choose('처음으로')
      await choose('지우고 새로 시작')
    },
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
  {
    name: 'a long video',
    visit: (office) => openDesk(office, '롱폼 해외반응', 'Marlo PD'),
    order: async ({ typeInto, choose }) => {
      vlogs += 1
      await typeInto('https://www.youtube.com/watch', `https://youtu.be/busan-days${vlogs}`)
      await choose('바로 제작!! GO GO →')
    },
    method: 'longform.execute',
    holdsAccount: true,
    made: '드디어 완성',
    cutOff: '앱이 꺼지면서 만들던 영상이 멈췄어요',
    startOver: ({ choose }) => choose('+ 새 영상 또 만들기'),
    stop: ({ choose }) => choose('중단'),
  },
  {
    name: 'a film review',
    visit: (office) => openDesk(office, '영화·드라마', '영화리뷰 롱폼'),
    order: async ({ page, typeInto, choose, text, shows }) => {
      await shows(/← 처음으로|의뢰서 보내기/)
      if ((await text()).includes('← 처음으로')) await choose('← 처음으로')
      await shows('의뢰서 보내기')
      // One that was cut off has left film and link in their fields.
      if ((await text()).includes('＋ 맡긴 원본에서 고르기')) {
        await choose('＋ 맡긴 원본에서 고르기')
        await (await page().waitForSelector('[role="dialog"] li button'))?.click()
        await typeInto('잘된 장면', 'https://youtu.be/best-review')
      }
      await choose('의뢰서 보내기 →')
      if (isReviewed) await choose('새 판으로 만들기')
    },
    method: 'longform.teodin_produce',
    holdsAccount: true,
    made: '초안이 나왔어요',
    cutOff: '앱이 꺼지면서 만들던 리뷰가 멈췄어요',
    startOver: async ({ choose }) => {
      await choose('새 영상 또 만들기')
      isReviewed = true
    },
    stop: async ({ choose }) => {
      await choose('중지하기')
      await choose('그래도 중지')
    },
  },
]

let office: Office
beforeAll(async () => {
  office = await openRemakeDesk()
  const { desktop } = office
  await desktop('setLongformProfile', { ...defaultLongformProfile, voiceId: 'clone:MEL-OR', targetMinutes: 3 }, 'marlo')
  await desktop('setLongformGeminiKey', 'AQ.my-own-key')
  await desktop('setAnthropicApiKey', 'sk-ant-my-own-key')
})
afterAll(() => office?.close())

const openOrders = () => readdirSync(path.join(office.home, 'user-data', 'orders'))

/** Orders everything, each held back by the runner. */
async function orderAll(fault: object, ordered = rows): Promise<void> {
  office.misbehave({})
  for (const { visit, prepare } of ordered) {
    if (!prepare) continue
    await visit(office)
    await prepare(office)
  }
  office.misbehave(Object.fromEntries(ordered.map(({ method }) => [method, fault])))
  for (const { visit, order, method } of ordered) {
    await visit(office)
    const earlier = office.callsOf(method)
    await order(office)
    await until(() => expect(office.callsOf(method)).toBe(earlier + 1))
  }
  // A busy disk takes a moment longer than the runner. What a script has cost lies there, too, until a page has entered it.
  const given = () => openOrders().filter((name) => name.endsWith('.json') && !name.endsWith('-script.json'))
  await until(() => expect(given().length).toBeGreaterThanOrEqual(ordered.length))
}

async function expectAll(text: (row: OrderRow) => string | RegExp, ordered = rows): Promise<void> {
  for (const row of ordered) {
    await row.visit(office)
    await office.shows(text(row))
  }
}

/** Each is on its desk, and was asked for once. Makes room for the next ones. */
async function expectAllMade(ordered = rows): Promise<void> {
  await expectAll(({ made }) => made, ordered)
  const asked = ordered.flatMap(({ method, thenAsks = [] }) => [method, ...thenAsks])
  for (const method of new Set(asked)) {
    expect([method, office.callsOf(method)]).toEqual([method, asked.filter((other) => other === method).length])
  }
  await nothingIsOpen()
  for (const { visit, startOver } of ordered) {
    await visit(office)
    await startOver?.(office)
  }
}

const nothingIsOpen = () => until(() => expect(openOrders()).toEqual([]))

test('goes on through a reload and a broken connection, is there in the end, and was asked for once', async () => {
  await orderAll({ held: true })
  await office.page().reload()
  await office.page().waitForSelector('main')
  await office.cutConnection()
  office.letGo()
  await expectAllMade()
}, 120_000)

test('of an account that leaves is made all the same, and seen by nobody else', async () => {
  const ordered = rows.filter(({ holdsAccount }) => !holdsAccount)
  await orderAll({ held: true }, ordered)
  await office.signIn('bada')
  await office.page().waitForSelector('::-p-text(바다 필름)')
  const atWork = /중이에요/
  for (const { name, visit, made, cutOff } of ordered) {
    await visit(office)
    const text = await office.text()
    expect([name, ...[atWork, made, cutOff].map((words) => text.match(words)?.[0])]).toEqual([
      name,
      undefined,
      undefined,
      undefined,
    ])
  }
  office.letGo()
  await office.signIn('haneul')
  await office.page().waitForSelector('::-p-text(하늘 스튜디오)')
  await expectAllMade(ordered)
}, 120_000)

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

test('of a short that makes itself needs nobody after a failure and a reload either', async () => {
  const visit = () => openDesk(office, '영화·드라마', '영화·드라마 쇼츠')
  const method = 'mode_c.generate_scripts'
  await visit()
  office.misbehave({ [method]: { fail: { message: '서버가 막혔어요' } } })
  await office.typeLink('https://youtu.be/night-walk3')
  await office.choose('프리패스 제작 →')
  await office.shows('서버가 막혔어요')
  office.misbehave({ [method]: { delayMs: 1_500 } })
  await office.choose('다시 시도')
  await until(() => expect(office.callsOf(method)).toBe(1))
  await office.page().reload()
  await visit()
  await office.shows('다 걸어뒀어요')
  expect([method, 'mode_c.remake_install'].map(office.callsOf)).toEqual([1, 1])
  await nothingIsOpen()
  await office.choose('‹ 처음부터 다시')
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
  await until(() => expect(office.callsOf('search.index')).toBe(2))
  await office.kill()
  await visit()
  await office.shows('분석 완료 — two.mp4')
  expect(office.callsOf('search.index')).toBe(3)
})

test('of a plan goes on with its narrations, each written once', async () => {
  const visit = () => openDesk(office, '영화·드라마', '작품명으로 쇼츠 8편 기획')
  const delayMs = 1_500
  office.misbehave({ 'plotpd.scenes': { delayMs }, 'plotpd.narration': { delayMs } })
  await visit()
  await office.choose('명장면형으로 쇼츠 8편 뽑기 →')
  for (const state of ['8편 기획 중', /나레이션 [1-7]\/8/]) {
    await office.shows(state)
    await office.page().reload()
    await visit()
  }
  await office.shows('나레이션 8/8')
  expect(['plotpd.scenes', 'plotpd.narration'].map(office.callsOf)).toEqual([1, 8])
  office.misbehave({ 'plotpd.scenes': { stall: true } })
  await office.choose('스토리형으로 다시 뽑기')
  await until(() => expect(openOrders()).toHaveLength(1))
  await office.kill()
  await visit()
  await office.shows('앱이 꺼지면서 8편 기획이 멈췄어요')
  await office.shows('나레이션 8/8')
})
