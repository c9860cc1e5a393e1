// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { LongformPrefetchState } from '../../../common/longform/job-records.ts'
import { type MountedForTest, mountForTest } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { EditorRunningWarning } from './editor-warnings.tsx'
import { prefetchStatusText, useSourcePrefetch } from './use-source-prefetch.ts'
import { firstVideo } from './video-files.ts'

let mounted: MountedForTest
beforeEach(() => vi.useFakeTimers())
afterEach(async () => {
  await mounted?.unmount()
  vi.useRealTimers()
})
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

function Prefetch({ url }: { readonly url: string | null }) {
  return prefetchStatusText(useSourcePrefetch(url))
}

it('has a film fetched once its link stands still, and asks until it is there', async () => {
  const answers: LongformPrefetchState[] = [
    { state: 'downloading', percent: 37 },
    { state: 'downloading', percent: -1 },
    { state: 'ready' },
  ]
  const { desktop, calls } = createDesktopDouble({ longformPrefetch: () => answers.shift() })
  mounted = await mountForTest(<Prefetch url="https://youtu.be/a" />, desktop)
  await wait(700)
  await mounted.render(<Prefetch url="https://youtu.be/b" />)
  await wait(700)
  expect(calls).toEqual([])
  await wait(100)
  const text = () => mounted.container.textContent
  expect(text()).toBe('원본 영상을 미리 받아 두는 중 · 37% — 맡기면 대본부터 바로 써요')
  await wait(2_500)
  expect(text()).toBe('원본 영상을 미리 받아 두는 중 — 맡기면 대본부터 바로 써요')
  await wait(2_500)
  expect(text()).toBe('원본 영상 준비됨 — 맡기면 다시 받지 않아요')
  await wait(60_000)
  expect(calls.map(([, request]) => request)).toEqual(Array(3).fill({ url: 'https://youtu.be/b' }))
})

interface Editors {
  readonly capcut?: boolean
  readonly premiere?: boolean
  readonly isFound?: boolean
}

it.each<readonly [editor: string, editors: Editors, warnings: readonly string[]]>([
  ['capcut', { capcut: true, isFound: false }, ['캡컷을 찾지 못했어요', '캡컷이 켜져 있어요']],
  ['capcut', { premiere: true }, ['프리미어 프로가 켜져 있어요']],
  ['capcut', { capcut: true, premiere: true }, ['캡컷과 프리미어 프로가 켜져 있어요']],
  ['premiere', { capcut: true, isFound: false }, []],
])('warns of what keeps a video out of %s: %o', async (editor, editors, warnings) => {
  const { capcut = false, premiere = false, isFound = true } = editors
  const { desktop } = createDesktopDouble({
    isCapcutRunning: () => capcut,
    premiereIsRunning: () => premiere,
    capcutLocate: () => ({ draftsDir: isFound ? 'C:\\CapCut' : null }),
  })
  mounted = await mountForTest(<EditorRunningWarning active editor={editor} />, desktop)
  const boxes = [...mounted.container.querySelectorAll('[role="alert"]')]
  expect(boxes.map((box) => box.textContent?.replace('⚠', '').split(' — ')[0])).toEqual(warnings)
})

it('takes the first video out of what is dropped', () => {
  expect(firstVideo(['/notes.txt', '/movie.mp4.part', '/clip.MKV'])).toBe('/clip.MKV')
})
