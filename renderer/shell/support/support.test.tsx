// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { InquiryResult } from '../../../common/support/inquiry.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { findByText, type MountedForTest, mountForTest, press, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { Support } from './support.tsx'
import { changeInquiry, unsentInquiry } from './unsent-inquiry.ts'

let mounted: MountedForTest | undefined
afterEach(async () => {
  await mounted?.unmount()
  enterAccount('signed-out')
})

const areas = [
  { id: 'office', name: '사무실' },
  { id: 'etc', name: '기타' },
]
const log = ' 하나\n둘\n'

async function openDialog(answers: Parameters<typeof createDesktopDouble>[0] = {}) {
  const service = createDesktopDouble({
    supportUnread: () => 10,
    supportPrepare: () => ({
      screenshot: 'data:image/jpeg;base64,',
      diagnostics: { appVersion: '1.0.0', os: 'Windows 11', info: { 메모리: '16GB' }, log },
    }),
    supportConfig: () => ({ ok: true, areas }),
    supportOpenWeb: () => undefined,
    ...answers,
  })
  mounted = await mountForTest(<Support />, service.desktop)
  await press(findByText('button', '고객지원 — 새 답 10개'))
  return service
}
const text = () => document.body.textContent
const field = (selector: 'input' | 'textarea') =>
  document.querySelector<HTMLInputElement>(selector === 'input' ? 'input[maxlength]' : 'textarea') ?? document.body

it('sends what the user has written and read, and forgets it then', async () => {
  const answer = Promise.withResolvers<InquiryResult>()
  const { calls } = await openDialog({ supportSend: () => answer.promise })
  expect(text()).toContain('9+')
  await press(findByText('button', '보내기'))
  expect(text()).toContain('제목을 적어 주세요.')
  expect(document.activeElement).toBe(field('input'))
  await press(findByText('input', '계정·결제 — 로그인·결제·환불'))
  expect(text()).toContain('계정·결제 문의는 나와 개발자만 볼 수 있어요.')
  await typeInto(field('input'), '제목')
  await typeInto(field('textarea'), '내용')
  expect(text()).toContain('TLW 1.0.0 · 2줄')
  await press(findByText('button', '내용 보기'))
  expect(text()).toContain('앱 1.0.0\nWindows 11\n메모리: 16GB\n\n 하나')
  await press(findByText('input', '지금 앱 화면 사진 함께 보내기'))

  await press(findByText('button', '보내기'))
  await pressKey('Escape')
  expect(text()).toContain('보내는 중…')
  const sent = {
    kind: 'account',
    area: 'etc',
    title: '제목',
    body: '내용',
    withScreenshot: false,
    withDiagnostics: true,
  }
  expect(calls.at(-1)).toEqual(['supportSend', sent])
  await act(async () => answer.resolve({ ok: true, no: 7, extras: 'failed' }))
  expect(text()).toContain('문의를 보냈어요 · #7')
  expect(text()).toContain('화면 사진·기록은 붙이지 못했어요.')
  expect(unsentInquiry()).toMatchObject({ kind: 'bug', title: '' })
})

it('keeps an unsent inquiry for whoever wrote it, and for nobody else', async () => {
  enterAccount('one')
  await openDialog({ supportSend: () => ({ ok: false, reason: 'x', message: '안 돼요', browser: true }) })
  await typeInto(field('input'), '비밀')
  await typeInto(field('textarea'), '내용')
  await press(findByText('button', '보내기'))
  expect(text()).toContain('안 돼요')
  expect(findByText('button', '브라우저에서 이어서 보내기 ↗')).toBeTruthy()
  await press(findByText('button', '닫기'))
  await press(findByText('button', '고객지원 — 새 답 10개'))
  expect(field('input')).toHaveProperty('value', '비밀')
  await act(async () => enterAccount('other'))
  expect(field('input')).toHaveProperty('value', '')
  await act(async () => enterAccount('one'))
  expect(field('input')).toHaveProperty('value', '비밀')
})

it('sends the area that it shows, also for a draft whose area is gone', async () => {
  changeInquiry({ area: 'closed', title: '제목', body: '내용' })
  const { calls } = await openDialog({ supportSend: () => ({ ok: true, no: 1, extras: 'saved' }) })
  expect(document.querySelector('select')?.value).toBe('etc')
  await press(findByText('button', '보내기'))
  expect(calls).toContainEqual(['supportSend', expect.objectContaining({ area: 'etc', title: '제목' })])
})

it('goes on in the browser while the service can’t be reached', async () => {
  const { calls } = await openDialog({
    supportPrepare: () => Promise.reject(new Error('no')),
    supportConfig: () => Promise.reject(new Error('no')),
  })
  expect(text()).toContain('고객지원에 연결하지 못했어요. 다 쓰고 아래 단추를')
  expect(text()).not.toContain('함께 보낼 정보')
  await typeInto(field('input'), '제목')
  await press(findByText('button', '브라우저에서 이어서 보내기 ↗'))
  expect(text()).toContain('내용을 적어 주세요.')
  await typeInto(field('textarea'), '내용')
  await press(findByText('button', '브라우저에서 이어서 보내기 ↗'))
  expect(calls).toContainEqual(['supportOpenWeb', { to: 'new', kind: 'bug', title: '제목', body: '내용' }])
  expect(document.querySelector('[role=dialog]')).toBeNull()
})
