// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { readFoundScenes } from '../../../common/issue/issue-records.ts'
import { patchStore } from '../../../common/store.ts'
import { AccountPreference } from '../../kit/account/account-preference.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { handOff } from '../../office/actions/hand-off.ts'
import { typedAt } from '../../office/state/typed-link.ts'
import { typedForShort } from '../../retelling/link/typed-for-short.ts'
import { requestExport } from '../../retelling/making/request-export.ts'
import { leaveShort, startOver } from '../../retelling/making/start-over.ts'
import { made, openShortDesk } from '../../retelling/shorts-for-tests.ts'
import { loadStyleProfile, saveStyleProfile } from '../../style-editor/style-profile.ts'
import {
  findSceneCandidates,
  pickOwnSceneFile,
  placeSceneCandidate,
  redoSceneUnit,
  searchScenes,
} from './scenes/scene-work.ts'
import { shoppingKinds } from './shopping-kind.ts'

const { shoppd, shoppd2 } = shoppingKinds

const scene = (index: number, path: string | null) => ({
  index,
  lines: [index + 1],
  kind: 'product',
  subject: '쿠키',
  alts: 1,
  pick: path && { kind: path.endsWith('.png') ? 'ai' : 'image', path, credit: '가게' },
})
const foundScenes = (...paths: readonly (string | null)[]) =>
  readFoundScenes({ units: paths.map((path, index) => scene(index, path)), look: '밝게', warnings: ['기사가 적어요'] })
const paths = (desk: ReturnType<typeof openShortDesk>) => desk.board().scenes?.map(({ pick }) => pick?.path ?? null)

async function openSceneDesk(...given: Parameters<typeof openShortDesk>) {
  const desk = openShortDesk(...given)
  await desk.prepare('쿠키')
  await desk.confirm('첫 줄', '둘째 줄')
  await desk.hand.answer('shoppingScenes', foundScenes('/1.jpg', null))
  return desk
}

it('changes one scene at a time, and says what went wrong with it', async () => {
  const desk = await openSceneDesk(shoppd, { issuePickMedia: () => ['/own/쿠키.mp4'] })
  const { context, board, side, hand, asked, close } = desk
  const next = redoSceneUnit(context, shoppd, 0, 'next')
  await redoSceneUnit(context, shoppd, 1, 'ai')
  expect([side().changingScene, asked('shoppingScenes').length]).toEqual([0, 2])
  await hand.answer('shoppingScenes', foundScenes('/2.jpg', '/other.jpg'))
  await next
  expect([paths(desk), board().scenesChanged, board().warnScenes]).toEqual([['/2.jpg', null], true, ['기사가 적어요']])
  const drawn = redoSceneUnit(context, shoppd, 1, 'ai')
  await hand.fail('shoppingScenes', '그림 서버가 쉬는 중이에요.')
  await drawn
  expect(board().warnScenes.at(-1)).toBe('2번 장면 다시 하기가 실패했어요 — 그림 서버가 쉬는 중이에요.')
  await pickOwnSceneFile(context, shoppd.desk, 1)
  expect(board().scenes?.[1]).toMatchObject({
    note: '직접 넣은 파일',
    pick: { kind: 'video', key: 'file:/own/쿠키.mp4' },
  })
  close()
})

it('puts what the user has found into the chosen scene', async () => {
  const desk = await openSceneDesk(shoppd)
  const { context, side, hand, asked, close } = desk
  const found = (...keys: readonly string[]) => readFoundScenes({ found: keys.map((key) => ({ key })) })
  const search = async (...keys: readonly string[]) => {
    const searching = findSceneCandidates(context, shoppd.desk, ' 쿠키  공장 ')
    await hand.answer('shoppingScenes', found(...keys))
    return searching
  }
  expect([await search('a', 'b'), await search('c', 'a'), await search()]).toEqual([true, true, false])
  expect(asked('shoppingScenes').at(-1)?.redo).toEqual({ unit: 0, action: 'find', query: '쿠키 공장' })
  expect([side().foundScenes.map(({ key }) => key), side().sceneMessage]).toEqual([
    ['c', 'a', 'b'],
    '「쿠키 공장」로 찾은 영상·사진이 없어요 — 다른 말로 찾아 보세요.',
  ])
  await placeSceneCandidate(context, shoppd, 'a')
  expect(side().sceneMessage).toContain('넣을 장면을 아래에서 먼저 눌러 골라 주세요')
  patchStore(shoppd.desk.side, { scene: 1 })
  const refused = placeSceneCandidate(context, shoppd, 'a')
  await hand.fail('shoppingScenes', '이 사이트가 막았어요.')
  await refused
  expect([side().foundScenes.length, side().sceneMessage]).toEqual([
    3,
    '2번 장면에 넣지 못했어요 — 이 사이트가 막았어요.',
  ])
  const placed = placeSceneCandidate(context, shoppd, 'a')
  await hand.answer('shoppingScenes', foundScenes('/1.jpg', '/a.jpg'))
  await placed
  expect([paths(desk), side().foundScenes.map(({ key }) => key)]).toEqual([
    ['/1.jpg', '/a.jpg'],
    ['c', 'b'],
  ])
  close()
})

