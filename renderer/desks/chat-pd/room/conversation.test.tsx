// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { readLongformResult } from '../../../../common/longform/longform-result.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { patchStore } from '../../../../common/store.ts'
import { runAccountResets } from '../../../kit/account/account-resets.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { updateChatPdSession } from '../chat-pd-session.ts'
import { Conversation } from './conversation.tsx'

let desk: Awaited<ReturnType<typeof openDeskForTests>>
beforeEach(async () => {
  runAccountResets()
  desk = await openDeskForTests(chatPd, () => <Conversation editor="capcut" />, {})
})
afterEach(() => desk.close())

it('calls a voice that costs money neither free nor done while it speaks', async () => {
  const { store } = profileKeepers.kembo
  const speakWith = (voiceProvider: string) =>
    patchStore(store, { profile: { ...store.get().profile, voiceProvider, voiceId: 'a' } })
  await act(async () => {
    ledgerBook.addPieceUsd(chatPd, 0.5)
    speakWith('elevenlabs')
    updateChatPdSession({ phase: 'assembling' })
  })
  expect(desk.text()).toContain('대본 약 675원 · 목소리 계산 중')
  await act(async () => speakWith('local'))
  expect(desk.text()).toContain('대본 약 675원 · 목소리 무료')
})

it('bills a piece that was changed with all that its voices have cost, as its figures say', async () => {
  await act(async () => {
    ledgerBook.addPieceUsd(chatPd, 0.5)
    ledgerBook.addPieceTtsUsd(chatPd, 0.1)
    ledgerBook.addPieceTtsUsd(chatPd, 0.02)
    const result = readLongformResult({ invoice: { ttsSynthChars: 90, ttsUsd: 0.02 } })
    updateChatPdSession({ phase: 'done', result, msgs: [{ who: 'pd', text: '정산서 여기요.', panel: 'invoice' }] })
  })
  expect(desk.text()).toContain('목소리 합성약 162원')
  expect(desk.text()).toContain('합계약 837원')
  // Google's keys may be free of charge; the chat PD writes with Claude's.
  expect(desk.mounted.container.querySelector('[title*="클로드 단가"]')).not.toBeNull()
})
