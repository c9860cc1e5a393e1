// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { ReferenceItem } from '../../../common/references/reference-records.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { ConfirmProvider } from '../../kit/dialogs/confirm.tsx'
import { PromptProvider } from '../../kit/dialogs/prompt.tsx'
import { findByText, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { everything, pickLevel, toggleFavorites, toggleStrong, treeOptions } from './archive-filter.ts'
import { openDetailForm, ownItemOf, pickDetailValue, refillDetailForm } from './detail-form.ts'
import ReferenceArchivePage from './reference-archive-page.tsx'

afterEach(() => {
  enterAccount('another')
})

const item: ReferenceItem = {
  id: 'r1',
  video_id: '',
  url: 'https://youtu.be/abcdefghijk',
  title: '첫 3초 반전',
  bucket: null,
  yt_type: '쇼츠',
  country: '한국',
  category: '영화',
  subtype: '단순자막',
  score: '강추',
  feature: null,
  comment: '원래',
  ref_date: '2026-01-01',
  favorite: false,
  origin: 'mine',
  created_by: '',
  created_at: '',
  updated_at: '',
}

const archivePage = (
  <ConfirmProvider>
    <PromptProvider>
      <ReferenceArchivePage onMake={null} onNavigate={() => undefined} monitorBadge={0} />
    </PromptProvider>
  </ConfirmProvider>
)

it('clears what depends on a level, and keeps the two quick views apart', () => {
  const country = pickLevel(everything.levels, 'country', '미국')
  const levels = pickLevel(pickLevel(country, 'category', '영화'), 'yt_type', '쇼츠')
  expect(levels).toEqual({ ...everything.levels, yt_type: '쇼츠' })
  expect(pickLevel(levels, 'yt_type', '쇼츠')).toEqual(everything.levels)
  expect(toggleStrong(toggleFavorites(everything))).toMatchObject({ strongOnly: true, favoritesOnly: false })
  const hidden = [
    { kind: 'country', value: '한국', hidden: true },
    { kind: 'category', value: '예능', hidden: true },
  ]
  const options = treeOptions(levels, [{ ...item, category: '다큐' }], hidden)
  expect(options.country).toContain('한국')
  expect(options.category).toEqual(['바이럴쇼츠', '쇼핑쇼츠', '영화', '정치', '다큐'])
})

it('refills the page of a video without touching what is being typed', () => {
  const form = openDetailForm(item)
  const typed = { ...form, fields: { ...form.fields, feature: '새로 쓰는 중' } }
  expect(refillDetailForm(typed, { ...item, favorite: true })).toBe(typed)
  const refilled = refillDetailForm(typed, { ...item, comment: '다른 곳에서 고침' })
  expect(refilled.fields).toMatchObject({ feature: '새로 쓰는 중', comment: '다른 곳에서 고침' })
  const retyped = pickDetailValue(refilled.fields, 'yt_type', '쇼츠')
  expect(retyped).toMatchObject({ country: '한국', category: '', subtype: '' })
  expect(ownItemOf(item, { ...retyped, bucket: '' })).toMatchObject({
    bucket: '레퍼런스',
    video_id: 'abcdefghijk',
    category: null,
    feature: '새로 쓰는 중',
    score: '강추',
  })
})

it('saves what was sent, and keeps what was typed while it was being saved', async () => {
  let stored = { ...item, origin: 'base' as const }
  let letSave: () => void = () => undefined
  const { desktop, calls } = createDesktopDouble({
    referenceListV2: () => [stored],
    referenceTaxonomyList: () => [],
    referenceListChannelSubs: () => [],
    referenceUserMemoList: () => [],
    referenceOverlayUpsert: (_id, patch) =>
      new Promise((resolve) => {
        letSave = () => {
          stored = { ...stored, comment: patch.comment ?? null, feature: patch.feature ?? null }
          resolve(undefined)
        }
      }),
  })
  const page = await mountForTest(archivePage, desktop)
  await press(findByText('button', '첫 3초 반전'))
  const [feature, comment] = page.container.querySelectorAll('textarea')
  if (!feature || !comment) throw new Error('no fields')
  await typeInto(comment, ' 고친 말 ')
  await press(findByText('button', '상세페이지 저장'))
  await typeInto(feature, '그사이 쓴 말')
  await act(async () => letSave())
  expect([comment.value, feature.value]).toEqual(['고친 말', '그사이 쓴 말'])
  expect(calls.find(([name]) => name === 'referenceOverlayUpsert')?.slice(1)).toMatchObject([
    'r1',
    { comment: '고친 말', feature: null },
  ])
  await page.unmount()
})

it('keeps a star and a pasted chat that are newer than what the service answers', async () => {
  const lists: ((items: readonly ReferenceItem[]) => void)[] = []
  let letSave: () => void = () => undefined
  const { desktop } = createDesktopDouble({
    referenceListV2: () => new Promise((resolve) => lists.push(resolve)),
    referenceTaxonomyList: () => [],
    referenceListChannelSubs: () => {
      throw new Error('끊김')
    },
    referenceFavoriteSet: () => undefined,
    referenceUserItemBulk: () =>
      new Promise((resolve) => {
        letSave = () => resolve({ inserted: 1, skipped: 0, errors: 0, failed: [] })
      }),
  })
  const page = await mountForTest(archivePage, desktop)
  await act(async () => lists[0]?.([item]))
  const chat = (id: string) => `제목 - https://youtu.be/${id}\n영화·한국`
  await press(findByText('button', '레퍼런스 링크등록'))
  const field = document.querySelector('textarea')
  if (!field) throw new Error('no field')
  await typeInto(field, chat('abcdefghij1'))
  await press(findByText('button', '대량 저장'))
  await typeInto(field, chat('abcdefghij2'))
  await act(async () => letSave())
  expect(field.value).toBe(chat('abcdefghij2'))

  // The save has the list read anew; the star comes in between.
  expect(lists).toHaveLength(2)
  await press(findByText('button', '즐겨찾기'))
  await act(async () => lists[1]?.([item]))
  expect(findByText('article button', '즐겨찾기').textContent).toBe('★')
  await press(findByText('button', '채널 목록'))
  expect(page.container.textContent).toContain('채널 목록을 불러오지 못했습니다.')
  await page.unmount()
})

it('keeps what was typed beside a card through other cards, and names a save that failed meanwhile', async () => {
  const other = { ...item, id: 'r2', title: '시장 골목', url: 'https://youtu.be/bbbbbbbbbbb' }
  let refuse: (failure: Error) => void = () => undefined
  const { desktop } = createDesktopDouble({
    referenceListV2: () => [item, other],
    referenceTaxonomyList: () => [],
    referenceListChannelSubs: () => [],
    referenceUserMemoList: () => [],
    referenceUserItemSave: () => new Promise((_, reject) => (refuse = reject)),
  })
  const toasts = vi.fn()
  const endToasts = onAppEvent(appEvents.localToast, toasts)
  const page = await mountForTest(archivePage, desktop)
  const fields = () => [...page.container.querySelectorAll('textarea')].map(({ value }) => value)
  await press(findByText('button', '첫 3초 반전'))
  const [, comment] = page.container.querySelectorAll('textarea')
  const memo = page.container.querySelector('input[placeholder="메모 추가"]')
  if (!comment || !(memo instanceof HTMLInputElement)) throw new Error('no fields')
  await typeInto(comment, '새 코멘트')
  await typeInto(memo, '쓰다 만 메모')
  await press(findByText('button', '상세페이지 저장'))
  await press(findByText('button', '시장 골목'))
  expect(fields()).toEqual(['', '원래'])
  await act(async () => refuse(new Error('fetch failed')))
  expect(toasts).toHaveBeenCalledWith(
    expect.objectContaining({ kind: 'error', text: expect.stringContaining('첫 3초') }),
  )
  await press(findByText('button', '첫 3초 반전'))
  expect(fields()).toEqual(['', '새 코멘트'])
  expect(page.container.querySelector('input[placeholder="메모 추가"]')).toMatchObject({ value: '쓰다 만 메모' })
  await page.unmount()
  endToasts()
})

it('saves a link in nobody else’s archive when its account leaves first', async () => {
  const lists: ((items: readonly object[]) => void)[] = []
  const { desktop, calls } = createDesktopDouble({
    referenceListV2: () => new Promise((answer) => lists.push(answer)),
    referenceTaxonomyList: () => [],
    referenceListChannelSubs: () => [],
    referenceUserItemSave: () => undefined,
  })
  const page = await mountForTest(archivePage, desktop)
  await press(findByText('button', '레퍼런스 링크등록'))
  for (const [selector, text] of [
    ['[type="url"]', item.url],
    ['[placeholder^="예: 감동"]', '새 제목'],
  ] as const) {
    const field = document.querySelector(`[role="dialog"] ${selector}`)
    if (field instanceof HTMLInputElement) await typeInto(field, text)
  }
  await press(findByText('[role="dialog"] button', '저장'))
  expect(lists).toHaveLength(2)
  enterAccount('user-next')
  await act(async () => lists[1]?.([]))
  expect(calls.filter(([name]) => name === 'referenceUserItemSave')).toEqual([])
  await page.unmount()
})

it('saves one link beside four pasted ones without losing them, nor what is stored of a link that is known', async () => {
  const stored = { ...item, score: '강추', category: '영화', feature: '빠름', favorite: true, ref_date: '2025-01-01' }
  const { desktop, calls } = createDesktopDouble({
    referenceListV2: () => [stored],
    referenceTaxonomyList: () => [],
    referenceListChannelSubs: () => [],
    referenceUserItemSave: () => undefined,
  })
  const page = await mountForTest(archivePage, desktop)
  const field = (selector: string) => {
    const found = document.querySelector(`[role="dialog"] ${selector}`)
    if (!(found instanceof HTMLInputElement || found instanceof HTMLTextAreaElement)) throw new Error(selector)
    return found
  }
  await press(findByText('button', '레퍼런스 링크등록'))
  await typeInto(field('textarea'), '둘째 - https://youtu.be/bbbbbbbbbbb\n예능·일본')
  await typeInto(field('[aria-label="1행 제목"]'), '고친 제목')
  await typeInto(field('[type="url"]'), stored.url)
  await typeInto(field('[placeholder^="예: 감동"]'), '새 제목')
  await press(findByText('[role="dialog"] button', '저장'))
  expect(calls.filter(([name]) => name === 'referenceUserItemSave')).toEqual([
    [
      'referenceUserItemSave',
      expect.objectContaining({
        title: '새 제목',
        score: '강추',
        category: '영화',
        feature: '빠름',
        comment: '원래',
        favorite: true,
        ref_date: '2025-01-01',
      }),
    ],
  ])
  expect(field('[aria-label="1행 제목"]').value).toBe('고친 제목')
  expect(field('[type="url"]').value).toBe('')
  await press(findByText('[role="dialog"] button', '닫기'))
  await press(findByText('button', '레퍼런스 링크등록'))
  expect(field('[aria-label="1행 제목"]').value).toBe('고친 제목')
  await page.unmount()
})