it('keeps the scenes until new ones have come, and drops a change that was asked for before', async () => {
  const desk = await openSceneDesk(shoppd)
  const { context, hand, board, close } = desk
  const { script } = board()
  void redoSceneUnit(context, shoppd, 0, 'ai')
  if (script) void searchScenes(context, shoppd, script)
  await hand.answer('shoppingScenes', foundScenes('/late.jpg', '/late.jpg'))
  expect(paths(desk)).toEqual(['/1.jpg', null])
  await hand.fail('shoppingScenes', '검색 서버가 막혔어요.')
  expect([paths(desk), board().error]).toEqual([['/1.jpg', null], '검색 서버가 막혔어요.'])
  close()
})

it('searches again for a script that was mended, but asks before the user’s own scenes go', async () => {
  const answers = [null, 'keep', 'search']
  const picked = { issuePickMedia: () => ['/own/쿠키.mp4'] }
  const desk = await openSceneDesk(shoppd, picked, { choose: () => answers.shift() ?? null })
  const { context, board, hand, asked, confirm, close } = desk
  const lines = () => board().scenes?.map((one) => one.lines)
  await pickOwnSceneFile(context, shoppd.desk, 1)
  await confirm('첫 줄', '둘째 줄!')
  expect([asked('shoppingScenes').length, board().script?.lines[1]?.text]).toEqual([1, '둘째 줄'])
  await confirm('첫 줄', '새 줄', '둘째 줄')
  expect([asked('shoppingScenes').length, lines()]).toEqual([1, [[1, 2], [3]]])
  await confirm('둘째 줄')
  expect(lines()).toEqual([[1]])
  await hand.answer('shoppingScenes', foundScenes('/9.jpg'))
  expect([asked('shoppingScenes').length, paths(desk)]).toEqual([2, ['/9.jpg']])
  await confirm('셋째 줄')
  expect([asked('shoppingScenes').length, answers]).toEqual([3, []])
  close()
})

it('throws away nothing that no project keeps without a question, and lets a new link wait', async () => {
  const answers = [false, true]
  const desk = await openSceneDesk(shoppd, {}, { confirm: () => answers.shift() ?? false })
  const { context, board, settled, close } = desk
  handOff(context, 'shoppd', '', 'https://youtu.be/handed')
  await settled()
  expect([board().script?.title, board().url]).toEqual(['제목', 'https://youtu.be/쿠키'])
  await leaveShort(context, shoppd.desk)
  expect([board().script, typedAt('shoppd'), answers]).toEqual([null, 'https://youtu.be/handed', []])
  close()
})

it('keeps each account’s short on this computer', async () => {
  enterAccount('user-a')
  const first = await openSceneDesk(shoppd)
  await first.timers.advance(1_000)
  const { extract } = first.board()
  enterAccount('user-b')
  first.leave()
  const second = openShortDesk(shoppd)
  expect([second.board().card, second.board().url]).toEqual([null, ''])
  second.leave()
  enterAccount('user-a')
  const again = openShortDesk(shoppd)
  expect([paths(again), again.board().script?.title, again.board().extract]).toEqual([
    ['/1.jpg', null],
    '제목',
    extract,
  ])
  again.close()
})

