// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defaultLongformProfile, type LongformProfile } from '../../../common/longform/longform-profile.ts'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { LongformStyleDialog } from './longform-style-dialog.tsx'
import type { StyleLayerId } from './style-layers.ts'

let mounted: MountedForTest
beforeEach(() => vi.useFakeTimers())
afterEach(async () => {
  await mounted.unmount()
  vi.useRealTimers()
})

async function open(initialLayer: StyleLayerId, changes: Partial<LongformProfile> = {}, isStored = true) {
  const saved: Partial<LongformProfile>[] = []
  const double = createDesktopDouble({
    longformPasteLogo: () => '/logos/pasted.png',
    getKeyframeUrl: () => 'kestrelby-media://a/keyframe.png',
  })
  const dialog = (profile: LongformProfile) => (
    <LongformStyleDialog
      who="Marlo PD"
      kept={{ profile, saved: isStored, isRefused: false, loaded: true }}
      saveProfile={async (patch) => void saved.push(patch)}
      voiceList={null}
      voiceLabel={null}
      note={null}
      onClose={() => undefined}
      prep={{ node: null, summary: '', ok: true }}
      initialLayer={initialLayer}
    />
  )
  mounted = await mountForTest(dialog({ ...defaultLongformProfile, ...changes }), double.desktop)
  return { saved }
}

const shown = () => document.body.textContent ?? ''

function paste(target: Element, text: string): Promise<void> {
  const event = new Event('paste', { bubbles: true })
  Object.assign(event, { clipboardData: { getData: () => text } })
  return act(async () => void target.dispatchEvent(event))
}

it('keeps what is usual as unset, so that a better default reaches everybody', async () => {
  const { saved } = await open('sub', { targetMinutes: 50, subtitleColor: 'red' })
  expect(shown()).toContain('40분 — 나레이션 332~384줄로 써요')
  expect(shown()).toContain('#FFFFFF (기본)')
  await press(findByText('button', '12분'))
  await press(findByText('button', '15분'))
  await press(findByText('button', '나레이션 자막 색 흰색'))
  await press(findByText('button', '육성 자막 색 하늘'))
  expect(saved).toEqual([
    { targetMinutes: null },
    { targetMinutes: 15 },
    { subtitleColor: null },
    { voiceSubtitleColor: '#7CD4FF' },
  ])
})

it('stores a name once the typing stops, and at once when the dialog goes', async () => {
  const { saved } = await open('name', { channelName: '사랑방' })
  const field = document.querySelector<HTMLElement>('input[placeholder="예: 한국 사랑방"]') ?? expect.fail()
  await typeInto(field, '사랑방 ')
  await act(() => vi.advanceTimersByTimeAsync(600))
  expect(saved).toEqual([])
  await typeInto(field, '사랑방 둘')
  expect(shown()).toContain('입력 중 — 손을 떼면 저장돼요')
  await mounted.render(null)
  expect(saved).toEqual([{ channelName: '사랑방 둘', personaName: '' }])
})

it('takes a pasted picture as the logo, and leaves text to its field', async () => {
  const { saved } = await open('name')
  const field = document.querySelector('input[placeholder="예: 미소"]') ?? expect.fail()
  await paste(field, '미소')
  expect(saved).toEqual([])
  await paste(field, '')
  expect(saved).toMatchObject([{ logoPath: '/logos/pasted.png' }])
})

it('calls nothing stored before there is a profile', async () => {
  await open('name', {}, false)
  expect(shown()).toContain('아직 저장한 채널이 없어요 — 바꾸면 바로 저장돼요')
})
