// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { StorageUsage } from '../../../../common/projects/storage-usage.ts'
import { ConfirmProvider } from '../../../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press } from '../../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { StorageCleanup } from './storage-cleanup.tsx'
import { storageState, type WorkRootInfo } from './storage-state.ts'
import { clearNote, formatStorageSize } from './storage-texts.ts'

const gib = 1024 ** 3
const usage: StorageUsage = {
  busy: false,
  cacheBytes: 0,
  modelBytes: 1_536,
  workDirBytes: 2 * gib,
  workDirCount: 3,
  workRoots: [{ id: 'workspace', label: '작업 폴더', desc: '', path: '/w', bytes: 2 * gib, count: 3 }],
  exportBytes: 10,
  exportCount: 1,
  exportStaleBytes: 0,
  exportStaleCount: 0,
  exportKeepPerKind: 2,
}
const workRoot: WorkRootInfo = {
  root: 'D:\\Tallowin',
  chosen: false,
  defaultRoot: 'C:\\Tallowin',
  defaultSyncedDocuments: null,
  unavailable: null,
  synced: null,
  network: false,
}

const before = storageState.get()
let mounted: MountedForTest | undefined
beforeEach(() => vi.useFakeTimers())
afterEach(async () => {
  await mounted?.unmount()
  mounted = undefined
  storageState.set(before)
  vi.useRealTimers()
})

async function openCard(answers: Parameters<typeof createDesktopDouble>[0]) {
  const double = createDesktopDouble({ storageGetUsage: () => usage, storageGetWorkRoot: () => workRoot, ...answers })
  const card = (
    <ConfirmProvider>
      <StorageCleanup />
    </ConfirmProvider>
  )
  mounted = await mountForTest(card, double.desktop)
  const button = (row: string, label: string) => {
    const found = [...findByText('section', row).querySelectorAll('button')].find((one) => one.textContent === label)
    if (!found) throw new Error(`no button ${label}`)
    return found
  }
  return { ...double, card, button }
}
const text = () => document.body.textContent

it.each([
  [0, '0B'],
  [1_536, '2KB'],
  [1_048_575, '1024KB'],
  [gib, '1.0GB'],
])('writes %i bytes as %s', (bytes, written) => {
  expect(formatStorageSize(bytes)).toBe(written)
})

it('clears all projects only after saying whose they are, and goes on without its screen', async () => {
  const cleared = Promise.withResolvers<unknown>()
  const { calls, button, card } = await openCard({ storageClear: () => cleared.promise })
  expect(button('임시 파일', '지우기').disabled).toBe(true)
  await press(button('작업 폴더', '지우기'))
  for (const line of [
    '작업 폴더 3개, 2.0GB를 지워요.',
    '· 작업 폴더 — 3개 · 2.0GB',
    '이 PC의 모든 계정',
    '지금 열어 둔 프로젝트도',
  ]) {
    expect(text()).toContain(line)
  }
  const confirm = [...document.querySelectorAll<HTMLElement>('[role=alertdialog] button')].at(-1)
  if (confirm) await press(confirm)
  expect(calls.at(-1)).toEqual(['storageClear', 'workdirs', 'all'])

  await mounted?.render(null)
  await mounted?.render(card)
  expect(button('작업 폴더', '정리 중…').disabled).toBe(true)
  expect(button('AI 모델', '지우기').disabled).toBe(true)
  const left = { ...usage, workDirBytes: 0, workDirCount: 0 }
  await act(async () => cleared.resolve({ ok: false, clearedBytes: gib, failedPaths: ['x'], usage: left }))
  expect(text()).toContain('1.0GB 비웠어요. 일부는 사용 중이라 남았어요')
  expect(text()).toContain('0개 · 0B')
})

it.each([
  [['/a'], ['/large/a'], '0B 비웠어요. 다른 곳으로 연결된 폴더는 그대로 뒀어요 — 필요하면 직접 비워 주세요: /large/a'],
  [['/a', '/b'], ['/large/a'], '일부는 사용 중이라 남았어요 — 잠시 후 다시 시도해 주세요. 다른 곳으로'],
])('names folders that it left alone', (failedPaths, linkedPaths, note) => {
  expect(clearNote({ ok: false, clearedBytes: 0, failedPaths, linkedPaths, usage })).toContain(note)
})

it('does not call a place empty that doesn’t answer', async () => {
  const silent = { ...usage, workDirCount: 0, workDirBytes: 0, silentRoots: ['\\\\nas\\Tallowin'] }
  let answer = silent
  const { button } = await openCard({ storageGetUsage: () => answer })
  expect(findByText('section', '작업 폴더').textContent).toContain('작업 폴더 확인하지 못했어요')
  expect(text()).toContain('세지 못했어요: \\\\nas\\Tallowin')
  answer = { ...usage, silentRoots: [] }
  await press(findByText('button', '다시 확인'))
  expect(text()).not.toContain('세지 못했어요')
  expect(button('작업 폴더', '지우기').disabled).toBe(false)
})

it('waits for work that is under way', async () => {
  let busy = true
  const { button } = await openCard({ storageGetUsage: () => ({ ...usage, busy }) })
  expect(text()).toContain('지금 작업이 진행 중이라 정리할 수 없어요.')
  expect(button('작업 폴더', '지우기').disabled).toBe(true)
  busy = false
  await act(() => vi.advanceTimersByTimeAsync(4_000))
  expect(button('작업 폴더', '지우기').disabled).toBe(false)
})

it('moves new work to another place, and warns of places that are shared', async () => {
  const picked = { status: 'picked', root: 'O:\\OneDrive\\Tallowin', synced: 'OneDrive', network: false, same: false }
  let pick: object = { ...picked, same: true }
  const { calls, button } = await openCard({
    storagePickWorkRoot: () => pick,
    storageSetWorkRoot: () => ({
      ok: true,
      info: { ...workRoot, root: picked.root, chosen: true, synced: 'OneDrive' },
    }),
  })
  await press(button('작업 폴더 자리', '자리 바꾸기'))
  expect(text()).toContain('지금 쓰는 자리와 같아요.')
  pick = picked
  await press(button('작업 폴더 자리', '자리 바꾸기'))
  expect(text()).toContain('OneDrive 폴더예요')
  await press(findByText('button', '여기에 두기'))
  expect(calls).toContainEqual(['storageSetWorkRoot', { root: picked.root }])
  expect(text()).toContain('작업 폴더 자리를 바꿨어요.')
  expect(text()).toContain('지금 자리는 OneDrive로 동기화되는 폴더예요')
  expect(button('작업 폴더 자리', '기본 자리로').disabled).toBe(false)
})
