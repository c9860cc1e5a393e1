import { expect, it } from 'vitest'
import { isMemberBusy, isMemberBusyOrMatching, isProducing } from './member-busy.ts'
import { initialMemberState, type MemberProductionState, resetMemberState } from './member-state.ts'

const extract = { style_id: '', title: '', top_text: '', segments: [], screen_texts: [], raw: '', analysis: '' }
const member = (state: Partial<MemberProductionState>) => ({ ...initialMemberState('zorrow'), ...state })

it('starts a desk over with its reference and choices, and with nothing running', () => {
  const worked = member({
    stage: 'compose',
    exp: { install: { phase: 'exporting', pct: 40 } },
    srcUrl: 'https://youtu.be/a',
    extract,
    remakeSrt: '/a.srt',
    origMode: 'library',
    origMatching: true,
    prewarm: 'warming',
    rmProjectId: 'p1',
    lfPhase: 'done',
    findPhase: 'done',
  })
  const reset = resetMemberState('zorrow', worked)
  expect(reset).toEqual(
    member({ srcUrl: worked.srcUrl, extract, remakeSrt: worked.remakeSrt, origMode: worked.origMode }),
  )
  expect(reset.extract).toBe(extract)
  expect(isMemberBusyOrMatching(reset)).toBe(false)
})

it.each([
  [
    'composing, with a finished export',
    { stage: 'compose', exp: { capcut: { phase: 'done', pct: 100 } } },
    null,
    false,
  ],
  ['exporting', { stage: 'compose', exp: { capcut: { phase: 'exporting', pct: 1 } } }, null, true],
  ['a finished longform elsewhere too', { lfPhase: 'done' }, 'done', false],
  ['work elsewhere', { lfPhase: 'done' }, 'running', true],
  ['writing a longform', { lfPhase: 'writing' }, null, true],
  ['searching', { stage: 'searching' }, null, true],
] as const)('knows work when it sees it: %s', (_case, state, elsewhere, busy) => {
  expect(isMemberBusy(member(state), elsewhere)).toBe(busy)
})

it('counts scripts that are being written and originals that are being matched', () => {
  expect(isProducing(undefined)).toBe(false)
  expect(isProducing(member({ stage: 'compose', extract }), (pending) => pending === extract)).toBe(true)
  expect(isMemberBusy(member({ origRematch: true }))).toBe(false)
  expect(isMemberBusyOrMatching(member({ origRematch: true }))).toBe(true)
})
