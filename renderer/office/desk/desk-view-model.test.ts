import { expect, it } from 'vitest'
import type { StaffKind } from '../../../common/staff/staff-entry.ts'
import { activeStaff, staffRoster } from '../../../common/staff/staff-roster.ts'
import { referenceFields } from '../../hub/dormant/reference-fields.ts'
import type { DeskActions } from '../actions/desk-actions.ts'
import { openDepartment } from '../state/department.ts'
import { initialMemberState, type MemberProductionState } from '../state/member-state.ts'
import { buildDeskViewModel, type DeskOf, type DeskViewModel } from './desk-view-model.ts'

type Call = readonly [action: string, ...unknown[]]

/** Actions that only write down what they were asked. */
function recordedActions() {
  const calls: Call[] = []
  const actions = new Proxy({} as DeskActions, {
    get:
      (_target, name) =>
      (...args: unknown[]) =>
        calls.push([String(name), ...args]),
  })
  return { calls, actions }
}

function desk(active: string, work: Partial<MemberProductionState> = {}, draft = '', tab = '') {
  const recorded = recordedActions()
  const st = { [active]: { ...initialMemberState(active), ...work } }
  const { copy, screens } = openDepartment(tab)
  return { ...recorded, vm: buildDeskViewModel({ active, st, draft, received: {} }, recorded.actions, copy, screens) }
}

function expectKind<Kind extends StaffKind>(vm: DeskViewModel, kind: Kind): asserts vm is DeskOf<Kind> {
  expect(vm.kind).toBe(kind)
}

it('shows the secretary for an id that nobody has', () => {
  const { vm } = desk('nobody')
  expect([vm.active, vm.cur.name, vm.kind]).toEqual(['nobody', 'Orrin 비서', 'concierge'])
})

it('has a desk for everybody', () => {
  for (const entry of staffRoster) {
    const { vm } = desk(entry.id)
    expect([vm.cur.name, vm.coachStatus]).toEqual([entry.name, '대기 중'])
  }
})

it.each([
  ['a shorts desk at work, which no step names', 'merrit', 'analyzing', ['ahead', 'ahead', 'ahead'], '작업 중…'],
  ['the archive at work', 'nolwen', 'searching', ['passed', 'current', 'ahead'], '작업 중…'],
  ['a script to be confirmed', 'zorrow', 'compose', ['passed', 'current', 'ahead'], '대표님 확인 대기'],
] as const)('knows where the work stands: %s', (_case, member, stage, states, status) => {
  const { vm } = desk(member, { stage })
  expect(vm.stepper.map((step) => step.state)).toEqual(states)
  expect(vm.coachStatus).toBe(status)
})

it('lets the open tab say what a member does there', () => {
  const { vm } = desk('hotclip', {}, '', 'movie')
  expect([vm.kind, vm.cur.feat, vm.cur.name]).toEqual(['rights', '영드채널 빅데이터 분석실', 'Dovane 스카우터'])
  expect(vm.coachLine).toMatch(/^오래 버틴 소재부터/)
  expect(desk('hadric', {}, '', 'edu').vm).toMatchObject({ kind: 'manual', hideCoachPanel: true })
})

it.each([
  ['zorrow', 0, '원본 영상 받아오는 중…'],
  ['marlo', 61, '자막 뜨고 대사 정리 중…'],
  ['merrit', 88, '컷 구성 준비 중…'],
  ['nolwen', 10, '오디오 지문으로 원본 찾는 중…'],
])('says what %s does at %d%% when nobody else does', (member, pct, text) => {
  expect(desk(member, { pct }).vm.procDetail).toBe(text)
  expect(desk(member, { pct, procDetail: '3/12 받는 중' }).vm.procDetail).toBe('3/12 받는 중')
})

it.each([
  [
    'a link to the longform PD',
    'marlo',
    '  HTTPS://youtu.be/a ',
    ['writeLongform', 'marlo', 'HTTPS://youtu.be/a', null, null],
  ],
  ['a folder to the longform PD', 'marlo', '', ['runLongform', 'marlo']],
  ['a link to who works from the archive', 'teodin', 'https://youtu.be/a', ['runLongform', 'teodin']],
  ['a clip to the archive', 'nolwen', 'https://youtu.be/a', ['runSearch', 'nolwen']],
  ['a reference to a remake desk', 'quenna', 'https://youtu.be/a', ['runRemake', 'quenna']],
  ['nothing to the developer', 'hadric', '', undefined],
])('hands on the main button: %s', (_case, member, draft, call) => {
  const { vm, calls } = desk(member, {}, draft)
  vm.onCta()
  expect(calls[0]).toEqual(call)
})

