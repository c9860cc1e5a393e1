// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it } from 'vitest'
import { recordOf } from '../../../common/json-fields.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { blobToDataUrl } from '../../kit/data-url.ts'
import { findByText, press, typeInto } from '../../kit/mount-for-test.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { openDeskForTests } from '../../office/shell/desk-for-tests.tsx'
import SecretaryScreen from './secretary-screen.tsx'

type Desk = Awaited<ReturnType<typeof openDeskForTests>>
let desk: Desk
afterEach(async () => {
  await desk.close()
})

const field = () => document.querySelector<HTMLInputElement>('input') as HTMLInputElement
const send = async (text: string) => {
  await typeInto(field(), text)
  await press(findByText('button', '보내기'))
}
const asked = () => desk.calls.filter(([name]) => name === 'assistantChat').map(([, request]) => recordOf(request))

it('answers what she knows without the service, and everything else with it, also while the user is elsewhere', async () => {
  const answer = Promise.withResolvers<{ text: string }>()
  const answers = { monitorGetMatches: () => ({ matches: [], newCount: 0 }), assistantChat: () => answer.promise }
  desk = await openDeskForTests('orrin', SecretaryScreen, answers)
  await send('조직도 보여 줘')
  expect(desk.text()).toContain('기획 · 리서치팀')
  await send('이 앱은 뭐야?')
  expect(desk.text()).toContain('가상 제작 오피스')
  expect(asked()).toEqual([])

  await send('오늘 뭐 할까?')
  expect(desk.text()).toContain('생각 중이에요')
  expect(findByText('button', '답변 작성 중')).toHaveProperty('disabled', true)
  const [{ persona, vars } = {}] = asked()
  const { boss, roster, turns } = recordOf(vars)
  expect([persona, boss]).toEqual(['concierge', expect.any(String)])
  expect(roster).toContain(`- Merrit PD (${staffById('merrit').feat}): 조회수 터지는 바이럴 쇼츠로 말아드려요.`)
  expect(String(roster)).not.toContain(staffById('orrin').feat)
  expect(turns).toMatchObject([{ role: 'user' }, { role: 'model' }, {}, {}, { role: 'user', text: '오늘 뭐 할까?' }])

  await desk.close()
  await act(async () => answer.resolve({ text: ' **쇼츠** 하나 어때요? ' }))
  desk = await openDeskForTests('orrin', SecretaryScreen, answers)
  expect(desk.text()).toContain('쇼츠 하나 어때요?')
  expect(desk.text()).not.toContain('생각 중이에요')
  // The opening lines are not played again.
  expect(desk.text()).toContain('자, 오늘은 뭐부터 해볼까요?')
})

it('keeps what is typed while the user is elsewhere', async () => {
  const open = () =>
    openDeskForTests('orrin', SecretaryScreen, { monitorGetMatches: () => ({ matches: [], newCount: 0 }) })
  desk = await open()
  await typeInto(field(), '아직 안 보낸 말')
  await desk.close()
  desk = await open()
  expect(field().value).toBe('아직 안 보낸 말')
  await typeInto(field(), '')
})

it('takes a pasted picture along, and keeps the size of the letters', async () => {
  desk = await openDeskForTests('orrin', SecretaryScreen, {
    monitorGetMatches: () => Promise.reject(new Error('away')),
    assistantChat: () => Promise.reject(new Error('chat_failed: 지금은 답할 수 없어요.')),
  })
  const picture = new File(['x'], 'a.png', { type: 'image/png' })
  const items = [
    { type: 'text/plain', getAsFile: () => null },
    { type: 'image/png', getAsFile: () => picture },
  ]
  const paste = Object.assign(new Event('paste', { bubbles: true, cancelable: true }), { clipboardData: { items } })
  await act(async () => {
    field().dispatchEvent(paste)
    // Takes as long as the screen's own reading.
    await blobToDataUrl(picture)
  })
  expect(desk.text()).toContain('이미지 첨부됨')
  expect(paste.defaultPrevented).toBe(true)
  await send('조직도')
  const turn = recordOf((recordOf(asked()[0]?.vars).turns as unknown[]).at(-1))
  expect(turn).toEqual({ role: 'user', text: '조직도', image: { mime: 'image/png', data: btoa('x') } })
  await expect.poll(() => desk.text()).toContain('지금은 답할 수 없어요.')

  await press(findByText('button', '글자 크게'))
  expect(preferences.read('orrin.chatFont')).toBe('14')
})
