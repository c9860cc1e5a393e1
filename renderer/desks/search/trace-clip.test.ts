// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { archiveManager } from '../../../common/staff/desk-roles.ts'
import { answersByHand } from '../../office/actions/answers-by-hand-for-tests.ts'
import { openOfficeForTests } from '../../office/actions/office-for-tests.ts'
import { typeAt } from '../../office/state/typed-link.ts'
import { matchOf, pieceOf } from '../../production/matching/search-results-for-tests.ts'
import { findWork, searchClip, showLastAnswer } from './trace-clip.ts'

const found = matchOf([pieceOf([0, 8])], { found_by: 'visual' })
const nothing = matchOf([], { verdict: 'none' })

function openArchive() {
  const hand = answersByHand(['searchByFile', 'searchVisualByFile', 'searchByUrl', 'modeCFindOriginal'])
  const office = openOfficeForTests(hand.answers)
  office.actions.select('nolwen')
  return { ...office, hand, work: () => office.context.member('nolwen') }
}

it('looks for the picked file by sound, then by picture', async () => {
  const { actions, context, hand, work } = openArchive()
  context.patch('nolwen', { searchFile: '/clips/a.mp4', findPhase: 'done', findResult: '어느 예능 3화' })
  actions.setTyped('https://youtu.be/a')
  void searchClip(context, 'nolwen')
  expect(work()).toMatchObject({
    searchQuery: { name: 'a.mp4', kind: 'file' },
    searchPhase: 'audio',
    findPhase: 'idle',
  })
  context.patch('nolwen', { pct: 80 })
  await hand.answer('searchByFile', nothing)
  expect(work()).toMatchObject({ stage: 'searching', searchPhase: 'visual', pct: 0 })
  await hand.answer('searchVisualByFile', found)
  expect(work()).toMatchObject({ stage: 'result', pct: 100, searchResult: found, searchFoundBy: 'visual' })
  expect(context.runs.isRunning('nolwen')).toBe(false)
})

it.each([
  ['cancelled by user', { stage: 'input', searchError: null }],
  ['색인을 못 읽었어요', { stage: 'result', searchError: '색인을 못 읽었어요' }],
])('ends with "%s"', async (message, shown) => {
  const { context, hand, work } = openArchive()
  context.patch('nolwen', { searchFile: '/clips/a.mp4' })
  void searchClip(context, 'nolwen')
  await hand.fail('searchByFile', '소리가 없어요')
  await hand.fail('searchVisualByFile', message)
  expect(work()).toMatchObject({ ...shown, pct: 0, searchPhase: null })
})

it('answers the last question where a clip is from, and leaves no search hanging', async () => {
  const { actions, context, hand, work, calls } = openArchive()
  actions.setTyped('https://youtu.be/a')
  void searchClip(context, 'nolwen')
  void findWork(context, 'https://youtu.be/a', '')
  expect(work()).toMatchObject({ stage: 'input', findPhase: 'finding' })
  void findWork(context, 'https://youtu.be/b', '대본')
  await hand.answer('searchByUrl', nothing)
  expect(calls.filter(([name]) => name === 'searchVisualByUrl')).toEqual([])
  await hand.answer('modeCFindOriginal', { text: '첫 답' })
  expect(work()).toMatchObject({ findPhase: 'finding', findUrl: 'https://youtu.be/b', searchResult: null })
  await hand.answer('modeCFindOriginal', { text: ' ' })
  expect(work()).toMatchObject({
    findPhase: 'error',
    findError: '결과가 비어 있어요 — 잠시 후 다시 시도해 주세요.',
  })
})

it('still knows its last answer after a reload, as long as the link stands there', async () => {
  const first = openArchive()
  first.actions.setTyped('https://youtu.be/a')
  void findWork(first.context, 'https://youtu.be/a', '')
  await first.hand.answer('modeCFindOriginal', { text: '어느 예능 3화' })
  const reload = (link: string) => {
    typeAt(archiveManager, link)
    const { context, work } = openArchive()
    showLastAnswer(context)
    return work()
  }
  expect(reload('https://youtu.be/a')).toMatchObject({ findPhase: 'done', findResult: '어느 예능 3화' })
  expect(reload('').findPhase).toBe('idle')
})

it('asks nobody for an answer that no account would keep', async () => {
  const { context, work, calls } = openArchive()
  const session = () => ({ ...context.session(), status: 'none' as const })
  await findWork({ ...context, session }, 'https://youtu.be/a', '')
  expect(work()).toMatchObject({ findPhase: 'error', findError: '로그인하면 직원들이 일을 시작할 수 있어요.' })
  expect(calls).toEqual([])
})
