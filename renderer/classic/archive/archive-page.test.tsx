// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import type { ReferenceItem } from '../../../common/references/reference-records.ts'
import { ConfirmProvider } from '../../kit/confirm.tsx'
import { createDesktopDouble } from '../../kit/desktop-double.ts'
import { findByText, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { PromptProvider } from '../../kit/prompt.tsx'
import { everything, pickLevel, toggleFavorites, toggleStrong, treeOptions } from './archive-filter.ts'
import { openDetailForm, ownItemOf, pickDetailValue, refillDetailForm } from './detail-form.ts'
import ReferenceArchivePage from './reference-archive-page.tsx'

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
