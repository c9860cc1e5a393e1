// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { AccountSession, AccountStatus } from '../common/account/account-session.ts'
import { readLocalVoiceModelStatus } from '../common/speech/voice-catalogue.ts'
import { AppRoot } from './app-root.tsx'
import { ConfirmProvider } from './kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press, pressKey } from './kit/mount-for-test.tsx'
import { createDesktopDouble, type DesktopDouble } from './kit/service/desktop-double.ts'
import { AccountStore } from './shell/account-store.ts'

const session = (status: AccountStatus, email = ''): AccountSession => ({
  status,
  email,
  profile: { nickname: null, company_name: null, company_slogan: null, avatar_url: null, logo_url: null },
  role: null,
  badges: [],
  permissions: [],
  device_id: 'device',
  update_feed_url: null,
  ...(status === 'update_required' ? { download_url: 'https://example.com/new' } : {}),
})

let mounted: MountedForTest
let accounts: AccountStore
let service: DesktopDouble
const signIn = Promise.withResolvers<{ ok: false; message: string }>()

beforeEach(async () => {
  accounts = new AccountStore(() => undefined)
  service = createDesktopDouble({
    searchOpenExternal: () => undefined,
    updaterGetState: () => ({ status: 'unsupported' }),
    accountSignIn: () => signIn.promise,
    ttsLocalStatus: () => readLocalVoiceModelStatus({ engine: true, state: 'ready' }),
  })
  mounted = await mountForTest(
    <ConfirmProvider>
      <AppRoot accounts={accounts} />
    </ConfirmProvider>,
    service.desktop,
  )
})

afterEach(() => mounted.unmount())

const show = async (next: AccountSession) => {
  await act(async () => accounts.replace(next))
  // The working screens are fetched on first use, and so is what asks for left orders.
  await act(() => import('./office/team-workspace.tsx').then(() => undefined))
  await import('./classic/wizard/engine/left-orders.ts')
}
const text = () => mounted.container.textContent

describe('AppRoot', () => {
  it('stays blank until the session is known', () => {
    expect(text()).toBe('')
  })

  it('lets nobody past a demanded update, and opens its page', async () => {
    await show(session('update_required'))
    expect(text()).toContain('업데이트가 필요해요')
    expect(mounted.container.querySelector('[role=status]')).toBeNull()
    await press(findByText('button', '다운로드 페이지 열기'))
    expect(service.calls).toContainEqual(['searchOpenExternal', 'https://example.com/new'])
  })

  it('works without an account and shows why signing in failed', async () => {
    await show(session('none'))
    await press(findByText('button', '로그인'))
    expect(text()).toContain('열린 브라우저에서 로그인해 주세요.')
    await act(async () => signIn.resolve({ ok: false, message: '로그인을 취소했어요.' }))
    expect(text()).toContain('로그인을 취소했어요.')
    await show(session('valid', 'a@example.com'))
    expect(text()).not.toContain('로그인')
  })

  it('opens the hidden screens by key, whatever the keyboard layout', async () => {
    await show(session('valid', 'a@example.com'))
    await pressKey('ㄴ', { code: 'KeyS', ctrlKey: true, altKey: true })
    expect(text()).not.toContain('Spike')
    await pressKey('ㅣ', { code: 'KeyL', metaKey: true, altKey: true })
    await act(() => import('./classic/classic-root.tsx').then(() => undefined))
    expect(text()).toContain('Spike')
  })
})
