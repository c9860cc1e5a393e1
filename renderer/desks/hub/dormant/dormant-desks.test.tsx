// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import { findByText, press, typeInto } from '../../../kit/mount-for-test.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import MonitorDeskPage from './monitor-desk.tsx'
import ReferenceDeskPage from './reference-desk.tsx'

let desk: Awaited<ReturnType<typeof openDeskForTests>>
afterEach(() => desk.close())

const card = { tag: '드라마', views: '120만', likes: '3만', hot: 88, chips: ['반전'] }

/** A member who collects references, which nobody on the staff does. */
function Collector({ desk: given }: { readonly desk: DeskViewModel }) {
  const refCards = [{ ...card, title: '골목의 반전', fav: true }]
  return <ReferenceDeskPage desk={{ ...given, persona: { ...given.persona, refCards, refPeek: refCards } }} />
}

it('hands a reference on from its drawer', async () => {
  desk = await openDeskForTests('kivra', Collector, {})
  expect(desk.text()).toContain('딱 한 가지만 — 참고할 링크를 넣어주세요')
  await act(async () => desk.context.patch('kivra', { stage: 'archive' }))
  expect(desk.text()).toContain('떡상 후보 1건')
  await press(findByText('button', '▶드라마★골목의 반전▶ 120만 ♥ 3만 떡상 88반전'))
  expect(document.body.textContent).toContain('Tembry 작가 분석 요약')
  await press(findByText('button', 'Merrit PD에게 넘기기바이럴 숏폼으로 만들기→'))
  expect(desk.context.state()).toMatchObject({
    member: 'merrit',
    received: { merrit: { note: 'Tembry 작가 레퍼런스 · 골목의 반전' } },
  })
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

it('says why a channel can’t be registered or checked', async () => {
  desk = await openDeskForTests('kivra', MonitorDeskPage, {
    monitorAddChannel: () => ({ status: 'already_exists', channel: { title: '하늘' } }),
  })
  await typeInto(findByText('input', '모니터할 채널'), '@haneul')
  await press(findByText('button', '＋ 추가'))
  expect(desk.text()).toContain('이미 등록된 채널입니다: 하늘')
  await press(findByText('button', '→'))
  expect(desk.text()).toContain('먼저 채널을 등록해 주세요.')
  await act(async () => desk.context.patch('kivra', { stage: 'dashboard' }))
  expect(desk.text()).toContain('이 칸에는 아직 항목이 없어요.')
})