it.each([
  ['a bare desk', { url: 'https://youtu.be/typed', addText: '쿠키' }, '쿠키'],
  ['a short', { url: 'https://youtu.be/a', addText: '쿠키', nextUrl: 'https://youtu.be/typed', card: {} }, ''],
])('has in its fields what an earlier version kept with %s', (_, board, addText) => {
  new AccountPreference('kestrelby:short-board:shoppd').writeJson({ board })
  const { close } = openShortDesk(shoppd)
  expect(typedForShort('shoppd')).toEqual({ url: 'https://youtu.be/typed', addText })
  close()
})

it('says once what was cut off, with its link and words in their fields', async () => {
  const facts = { url: 'https://youtu.be/a', addText: '쿠키 공장', mode: 'reference', allowsLong: false } as const
  const order = { id: 'run-cut-12345678', kind: 'shortReading', member: 'shoppd', startedAt: 1, facts } as const
  const { board, close } = openShortDesk(shoppd, { ordersLeft: () => [{ order, isCutOff: true }] })
  await expect.poll(() => board().error).toContain('다시 눌러 주세요')
  expect(typedForShort('shoppd')).toEqual({ url: facts.url, addText: facts.addText })
  close()
})

it('asks for no consent before the next short, unless the last one was changed since it was made', async () => {
  const desk = await openSceneDesk(shoppd, {}, { confirm: () => false })
  const { context, questions, hand, settled, board, close } = desk
  void requestExport(context, shoppd)
  await settled()
  await hand.answer('issueExport', made)
  patchStore(shoppd.desk.board, { scenesChanged: true })
  await leaveShort(context, shoppd.desk)
  expect([board().card !== null, questions.length]).toEqual([true, 1])
  patchStore(shoppd.desk.board, { scenesChanged: false })
  await leaveShort(context, shoppd.desk)
  expect([board().card, questions.length, typedAt('shoppd')]).toEqual([null, 1, ''])
  close()
})

it('makes the short with its scenes, and again after one was changed', async () => {
  const answers = [null]
  const desk = await openSceneDesk(shoppd, {}, { choose: () => answers.pop() ?? null })
  const { context, board, hand, asked, settled, confirm, close } = desk
  const make = async () => {
    void requestExport(context, shoppd)
    await settled()
    await hand.answer('issueExport', made)
  }
  await make()
  expect(asked('issueExport')[0]).toMatchObject({ family: 'shopping', scene_plan: [{ lines: [1], path: '/1.jpg' }] })
  const changed = redoSceneUnit(context, shoppd, 1, 'next')
  await hand.answer('shoppingScenes', foundScenes('/1.jpg', '/2.jpg'))
  await changed
  expect(board().scenesChanged).toBe(true)
  await make()
  expect([board().scenesChanged, asked('issueExport')[1]?.scene_plan]).toMatchObject([false, [{}, { path: '/2.jpg' }]])
  // What was chosen, and perhaps drawn for money, isn't searched anew for one mended line.
  await confirm('첫 줄', '새 줄')
  expect([answers, asked('shoppingScenes').length]).toEqual([[], 2])
  close()
})

it('lets both desks work at once, the second one in its article frame', async () => {
  saveStyleProfile({ ...loadStyleProfile('shoppd2'), channelName: ' 쿠키  일보 ' }, 'shoppd2')
  const second = await openSceneDesk(shoppd2)
  const first = openShortDesk(shoppd)
  await first.prepare('비누')
  await first.confirm('비누 이야기')
  void requestExport(second.context, shoppd2)
  await second.settled()
  expect([first.stage(), second.stage()]).toEqual(['scenes', 'exporting'])
  const news = (job_id: string, percent: number) => ({ job_id, stage: '', percent, detail: '' })
  first.emit('onProgress', news('shopping_scenes', 40))
  first.emit('onProgress', news('shopping2_export', 90))
  expect([first, second].map(({ stage }) => stage())).toEqual(['scenes', 'exporting'])
  expect(shoppd.desk.progress.get()?.percent).toBe(40)
  startOver(first.context, shoppd.desk)
  await second.hand.answer('issueExport', made)
  expect([second.board().result, first.board().result]).toEqual([made, null])
  expect(first.asked('shoppingScenes')[0]).not.toHaveProperty('member')
  expect(second.asked('shoppingScenes')[0]).toMatchObject({ member: 'shoppd2' })
  expect(second.asked('issueExport')[0]).toMatchObject({
    member: 'shoppd2',
    style: { final_cut_frame: 'article', final_cut_channel: '쿠키 일보' },
  })
  first.close()
  second.close()
})
