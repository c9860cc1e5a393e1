// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press, pressKey, typeInto } from '../kit/mount-for-test.tsx'
import { preferences } from '../kit/saving/preferences.ts'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { styleRenderParams } from './render-params.ts'
import { StyleEditor } from './style-editor.tsx'
import { loadStyleProfile, type StyleProfile, saveStyleProfile } from './style-profile.ts'

const answers = {
  ttsVoices: () => ({ providers: [], default_provider: null }),
  getTtsApiKey: () => null,
  getKeyframeUrl: (path: string) => `media:${path}`,
}

let mounted: MountedForTest | undefined
beforeEach(() => {
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 270, 480))
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockReturnValue()
})
afterEach(async () => {
  await mounted?.unmount()
  vi.restoreAllMocks()
})

async function open(member: string, layer: string, more: Parameters<typeof createDesktopDouble>[0] = {}) {
  const service = createDesktopDouble({ ...answers, ...more })
  mounted = await mountForTest(<StyleEditor member={member} locked={false} />, service.desktop)
  await press(findByText('button', '바꾸기'))
  await select(layer)
  return service
}

const select = (layer: string) => press(findByText('nav b', layer))
const stored = () => loadStyleProfile('zorrow')

/** How the preview shows a part: place and size in per cent of the frame, and the colour of its first letters. */
function shown(name: string) {
  const part = findByText('button', name)
  const text = part.querySelector<HTMLElement>('[style*="--size"]')
  const [x, y] = ['--x', '--y'].map((property) => Number.parseFloat(part.style.getPropertyValue(property)))
  return { x, y, size: Number(text?.style.getPropertyValue('--size')), color: text?.style.color }
}

const rgb = (color: readonly number[]) => `rgb(${color.map((part) => Math.round(part * 255)).join(' ')})`

function drag(part: HTMLElement, right: number, down: number, button = 0) {
  return act(async () => {
    const event = (type: string, x: number, y: number) =>
      part.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: x, clientY: y, button, pointerId: 1 }))
    event('pointerdown', 100, 100)
    event('pointermove', 100 + right, 100 + down)
    event('pointerup', 100 + right, 100 + down)
  })
}

it('shows the video as an export will ask for it, also after every part was moved and changed', async () => {
  const given: Partial<StyleProfile> = {
    bottomOn: true,
    bottomText: '구독',
    logoPath: '/logo.png',
    flipHorizontal: true,
  }
  saveStyleProfile({ ...stored(), ...given }, 'zorrow')
  await open('zorrow', '음성·나레이션 자막')
  await typeInto(findByText('input', '크기'), '7')
  await select('화면 반전·줌')
  await typeInto(findByText('input', '줌인 비율'), '180')
  await select('레터박스')
  await typeInto(findByText('input', '위'), '30')
  const names = {
    title: '상단문구 — 끌어서 옮기기',
    mid: '음성·나레이션 자막 — 끌어서 옮기기',
    screen: '화면 텍스트 — 끌어서 옮기기',
    bottom: '하단문구 — 끌어서 옮기기',
    logo: '로고 — 끌어서 옮기기, 화살표 키로 조금씩',
  }
  for (const name of Object.values(names)) await drag(findByText('button', name), 54, -24)

  const sent = styleRenderParams(stored())
  const { final_cut_title: title, final_cut_mid: mid, final_cut_screen: screen, final_cut_bottom: bottom } = sent
  expect([title, mid, screen, bottom].map((text) => [text?.x_pct, text?.pos_pct])).toEqual([
    [70, 4],
    [70, 67],
    [70, 25],
    [70, 25],
  ])
  const titleSize = (title.size_pt * 6 * 100) / 1920
  expect(shown(names.title)).toMatchObject({ x: title.x_pct, y: title.pos_pct, color: rgb(title.color1) })
  expect(shown(names.title).size).toBeCloseTo(titleSize)
  for (const [name, text] of [
    [names.mid, mid],
    [names.screen, screen],
    [names.bottom, bottom],
  ] as const) {
    if (!text) throw new Error(`${name} is not sent`)
    const { size, ...rest } = shown(name)
    expect(rest).toEqual({ x: text.x_pct, y: text.pos_pct, color: rgb(text.color) })
    expect(size).toBeCloseTo(text.size_pct)
  }
  expect(shown(names.logo)).toMatchObject({ x: sent.final_cut_logo_x, y: sent.final_cut_logo_pos })
  const picture = document.querySelector<HTMLElement>('figure img')
  expect(picture?.style.transform).toBe('scale(-1.8, 1.8)')
  expect([sent.final_cut_zoom, sent.final_cut_flip, sent.final_cut_letterbox]).toEqual([1.8, true, [30, 22, 0, 0]])
  expect(document.querySelector('figure [style*="inset: 30% 0% 22% 0%"]')).not.toBeNull()

  await drag(findByText('button', names.title), 50, 50, 2)
  expect(stored().titleXPct).toBe(70)
})

