// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { TasteMemoryOp } from '../../../../common/longform/taste-memory.ts'
import { findByText, mountForTest, press, typeInto } from '../../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { TasteSkills } from './taste-skills.tsx'

it('never writes a new skill over the one that has its name', async () => {
  const sent: TasteMemoryOp[] = []
  // push returns the new length, so this records the op and resolves to true, which the component
  // takes as written down.
  const onOp = async (op: TasteMemoryOp) => sent.push(op) > 0
  const skills = [{ name: 'Short', body: '8분 안팎', active: true }]
  const mounted = await mountForTest(<TasteSkills skills={skills} onOp={onOp} />, createDesktopDouble({}).desktop)
  const field = (label: string) => document.querySelector<HTMLElement>(`[aria-label="${label}"]`) ?? expect.fail()
  await press(findByText('button', '+ 새 스킬'))
  // The other case and the trailing space still count as the name 'Short'. The body is filled in
  // next, so that the clash of names is the one reason left for the save button to be disabled.
  await typeInto(field('스킬 이름'), 'short ')
  await typeInto(field('스킬 내용'), '다른 글')
  expect(findByText('button', '저장 · 켜 두기')).toHaveProperty('disabled', true)
  await typeInto(field('스킬 이름'), '감동판')
  await press(findByText('button', '저장 · 켜 두기'))
  expect(sent).toEqual([{ kind: 'saveSkill', name: '감동판', body: '다른 글', active: true }])
  await mounted.unmount()
})

it('keeps a skill that is being written when the notes are closed, and one that could not be written down', async () => {
  const open = () => mountForTest(<TasteSkills skills={[]} onOp={async () => false} />, createDesktopDouble({}).desktop)
  const first = await open()
  await press(findByText('button', '+ 새 스킬'))
  await typeInto(findByText('input', '스킬 이름'), '감동판')
  await first.unmount()
  const second = await open()
  // Nobody presses the button for a new skill after this second mount. The editor is there only if
  // the draft outlived the first unmount, name included.
  await typeInto(findByText('textarea', '스킬 내용'), '눈물 포인트 셋')
  // onOp resolves to false here, so the draft is cleared on the press and must be put back after
  // the answer.
  await press(findByText('button', '저장 · 켜 두기'))
  expect(findByText('textarea', '스킬 내용')).toHaveProperty('value', '눈물 포인트 셋')
  expect(findByText('input', '스킬 이름')).toHaveProperty('value', '감동판')
  await second.unmount()
})
