import { expect, it } from 'vitest'
import type { ToastRecord } from '../../../common/app/toast.ts'
import { type OpenCapcutParts, openCapcutOrFolder } from './open-capcut.ts'

interface Case {
  readonly folder: string | null
  readonly launch: () => ReturnType<OpenCapcutParts['launchCapcut']>
  readonly open: () => Promise<string>
  readonly toast: ToastRecord
}

const hint = '캡컷을 직접 켜면 프로젝트 목록 맨 위에 있어요.'

const cases: Readonly<Record<string, Case>> = {
  'no folder': {
    folder: null,
    launch: () => Promise.reject(new Error('x: Error: 못 찾음')),
    open: async () => 'never asked',
    toast: { kind: 'error', text: `캡컷을 열지 못했어요 — 못 찾음 ${hint}` },
  },
  'a folder that opens': {
    folder: '/drafts/a',
    launch: async () => ({ ok: false, error: '' }),
    open: async () => '',
    toast: { kind: 'info', text: `캡컷을 열지 못해 초안 폴더를 대신 열었어요 — 알 수 없는 오류 ${hint}` },
  },
  'a folder that fails too': {
    folder: '/drafts/a',
    launch: async () => ({ ok: false, error: '설치 안 됨' }),
    open: () => Promise.reject(new Error('')),
    toast: { kind: 'error', text: `캡컷도 초안 폴더도 열지 못했어요 — 설치 안 됨 · 알 수 없는 오류 ${hint}` },
  },
}

it.each(Object.entries(cases))('without CapCut and with %s', async (_name, { folder, launch, open, toast }) => {
  const toasts: ToastRecord[] = []
  const parts = { launchCapcut: launch, shellOpenPath: open, showToast: (shown: ToastRecord) => toasts.push(shown) }
  expect(await openCapcutOrFolder(folder, parts)).toBe(false)
  expect(toasts).toEqual([toast])
})
