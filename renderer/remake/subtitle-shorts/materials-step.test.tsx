// @vitest-environment happy-dom
import { act, type ComponentProps } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readMediaItem } from '../../../common/production/found-materials.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { createDesktopDouble } from '../../kit/desktop-double.ts'
import { findByText, type MountedForTest, mountForTest, press } from '../../kit/mount-for-test.tsx'
import { completeMediaMatch, mediaCutList, restoreMediaMatch } from '../../production/media-match/media-match.ts'
import { boardOrder, materialSourceLabel } from './board-order.ts'
import { MaterialsStep } from './materials-step.tsx'

type StepProps = ComponentProps<typeof MaterialsStep>

/**
 * Goes through readMediaItem, so the items here have the same form as those read from an answer.
 */
const picture = (id: string, query = '바다') =>
  readMediaItem({ id, kind: 'image', url: `https://example.com/${id}.jpg`, title: `그림 ${id}`, query })

const newReference = (): ReferenceExtract => ({
  ...{ style_id: 'viral', title: '바다 이야기', top_text: '', raw: '', analysis: '' },
  ...{ segments: [], screen_texts: [] },
})

let extract: ReferenceExtract
let mounted: MountedForTest
beforeEach(() => {
  // The match is looked up by the extract, so each test gets a new object and can't see pictures
  // that an earlier one found.
  extract = newReference()
  localStorage.clear()
})
afterEach(() => mounted.unmount())

const text = () => mounted.container.textContent ?? ''
const isDisabled = (label: string) => findByText('button', label).matches(':disabled')

/**
 * The search stays open until answer() settles it, which lets a test look at the waiting state
 * first. Passing a rejected promise to answer() makes the search fail, because resolve() takes on
 * the state of the promise it is given.
 */
function service() {
  const search = Promise.withResolvers<unknown>()
  const double = createDesktopDouble({
    getDefaultWorkDir: (name: string) => `/jobs/${name}`,
    merritMaterials: () => search.promise,
  })
  const asked = () => double.calls.filter(([name]) => name === 'merritMaterials').map(([, request]) => request)
  const answer = (found: Promise<unknown>) => act(async () => search.resolve(found))
  return { ...double, asked, answer }
}

/**
 * The function it returns renders the same mounted step again. Changes don't add up: each call
 * starts from the first props, so a test that needs its own lines throughout has to pass them
 * every time.
 */
async function open(desktop: ReturnType<typeof service>['desktop'], more: Partial<StepProps> = {}) {
  const props: StepProps = {
    ...{ extract, jobId: 'job', lines: ['첫 줄', ' ', '둘째 줄'], topText: '', target: 'install' },
    ...{ progress: { phase: 'idle', pct: 0 }, busyExport: false, auto: false, autoPending: false },
    ...{ onMake: vi.fn(), result: { label: '캡컷 열기', open: vi.fn() }, onBack: vi.fn(), onReset: vi.fn() },
    ...more,
  }
  mounted = await mountForTest(<MaterialsStep {...props} />, desktop)
  return (changed: Partial<StepProps>) => mounted.render(<MaterialsStep {...props} {...changed} />)
}

it('searches by itself, lays what it finds over the lines, and lets the user change that', async () => {
  const { desktop, asked, answer, emit } = service()
  const show = await open(desktop)
  // The blank middle line of the default script is not sent, so the request holds two lines for a
  // script of three.
  expect(asked()).toEqual([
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

  // A new first line pushes the others down by one. Keeping the earlier pictures moves them along
  // with their text, from 0 to 1 and from 2 to 3, and the single request at the end shows that no
  // second search was made.
  await show({ lines: ['새 줄', '첫 줄', ' ', '둘째 줄'] })
  expect(text()).toContain('대본이 바뀌었어요')
  await press(findByText('button', '지난 그림 그대로'))
  expect(mediaCutList(extract).map(({ index, id }) => `${index}${id}`)).toEqual(['1a', '3b'])
  expect(asked()).toHaveLength(1)
})

it('never leaves the user waiting for a search that can’t begin', async () => {
  const { desktop, asked } = service()
  const onBack = vi.fn()
  // A script of one blank line leaves nothing to send, so no request goes out and the way back has
  // to work at once.
  await open(desktop, { lines: [' '], onBack })
  expect(asked()).toEqual([])
  await press(findByText('button', '← 대본 다시'))
  expect(onBack).toHaveBeenCalledOnce()
})

it('lets the user go on while a search hangs', async () => {
  const { desktop, asked } = service()
  await open(desktop)
  // Nothing settles the search in this test, so both buttons are checked while it is still
  // running.
  expect([asked().length, isDisabled('← 대본 다시'), isDisabled('처음으로')]).toEqual([1, false, false])
})

it('goes on without pictures after a failed search, and searches a reopened project only when asked', async () => {
  const { desktop, answer } = service()
  const show = await open(desktop)
  // The message has the wrapping that Electron puts around errors from a remote call. The user
  // should see only the part behind it, and the expected text runs together because textContent
  // puts no space between elements.
  await answer(Promise.reject(new Error("Error invoking remote method 'x': Error: 서버가 막혔어요")))
  expect(text()).toContain('영상·사진을 못 찾았어요서버가 막혔어요')
  await press(findByText('button', '그림 없이 만들기'))
  expect(text()).toContain('2단계 · 맞는 그림을 못 찾아 레퍼런스 그대로 만들어요')

  const reopened = newReference()
  // Restoring null marks this reference as reopened with no pictures kept. The step then offers
  // the search button instead of starting by itself, as it does for a new reference.
  await act(async () => restoreMediaMatch(reopened, null))
  await show({ extract: reopened })
  expect(text()).toContain('찾아 둔 그림이 없어요')
  expect(findByText('button', '그림 찾기 →')).toBeTruthy()
})

it('shows an export before everything else', async () => {
  const { desktop, asked } = service()
  // The match is complete before the step mounts, so there is nothing left to search for and
  // asked() is still empty at the end.
  completeMediaMatch(extract, { items: [picture('a')], queries: ['바다'], line_queries: [1], warnings: [] }, ['첫 줄'])
  const lines = ['첫 줄']
  const show = await open(desktop, { lines, progress: { phase: 'exporting', pct: 12 } })
  expect(text()).toContain('찾은 그림 1장을 줄마다 얹고')
  // A failed export is told by its error alone: the phase is back at 'idle' by then.
  await show({ lines, progress: { phase: 'idle', pct: 0, error: '디스크가 가득 찼어요' } })
  expect(text()).toContain('내보내기가 실패했어요디스크가 가득 찼어요')
  // With the export done, the message counts what went into the draft, one line and one picture,
  // and the button back to the script is gone.
  await show({ lines, progress: { phase: 'done', pct: 100, path: '/draft' }, auto: true })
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
  // The source is left empty, so kind and domain alone decide the label. The mixed case in the
  // news address checks that capitals make no difference.
  expect([clip, news, photo].map(([kind, domain]) => materialSourceLabel({ kind, domain, source: '' }))).toEqual([
    'YouTube',
    '뉴스',
    '사진',
  ])
})
