// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readMediaItem } from '../../../../common/production/found-materials.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { ConfirmProvider } from '../../../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press } from '../../../kit/mount-for-test.tsx'
import { draftCache, notifyDraftListeners } from '../../../production/draft/production-stores.ts'
import { completeMediaMatch, mediaCutList, restoreMediaMatch } from '../../../production/media-match/media-match.ts'
import { carryOn } from '../../../script-workspace/autopilot/carry-on.ts'
import { openScriptForTests } from '../../../script-workspace/script-for-tests.ts'
import { ScriptWorkspace } from '../../../script-workspace/script-workspace.tsx'
import type { WorkspaceHost } from '../../../script-workspace/workspace-host.ts'
import { boardOrder, materialSourceLabel } from './board-order.ts'
import { MaterialsStage } from './materials-stage.tsx'

const picture = (id: string, query = '바다') =>
  readMediaItem({ id, kind: 'image', url: `https://example.com/${id}.jpg`, title: `그림 ${id}`, query })

const newReference = (): ReferenceExtract => ({
  style_id: 'issue',
  title: '바다 이야기',
  top_text: '',
  raw: '',
  analysis: '',
  segments: [],
  screen_texts: [],
})

/** The final script, as the user has left it. */
function write(extract: ReferenceExtract, lines: readonly string[]): void {
  const slots = lines.map((text) => ({ sec: null, origSec: null, line: { text, kind: 'subtitle' as const } }))
  const nothing = { refKinds: null, screenTexts: [], topText: '', refLines: null, refDirty: false }
  draftCache.set(extract, { ...nothing, slots, scripts: { variants: [], titles: [], raw: '' } })
  notifyDraftListeners(extract)
}

let extract: ReferenceExtract
let mounted: MountedForTest
let endWork = () => {}
beforeEach(() => {
  extract = newReference()
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
})
afterEach(async () => {
  endWork()
  await mounted.unmount()
  vi.unstubAllGlobals()
})

const text = () => mounted.container.textContent ?? ''
const isDisabled = (label: string) => findByText('button', label).matches(':disabled')

/** The desk with a confirmed script. The test is the service process. */
async function open(lines: readonly string[], host: Partial<WorkspaceHost> = {}) {
  const search = Promise.withResolvers<unknown>()
  write(extract, lines)
  const { session, desk, desktop, calls, emit } = openScriptForTests({
    member: 'merrit',
    extract,
    host: { stage: 'export', jobId: 'job', ...host },
    answers: {
      getDefaultWorkDir: (name: string) => `/jobs/${name}`,
      merritMaterials: () => search.promise,
    },
  })
  endWork = carryOn(session)
  mounted = await mountForTest(
    <ConfirmProvider>
      <ScriptWorkspace session={session} ExportScreen={MaterialsStage} />
    </ConfirmProvider>,
    desktop,
  )
  return {
    emit,
    asked: () => calls.filter(([name]) => name === 'merritMaterials').map(([, request]) => request),
    answer: (found: Promise<unknown>) => act(async () => search.resolve(found)),
    rewrite: (changed: readonly string[]) => act(async () => write(extract, changed)),
    say: (changed: Partial<WorkspaceHost>) => act(async () => desk.update((now) => ({ ...now, ...changed }))),
  }
}

