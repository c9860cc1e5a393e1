// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { AccountSession } from '../../../common/account/account-session.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { findByText, type MountedForTest, mountForTest, press, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { SettingsModal } from './settings-modal.tsx'

let mounted: MountedForTest | undefined
afterEach(async () => {
  await mounted?.unmount()
  runAccountResets()
})

const session: AccountSession = {
  status: 'valid',
  email: 'a@example.com',
  profile: { nickname: '민아', company_name: null, company_slogan: null, avatar_url: null, logo_url: null },
  role: null,
  badges: [],
  permissions: [],
  device_id: 'd',
  update_feed_url: null,
}
const oldKey = `AI${'za'}Sy-old-form`

async function openSettings(
  answers: Parameters<typeof createDesktopDouble>[0] = {},
  given: Partial<Parameters<typeof SettingsModal>[0]> = {},
) {
  const keys = new Map<string, string | null>()
  const handle = (id: string) => (keys.get(id) ? `tlw-saved-key:${id}` : null)
  const service = createDesktopDouble({
    getGeminiApiKey: () => handle('gemini'),
    setGeminiApiKey: (key) => void keys.set('gemini', key),
    getYoutubeDataApiKey: () => handle('youtube'),
    getAnthropicApiKey: () => handle('anthropic'),
    getTtsApiKey: handle,
    setTtsApiKey: (id, key) => void keys.set(id, key),
    getLongformProfile: () => null,
    ...answers,
  })
  const shown = { open: true, onClose: () => undefined, session, onSessionChange: () => undefined, ...given }
  mounted = await mountForTest(<SettingsModal {...shown} />, service.desktop)
  await act(() => import('./settings-sections.tsx').then(() => undefined))
  return { ...service, keys }
}
const section = (title: string) => findByText('section', title)
const buttonIn = (title: string, label: string) => {
  const found = [...section(title).querySelectorAll('button')].filter((button) => button.textContent === label)
  const last = found.at(-1)
  if (!last) throw new Error(`no button ${label}`)
  return last
}

it('stores its own Gemini key, and none that Google stops taking', async () => {
  const { keys, calls } = await openSettings()
  await typeInto(findByText('input', '제미나이 API 키'), oldKey)
  expect(buttonIn('Gemini API 키', '저장').disabled).toBe(true)
  expect(section('Gemini API 키').textContent).toContain('✗ 지원이 끝난 예전 형식')
  await typeInto(findByText('input', '제미나이 API 키'), ' new ')
  await press(buttonIn('Gemini API 키', '저장'))
  expect(keys.get('gemini')).toBe('new')
  expect(section('Gemini API 키').textContent).toContain('저장됐어요')
  expect(calls.some(([name]) => name === 'verifyApiKey' || name === 'setLongformGeminiKey')).toBe(false)
})

it('keeps every field of the channel’s profile that it does not show', async () => {
  const stored: JsonRecord = { channelName: '옛 이름', voiceId: '', logoPath: 'C:\\logo.png', fromTheFuture: 1 }
  const saved: unknown[] = []
  const news: unknown[] = []
  const stop = onAppEvent(appEvents.longformProfileChanged, () => void news.push('changed'))
  await openSettings({
    getLongformProfile: () => stored,
    setLongformProfile: (profile, id) => void saved.push({ id, profile }),
  })
  const name = section('Marlo PD 채널 설정').querySelectorAll('input')[1]
  expect(name?.value).toBe('옛 이름')
  if (name) await typeInto(name, ' 새 이름 ')
  await press(buttonIn('Marlo PD 채널 설정', '저장'))
  const voice = { voiceId: 'clone:MEL-OR', voiceProvider: 'local' }
  expect(saved).toEqual([
    { id: 'marlo', profile: expect.objectContaining({ ...stored, ...voice, channelName: '새 이름' }) },
  ])
  expect(news).toEqual(['changed'])
  stop()
})

it('closes its own question before itself, and shows the profile only to whom it belongs', async () => {
  const closed: string[] = []
  const profile = { ...session.profile, avatar_url: 'https://example.com/a.png' }
  await openSettings({}, { session: { ...session, profile }, onClose: () => void closed.push('settings') })
  await press(findByText('button', '대표 이미지 삭제'))
  await pressKey('Escape')
  expect([document.querySelector('[role=alertdialog]'), closed]).toEqual([null, []])
  await pressKey('Escape')
  expect(closed).toEqual(['settings'])
  await mounted?.unmount()
  await openSettings({}, { session: { ...session, status: 'none' } })
  expect(document.body.textContent).not.toContain('닉네임')
})

it('leads to the section that was asked for', async () => {
  await openSettings({}, { highlightKey: 'longform' })
  expect(section('Marlo PD 채널 설정').parentElement?.className).toContain('highlighted')
  expect(section('Gemini API 키').parentElement?.className).toBe('')
})
