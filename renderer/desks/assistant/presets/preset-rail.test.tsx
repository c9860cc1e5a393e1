// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { GuidelineCheck } from '../../../../common/assistant/guideline-edits.ts'
import {
  findByText,
  type MountedForTest,
  mountForTest,
  press,
  pressKey,
  typeInto,
} from '../../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { PresetRail } from './preset-rail.tsx'
import { presetsStore } from './preset-store.ts'
import { makeProductionPreset } from './production-preset.ts'

const edit = { id: 'e', at: 1, why: '더 세게', changes: [{ old: '놀라운 장면', new: '더 놀라운 장면' }] }
let mounted: MountedForTest
let check: Promise<unknown>
const onNote = vi.fn()

beforeEach(async () => {
  const make = (id: string, name: string, edits = [edit]) => ({ ...makeProductionPreset({ name, edits }, 1), id })
  presetsStore.set({
    presets: [make('a', '하나'), make('b', '둘', []), make('c', '셋', [])],
    trash: [],
    activePresetId: 'b',
    presetSync: 'local',
  })
  const { desktop } = createDesktopDouble({ pobbinView: () => check })
  const context = { bridge: desktop, timers: { now: () => 2 } }
  mounted = await mountForTest(<PresetRail context={context} edition="korea" onNote={onNote} />, desktop)
})
afterEach(async () => {
  await mounted.unmount()
  presetsStore.reset()
})

const names = () => presetsStore.get().presets.map(({ name }) => name)
const text = () => document.body.textContent

it('chooses, renames and sorts the presets', async () => {
  await press(findByText('button', '하나'))
  expect(presetsStore.get().activePresetId).toBe('a')
  const rename = async (from: string, to: string, key: string) => {
    findByText('button', from).focus()
    await pressKey('F2')
    await typeInto(findByText('input', '프리셋 이름'), to)
    findByText('input', '프리셋 이름').focus()
    await pressKey(key)
  }
  await rename('하나', '첫째', 'Enter')
  await rename('둘', '둘째', 'Escape')
  await rename('셋', ' ', 'Enter')
  expect(names()).toEqual(['첫째', '둘', '셋'])

  const drag = (name: string, type: string) =>
    act(async () => findByText('button', name).dispatchEvent(new Event(type, { bubbles: true, cancelable: true })))
  await drag('셋', 'dragstart')
  await drag('첫째', 'dragover')
  await drag('첫째', 'drop')
  expect(names()).toEqual(['셋', '첫째', '둘'])
})

it('asks twice before it deletes, brings back, and keeps the last one', async () => {
  const remove = async (name: string) => {
    await press(findByText('button', `${name} 삭제`))
    expect(text()).toContain(`「${name}」 휴지통으로 보낼까요?`)
    await press(findByText('button', '네'))
    await press(findByText('button', '확실히 삭제'))
  }
  await remove('둘')
  await remove('하나')
  expect([names(), presetsStore.get().activePresetId]).toEqual([['셋'], 'c'])
  await remove('셋')
  expect(onNote).toHaveBeenCalledWith(expect.stringContaining('최소 하나는 있어야 해요'))
  await press(findByText('button', '🗑 휴지통 2 ▼'))
  expect(text()).toContain('하나5일')
  await press(findByText('button', '복원'))
  expect(names()).toEqual(['셋', '하나'])
})

it('shows what a preset remembers, and takes it back', async () => {
  const answer = (result: GuidelineCheck) => Promise.resolve({ ok: true, result })
  const guideline = '더 놀라운 장면으로 연다.'
  const problems = ['한 곳을 못 찾았어요']
  check = answer({ text: guideline, results: [{ id: 'e', status: 'partial', problems, pieces: [] }] })
  await press(findByText('button', '기억 1'))
  for (const part of ['「더 세게」', '일부만 얹힘', '한 곳을 못 찾았어요']) expect(text()).toContain(part)
  await press(findByText('button', '지침서 전체 보기 ▼'))
  expect(document.querySelector('mark')?.textContent).toBe('더 놀라운 장면')
  check = Promise.resolve({ ok: false })
  await press(findByText('button', '되돌리기'))
  expect(text()).toContain('그 대목을 고치기 전으로 되돌릴까요?')
  await press(findByText('button', '되돌리기'))
  expect(presetsStore.get().presets[0]?.edits).toEqual([])
  expect(text()).toContain('지침서를 불러오지 못했어요')
})
