import { expect, it } from 'vitest'
import { staffRoster } from '../../../common/staff/staff-roster.ts'
import { desks } from '../desks.ts'
import { openDepartment } from '../state/department.ts'
import { initialMemberState, type MemberProductionState } from '../state/member-state.ts'
import { buildDeskViewModel } from './desk-view-model.ts'

function desk(member: string, work: Partial<MemberProductionState> = {}, tab = '') {
  const members = { [member]: { ...initialMemberState(member), ...work } }
  const { copy, screens } = openDepartment(tab)
  return buildDeskViewModel({ member, members, typed: '', received: {} }, desks, copy, screens)
}

it('shows the secretary for an id that nobody has', () => {
  const vm = desk('nobody')
  expect([vm.member, vm.persona.name, vm.kind]).toEqual(['nobody', 'Orrin 비서', 'concierge'])
})

it('has a desk for everybody', () => {
  for (const entry of staffRoster) {
    const vm = desk(entry.id)
    expect([vm.persona.name, vm.coachStatus]).toEqual([entry.name, '대기 중'])
  }
})

it.each([
  ['a shorts desk at work, which no step names', 'merrit', 'analyzing', ['ahead', 'ahead', 'ahead'], '작업 중…'],
  ['the archive at work', 'nolwen', 'searching', ['passed', 'current', 'ahead'], '작업 중…'],
  ['a script to be confirmed', 'zorrow', 'compose', ['passed', 'current', 'ahead'], '대표님 확인 대기'],
] as const)('knows where the work stands: %s', (_case, member, stage, states, status) => {
  const vm = desk(member, { stage })
  expect(vm.stepper.map((step) => step.state)).toEqual(states)
  expect(vm.coachStatus).toBe(status)
})

it('speaks of a video that was handed over beside its own link alone', () => {
  const received = { zorrow: { note: '첫 장면', link: 'https://youtu.be/aaaaaaaaaaa' } }
  const noteBeside = (typed: string) =>
    buildDeskViewModel({ member: 'zorrow', members: {}, typed, received }, desks).received
  expect(noteBeside('https://www.youtube.com/watch?v=aaaaaaaaaaa')).toBe('첫 장면')
  expect([noteBeside(''), noteBeside('https://youtu.be/bbbbbbbbbbb')]).toEqual(['', ''])
})

it('lets the open tab say what a member does there', () => {
  const vm = desk('hotclip', {}, 'movie')
  expect([vm.kind, vm.persona.feat, vm.persona.name]).toEqual(['rights', '영드채널 빅데이터 분석실', 'Dovane 스카우터'])
  expect(vm.coachLine).toMatch(/^오래 버틴 소재부터/)
  expect(desk('hadric', {}, 'edu')).toMatchObject({ kind: 'manual', persona: { hideCoachPanel: true } })
})

it.each([
  ['zorrow', 0, '원본 영상 받아오는 중…'],
  ['marlo', 61, '자막 뜨고 대사 정리 중…'],
  ['merrit', 88, '컷 구성 준비 중…'],
  ['nolwen', 10, '오디오 지문으로 원본 찾는 중…'],
])('says what %s does at %d%% when nobody else does', (member, pct, text) => {
  expect(desk(member, { pct }).procDetail).toBe(text)
  expect(desk(member, { pct, procDetail: '3/12 받는 중' }).procDetail).toBe('3/12 받는 중')
})