it('keeps what the user does while a logo is being prepared', async () => {
  let finish: (answer: object) => void = () => {}
  await open('zorrow', '로고 및 이미지', {
    stylePrepareImage: () =>
      new Promise((resolve, reject) => {
        finish = (answer) => ('path' in answer ? resolve(answer) : reject(answer))
      }),
    styleClipboardImage: () => '/pasted.png',
  })
  const cutOut = () => press(findByText('button', '누끼 따기'))
  await press(findByText('button', '📋 붙여넣기 (Ctrl+V)'))
  await cutOut()
  await typeInto(findByText('input', '크기'), '22')
  await act(async () => finish({ path: '/cut.png' }))
  expect(stored()).toMatchObject({ logoPath: '/cut.png', logoScalePct: 22 })

  await cutOut()
  await press(findByText('button', '빼기'))
  await act(async () => finish({ path: '/again.png' }))
  expect(stored().logoPath).toBeNull()

  await press(findByText('button', '📋 붙여넣기 (Ctrl+V)'))
  await cutOut()
  await act(async () => finish(new Error("Error invoking remote method 'x': Error: 배경을 못 뺐어요")))
  expect(document.querySelector('[role="alert"]')?.textContent).toBe('배경을 못 뺐어요')
  expect(stored().logoPath).toBe('/pasted.png')
  expect(findByText('button', '누끼 따기')).toHaveProperty('disabled', false)
})

it('takes a pasted picture for the open layer, and leaves text to its field', async () => {
  const { calls } = await open('shoppd2', '로고 및 이미지', { styleClipboardImage: () => '/pasted.png' })
  const paste = (text: string, target: HTMLElement) =>
    act(async () => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text', text)
      target.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
    })
  const pasted = () => calls.filter(([name]) => name === 'styleClipboardImage').length
  const channel = findByText('label', '채널 이름').querySelector('input') ?? document.body
  await paste('신사들', channel)
  expect(pasted()).toBe(0)
  await paste('', channel)
  expect(loadStyleProfile('shoppd2').logoPath).toBe('/pasted.png')
  await select('레터박스')
  await paste('', document.body)
  expect(preferences.read('stylecard.ref.shoppd2')).toBe('{"path":"/pasted.png","opacity":50}')
  await select('효과음')
  await paste('', document.body)
  expect(pasted()).toBe(2)
  await pressKey('Escape')
  await paste('', document.body)
  expect([pasted(), document.querySelector('[role="dialog"]')]).toEqual([2, null])
})

it('cannot be opened while a video is made, but stays usable when it was open', async () => {
  await open('zorrow', '편집 모드')
  await mounted?.render(<StyleEditor member="zorrow" locked={true} />)
  await press(document.querySelectorAll<HTMLElement>('[type="radio"]')[1] ?? document.body)
  expect(stored().deliverTo).toBe('premiere')
  await pressKey('Escape')
  expect(findByText('button', '제작 중 🔒')).toHaveProperty('disabled', true)
})

it.each([
  ['issuepd', true],
  ['zorrow', false],
])('draws the bands that an export of %s has although they are switched off: %s', async (member, drawn) => {
  saveStyleProfile({ ...loadStyleProfile(member), letterbox: false }, member)
  await open(member, '레터박스')
  expect(document.querySelector('figure [style*="inset"]') !== null).toBe(drawn)
})