it('searches by itself, lays what it finds over the lines, and lets the user change that', async () => {
  const { asked, answer, emit, rewrite } = await open(['첫 줄', ' ', '둘째 줄'])
  expect(asked()).toMatchObject([
    { work_dir: '/jobs/merrit_job', title: '바다 이야기', lines: ['첫 줄', '둘째 줄'], job_id: 'job' },
  ])
  await act(async () =>
    emit('onProgress', { job_id: 'merrit_materials', stage: '', percent: 40.4, detail: '바다 찾는 중' }),
  )
  expect(text()).toContain('바다 찾는 중')
  const items = [picture('a'), picture('b'), picture('c')]
  await answer(Promise.resolve({ items, queries: ['바다'], line_queries: [1, 1], warnings: ['한 곳은 못 봤어요'] }))
  expect(text()).toContain('2단계 · 대본 3줄 중 2줄에 그림을 넣어 뒀어요')
  expect(text()).toContain('· 한 곳은 못 봤어요')
  expect(isDisabled('＋ 넣기')).toBe(true)
  await press(findByText('button', '3번 줄에서 빼기'))
  await press(document.querySelectorAll<HTMLElement>('li:last-child button')[0] ?? document.body)
  expect(mediaCutList(extract).map(({ index, id }) => `${index}${id}`)).toEqual(['0a', '2c'])

  await rewrite(['새 줄', '첫 줄', ' ', '둘째 줄'])
  expect(text()).toContain('대본이 바뀌었어요')
  await press(findByText('button', '지난 그림 그대로'))
  expect(mediaCutList(extract).map(({ index, id }) => `${index}${id}`)).toEqual(['1a', '3b'])
  expect(asked()).toHaveLength(1)
})

it('never leaves the user waiting for a search that can’t begin', async () => {
  const onTo = vi.fn()
  const { asked } = await open([' '], { onTo })
  expect(asked()).toEqual([])
  await press(findByText('button', '← 대본 다시'))
  expect(onTo).toHaveBeenCalledExactlyOnceWith('compose')
})

it('lets the user go on while a search hangs', async () => {
  const { asked } = await open(['첫 줄'])
  expect([asked().length, isDisabled('← 대본 다시'), isDisabled('처음으로')]).toEqual([1, false, false])
})

it('goes on without pictures after a failed search', async () => {
  const { answer } = await open(['첫 줄'])
  await answer(Promise.reject(new Error("Error invoking remote method 'x': Error: 서버가 막혔어요")))
  expect(text()).toContain('영상·사진을 못 찾았어요서버가 막혔어요')
  await press(findByText('button', '그림 없이 만들기'))
  expect(text()).toContain('2단계 · 맞는 그림을 못 찾아 레퍼런스 그대로 만들어요')
})

it('searches a reopened project only when asked', async () => {
  restoreMediaMatch(extract, null)
  const { asked } = await open(['첫 줄'])
  expect(text()).toContain('찾아 둔 그림이 없어요')
  expect(asked()).toEqual([])
  await press(findByText('button', '그림 찾기 →'))
  expect(asked()).toHaveLength(1)
})

it('shows an export before everything else', async () => {
  completeMediaMatch(extract, { items: [picture('a')], queries: ['바다'], line_queries: [1], warnings: [] }, ['첫 줄'])
  const { asked, say } = await open(['첫 줄'], { exp: { install: { phase: 'exporting', pct: 12 } } })
  expect(text()).toContain('찾은 그림 1장을 줄마다 얹고')
  await say({ exp: { install: { phase: 'idle', pct: 0, error: '디스크가 가득 찼어요' } } })
  expect(text()).toContain('내보내기가 실패했어요디스크가 가득 찼어요')
  await say({ exp: { install: { phase: 'done', pct: 100, path: '/draft' } }, autoPilot: true })
  expect(text()).toContain('캡컷에 걸어뒀어요 — 「바다 이야기」최종 대본 1줄 · 그림 1장으로 만들었어요.')
  expect(text()).not.toContain('← 대본 다시')
  expect(asked()).toEqual([])
})

it('shows what suits the lines and twelve more', () => {
  const items = Array.from({ length: 20 }, (_, index) => picture(`${index}`))
  const order = boardOrder({ items, queries: ['바다'], lineQueries: [1, 1, 1], cut: new Map([[0, picture('19')]]) })
  expect([order.items.length, order.shown.length, order.shown.at(-1)?.id]).toEqual([20, 16, '19'])
  const [clip, news, photo] = [
    ['video', ''],
    ['image', 'news.KBS.co.kr'],
    ['image', '블로그'],
  ] as const
  expect([clip, news, photo].map(([kind, domain]) => materialSourceLabel({ kind, domain, source: '' }))).toEqual([
    'YouTube',
    '뉴스',
    '사진',
  ])
})
