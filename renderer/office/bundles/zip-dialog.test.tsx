// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { BundleChoice, BundleExport, BundlePreview } from '../../../common/projects/project-bundle.ts'
import { findByText, type MountedForTest, mountForTest, press } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import ZipDialog, { type ZipTask } from './zip-dialog.tsx'

let mounted: MountedForTest
afterEach(() => mounted.unmount())

const onOpen = vi.fn()
const onClose = vi.fn()
async function open(task: ZipTask, operations: Parameters<typeof createDesktopDouble>[0]) {
  const { desktop } = createDesktopDouble(operations)
  const dialog = <ZipDialog task={task} memberName={() => 'Marlo PD'} onOpen={onOpen} onClose={onClose} />
  mounted = await mountForTest(dialog, desktop)
}
const shown = () => document.querySelector('[role=dialog]')?.textContent
const isDisabled = (label: string) => (findByText('button', label) as HTMLButtonElement).disabled
const answering = <T,>(resolve: ((value: T) => void) | undefined, value: T) => act(async () => resolve?.(value))

const contents = (files: number, changes: object = {}): BundlePreview => ({
  status: 'ok',
  purpose: 'keep',
  files,
  bytes: 1,
  estimatedBytes: 1,
  cloudBytes: 0,
  source: null,
  includeSource: false,
  includeUserMedia: true,
  sourceAdvice: null,
  missingRequired: [],
  excluded: 0,
  notes: [],
  ...changes,
})

it('exports what it has shown last, after the user has agreed to a report, and can be stopped', async () => {
  const previews: ((preview: BundlePreview) => void)[] = []
  let finish: ((result: BundleExport) => void) | undefined
  const exported = vi.fn((_request: BundleChoice & { readonly ioToken?: string }) => {
    return new Promise<BundleExport>((resolve) => {
      finish = resolve
    })
  })
  const cancelled = vi.fn(async (_request: { readonly token: string }) => ({ requested: true }))
  await open(
    { kind: 'export', projectId: 'p1', title: '한강' },
    {
      projectsExportPreview: () => new Promise((resolve) => previews.push(resolve)),
      projectsExport: exported,
      projectsCancelIo: cancelled,
    },
  )
  await press(document.querySelectorAll<HTMLElement>('input[type=radio]')[1] ?? document.body)
  await answering(previews[1], contents(2))
  await answering(previews[0], contents(1))
  expect(shown()).toContain('프로젝트 파일 2개')
  expect(isDisabled('저장할 곳 고르기')).toBe(true)
  await press(document.querySelectorAll<HTMLElement>('input[type=checkbox]')[1] ?? document.body)
  await press(findByText('button', '저장할 곳 고르기'))
  const [request] = exported.mock.calls[0] ?? []
  expect(request).toMatchObject({ projectId: 'p1', purpose: 'report', includeSource: false, includeUserMedia: true })

  await press(findByText('button', '멈추기'))
  expect([cancelled.mock.calls, isDisabled('멈추기')]).toEqual([[[{ token: request?.ioToken }]], true])
  await answering(finish, { status: 'cancelled' })
  await press(findByText('button', '저장할 곳 고르기'))
  await answering(finish, { status: 'failed', message: '디스크가 꽉 찼어요' })
  expect(shown()).toContain('디스크가 꽉 찼어요')
  expect(findByText('button', '로그만 글 파일(.txt)로 저장')).toBeTruthy()
})

it('opens what was taken in, once the user has agreed to its doubts', async () => {
  const commit = vi.fn(async () => {
    return { status: 'imported', projectId: 'p2', member: 'marlo', kind: 'longform', title: '' } as const
  })
  const inspect = vi.fn(async () => ({
    status: 'ready' as const,
    token: 't1',
    summary: {
      ...({
        member: 'marlo',
        kind: 'longform',
        title: '한강',
        fromApp: null,
        exportedAt: null,
        purpose: 'keep',
      } as const),
      ...({ includesSource: true, files: 1, bytes: 1, sourceBytes: 1, mode: 'edit', vanishing: [] } as const),
      missingRequired: [],
      duplicateOf: null,
      wrongTab: null,
      notes: [],
      needsConfirm: true,
    },
  }))
  await open({ kind: 'import', member: 'kembo' }, { projectsImportInspect: inspect, projectsImportCommit: commit })
  await press(findByText('button', '그래도 열까요? — 열기'))
  expect(commit.mock.calls).toEqual([[{ token: 't1', acceptDegrade: true }]])
  expect([onClose.mock.calls.length, onOpen.mock.calls]).toEqual([1, [['p2', 'marlo']]])
})
