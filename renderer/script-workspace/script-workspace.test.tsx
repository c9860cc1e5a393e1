// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { ReferenceExtract, ScriptVariants } from '../../common/production/remake-script.ts'
import { ConfirmProvider } from '../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press, pressKey } from '../kit/mount-for-test.tsx'
import { openScriptForTests } from './script-for-tests.ts'
import { ScriptWorkspace } from './script-workspace.tsx'
import type { WorkspaceHost } from './workspace-host.ts'

const variantOf = (index: number) => ({
  index,
  top_text: `${index}안 상단`,
  screen_texts: [],
  segments: [
    { timecode: '00:00', text: `[NA] ${index}안 첫 줄` },
    { timecode: '00:05', text: `${index}안 둘째 줄` },
  ],
})
const scripts: ScriptVariants = { variants: [variantOf(1), variantOf(2)], titles: [], raw: '' }

const newExtract = (): ReferenceExtract => ({
  style_id: 'movie_drama',
  title: '제목',
  top_text: '레퍼런스 상단',
  screen_texts: [],
  raw: '',
  analysis: '',
  segments: [
    { timecode: '00:00:00', text: '참고 첫 줄', kind: 'na' },
    { timecode: '00:00:05', text: '참고 둘째 줄', kind: '' },
  ],
})

let mounted: MountedForTest | null = null
afterEach(() => mounted?.unmount())

async function open(member: string, host: Partial<WorkspaceHost> = {}) {
  const onTo = vi.fn()
  const { session, desktop } = openScriptForTests({
    member,
    extract: newExtract(),
    host: { onTo, ...host },
    answers: { modeCGenerateScripts: () => scripts },
  })
  const workspace = (
    <ConfirmProvider>
      <ScriptWorkspace session={session} />
    </ConfirmProvider>
  )
  mounted = await mountForTest(workspace, desktop)
  return { onTo }
}

const button = (text: string) => press(findByText('button', text))
const finalScript = () =>
  [...document.querySelectorAll<HTMLTextAreaElement>('[aria-label$="최종 대본"]')].map(({ value }) => value)
const undo = () => pressKey('ㅋ', { code: 'KeyZ', ctrlKey: true })

it('puts a script together from the reference and the proposals, and confirms it', async () => {
  const onConfirmDraft = vi.fn()
  const { onTo } = await open('issuepd', { onConfirmDraft })
  await button('00:00참고 첫 줄')
  expect(finalScript()).toEqual(['참고 첫 줄'])
  await button('✦ 대본 생성')
  await button('대본 2')
  await button('전부 담기')
  expect(finalScript()).toEqual(['2안 첫 줄', '2안 둘째 줄'])
  await button('대본 확정 →')
  expect(onTo).toHaveBeenCalledWith('export')
  expect(onConfirmDraft).toHaveBeenCalledWith({
    topText: '2안 상단',
    lines: [
      { text: '2안 첫 줄', sec: 0 },
      { text: '2안 둘째 줄', sec: 5 },
    ],
  })
})

it('replaces the line of a chosen slot, and leaves undoing in a text box to the text box', async () => {
  await open('merrit')
  await button('00:05참고 둘째 줄')
  await press(findByText('button[aria-pressed]', '00:05'))
  await button('00:00참고 첫 줄')
  expect(finalScript()).toEqual(['참고 첫 줄'])
  const box = document.querySelector<HTMLTextAreaElement>('[aria-label$="최종 대본"]')
  await act(async () => box?.focus())
  await undo()
  expect(finalScript()).toEqual(['참고 첫 줄'])
  await act(async () => box?.blur())
  await undo()
  expect(finalScript()).toEqual(['참고 둘째 줄'])
})

it('forgets the chosen slot when lines come in before it', async () => {
  await open('issuepd')
  await press(findByText('button[aria-pressed]', '00:05'))
  await button('이 사이에 줄 추가')
  expect(document.querySelector('[aria-pressed="true"]')).toBe(null)
})

it('holds the board back until the user says how to go on without the original', async () => {
  await open('zorrow')
  const columns = () => document.querySelectorAll('[data-zr="top"]').length
  expect(columns()).toBe(0)
  await button('원본 없이 진행 →')
  expect(columns()).toBeGreaterThan(0)
  expect(document.body.textContent).toContain('원본을 못 찾았어요')
  expect(document.body.textContent).not.toContain('오른쪽 버튼')
  // Nobody has a project here, so nothing is called saved.
  expect(document.body.textContent).not.toContain('저장됨')
})