it('offers to make an episode or a video again only where that is possible', () => {
  const restore = { projectId: 'p', title: '', mode: 'view', notice: null, banner: null } as const
  const rest = { sourceMissing: false, writeInterrupted: false, reassembleNote: null, reassembleInstead: false }
  const { vm: viewed } = desk('marlo', {
    lfProjectId: 'p',
    lfRestore: { ...restore, ...rest, pinned: null, imported: false },
  })
  expectKind(viewed, 'longform')
  expect([viewed.rerunLongform, viewed.rerunTeodin]).toEqual([undefined, undefined])
  const { vm: episode } = desk('teodin', { lfProjectId: 'p' })
  expectKind(episode, 'longform')
  expect([typeof episode.rerunLongform, typeof episode.rerunTeodin]).toEqual(['function', 'function'])
})

const piece = {
  video_id: 'v',
  shorts_range: [0, 4],
  original_range: [3725.6, 3729],
  confidence: 1,
  matched_chunks: 1,
  file_path: null,
  file_name: null,
  source_duration_seconds: null,
} as const
const found = { match_coverage: 1, unmatched_ranges: [], found_by: null, duration_ms: 0 }

it('lists what the archive found, the likeliest first', () => {
  const { vm, calls } = desk('nolwen', {
    searchQuery: { kind: 'url', name: ' https://youtu.be/a ' },
    searchResult: {
      ...found,
      verdict: 'tentative',
      segments: [
        { ...piece, source: 'shared', video_title: '', channel_title: '골목 영화관' },
        { ...piece, source: 'private', file_name: '3화.mp4', original_range: [65, 70] },
      ],
    },
  })
  expectKind(vm, 'search')
  expect(vm.searchMatches).toMatchObject([
    { title: '(제목 없음)', channel: '골목 영화관', pill: '공유 채널', tc: '1:02:05', thumbStart: 3725, best: true },
    { title: '3화.mp4', channel: '내 라이브러리', pill: '내 파일', tc: '1:05', best: false },
  ])
  vm.onTraceSource?.()
  expect(calls).toEqual([['runFindOriginal', 'https://youtu.be/a', '']])

  const nothing = { ...found, verdict: 'none', segments: [] } as const
  const { vm: empty } = desk('nolwen', { searchResult: nothing })
  expectKind(empty, 'search')
  expect([empty.searchEmpty, empty.matchCount, empty.onTraceSource]).toEqual([true, 0, undefined])
  const { vm: failed } = desk('nolwen', { searchResult: nothing, searchError: '꺼져 있어요' })
  expectKind(failed, 'search')
  expect(failed.searchEmpty).toBe(false)
})

it('asks the archive in the name of the desk', () => {
  const { vm, calls } = desk('zorrow', { srcUrl: 'https://youtu.be/a' })
  expectKind(vm, 'remake')
  vm.prodFindOriginal()
  expect(calls).toEqual([['findOriginalViaNolwen', 'https://youtu.be/a', '', 'Zorrow PD 원본 찾기 · 리메이크 원본']])
})

it('hands an open reference to those who can make a short like it', () => {
  const { calls, actions } = recordedActions()
  const card = { tag: '드라마', views: '120만', likes: '3만', chips: [] }
  const refCards = [
    { ...card, title: '골목의 반전', hot: 88 },
    { ...card, title: '첫 눈', hot: 87 },
  ]
  const entry = { ...activeStaff('tembry'), refCards, refPeek: [] }
  const fields = (openRef: number) =>
    referenceFields({ member: 'tembry', entry, work: { ...initialMemberState('tembry'), openRef }, actions })
  expect([fields(-1).refOpen, fields(2).refOpen, fields(0).refHot]).toEqual([false, false, 1])
  fields(0).refHandoffs?.[1]?.onClick()
  expect(calls).toEqual([['handoff', 'zorrow', 'Tembry 작가 레퍼런스 · 골목의 반전']])
})
