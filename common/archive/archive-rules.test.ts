import { expect, it } from 'vitest'
import type { ReferenceItem } from '../references/reference-records.ts'
import { channelHandle, formatAge, formatViewCount } from './channel-texts.ts'
import { isReferenceFormValid, parseChatExport, toReferenceForms, toReferenceItemPayload } from './chat-export.ts'
import { linkVideoId, referenceThumbnailUrl } from './reference-link.ts'
import { filterReferences, type ReferenceFilter, sortReferences } from './reference-list.ts'
import { parseSourceInfo } from './source-info.ts'
import { categoryOptions, subtypeOptions } from './taxonomy.ts'

it.each([
  ['https://youtu.be/abc/def', 'abc/def'],
  ['https://www.youtube.com/shorts/abcdefghijk?feature=share', 'abcdefghijk'],
  ['https://www.youtube.com/watch?t=3&v=abcdefghijk&list=x', 'abcdefghijk'],
  ['shorts/abcdef', 'abcdef'],
  ['shorts/abcde', ''],
  ['www.youtube.com/watch?v=abcdef', 'abcdef'],
  ['https://www.youtube.com/embed/abcdefghijk', ''],
  ['abcdefghijk', ''],
])('%s names the video "%s"', (link, id) => {
  expect(linkVideoId(link)).toBe(id)
})

it('escapes what stands in for an id, and shows a picture for every link', () => {
  expect(referenceThumbnailUrl('https://youtu.be/../a b')).toContain('/vi/..%2Fa/hqdefault.jpg')
  expect(referenceThumbnailUrl('')).toMatch(/^data:image\/svg\+xml;utf8,%3Csvg/)
})

it('reads the videos and their notes from a pasted chat', () => {
  const rows = parseChatExport(`[민수] [오후 1:02] 첫 영상 - https://youtube.com/shorts/abcdefghijk
[민수] [오후 1:03]
[민수] [오후 1:03] 정치/한국/밈형/짧게

제목: 부제 https://youtu.be/bbbbbbbbbbb
https://www.youtube.com/watch?v=ccccccccccc
그냥 하는 말`)
  expect(rows).toMatchObject([
    {
      title: '첫 영상',
      yt_type: '쇼츠',
      category: '정치',
      country: '한국',
      subtype: '밈형 / 짧게',
      feature: '정치/한국/밈형/짧게',
    },
    { title: '제목 부제', yt_type: '롱폼', category: '', comment: '' },
    { title: '', video_id: 'ccccccccccc', category: '그냥 하는 말', country: '' },
  ])
  const forms = toReferenceForms(rows)
  expect(forms.map(isReferenceFormValid)).toEqual([true, false, false])
  expect(forms.map(toReferenceItemPayload)[1]).toMatchObject({ bucket: '레퍼런스', category: null, score: '참고' })
})

it('offers what the user added, and nothing that they hid', () => {
  const entries = [
    { kind: 'category', value: '영화', hidden: true },
    { kind: 'category', value: '감동', hidden: false },
    { kind: 'category', value: '예능', hidden: false },
    { kind: 'country', value: '영국', hidden: false },
  ]
  expect(categoryOptions('쇼츠', entries)).toEqual(['바이럴쇼츠', '쇼핑쇼츠', '예능', '정치', '감동'])
  expect(categoryOptions('미드폼', entries)).toEqual(['감동', '예능'])
  expect(subtypeOptions('toString', '')).toEqual([])
})

const reference = (id: string, more: Partial<ReferenceItem> = {}): ReferenceItem => ({
  id,
  video_id: id,
  url: '',
  title: id,
  bucket: '레퍼런스',
  yt_type: '쇼츠',
  country: '한국',
  category: null,
  subtype: null,
  score: '참고',
  feature: null,
  comment: null,
  ref_date: '2026-01-01',
  favorite: false,
  origin: 'mine',
  created_by: '',
  created_at: '',
  updated_at: '',
  ...more,
})
const none: ReadonlySet<string> = new Set()
const tags = { bucket: none, yt_type: none, country: none, category: none, subtype: none, score: none }
const everything: ReferenceFilter = { search: '', favoritesOnly: false, strongOnly: false, tags }
const ids = (items: readonly ReferenceItem[]) => items.map(({ id }) => id).join('')

it('finds and sorts what the archive holds', () => {
  const items = [
    reference('a', { score: '강추' }),
    reference('b', { favorite: true, comment: 'Hook' }),
    reference('c', { ref_date: '2026-02-01', category: '영화', title: '가' }),
  ]
  const found = (filter: Partial<ReferenceFilter>) => ids(filterReferences(items, { ...everything, ...filter }))
  expect([found({ search: ' 강추 ' }), found({ search: 'hook' }), found({ search: '쇼츠' })]).toEqual(['a', 'b', ''])
  expect(found({ tags: { ...tags, category: new Set(['영화']) } })).toBe('c')
  expect(found({ favoritesOnly: true, strongOnly: true })).toBe('')
  expect(ids(sortReferences(items, 'recent_desc'))).toBe('cba')
  expect(ids(sortReferences(items, 'recent_asc'))).toBe('abc')
  expect(ids(sortReferences(items, 'score_desc'))).toBe('acb')
  expect(ids(sortReferences(items, 'favorite_first'))).toBe('bca')
})

it('writes counts, ages and handles of channels', () => {
  expect([999, 1_234, 15_300, 120_000, 250_000_000].map(formatViewCount)).toEqual([
    ...['999', '1.2천', '1.5만', '12만', '2.5억'],
  ])
  const now = Date.parse('2026-06-30T12:00:00Z')
  const dates = ['2026-07-30', '2026-06-24', '2026-06-10', '2026-05-01', '2024-01-01', '', '어제']
  expect(dates.map((date) => formatAge(date, now))).toEqual([
    ...['오늘', '6일 전', '2주 전', '2개월 전', '2년 전', '', ''],
  ])
  const channel_url = 'https://www.youtube.com/%40%EA%B3%A8%EB%AA%A9/videos'
  expect(channelHandle({ channel_id: 'UC1', channel_url })).toBe('@골목')
  expect(channelHandle({ channel_id: 'UC1', channel_url: '100%' })).toBe('')
})

it.each([
  [
    '프로그램명: 우리집 | 3회\n코너명: [정보 없음]\n방영일자 : 2024.01.02',
    { program: '우리집', episode: '3회', corner: null },
  ],
  [
    '■ 최종 출처 정보: [우리집 | 3회 | 정보 없음 | 2024.01.02] (확실함)',
    { program: '우리집', corner: null, airDate: '2024.01.02' },
  ],
  [
    '시청 경로:\n- 공식 https://youtu.be/a.\n• https://youtu.be/a\n\n- 다른 말',
    { link: '공식 https://youtu.be/a.\nhttps://youtu.be/a', links: ['https://youtu.be/a'] },
  ],
  [
    '■ 최종 원본 출처\n- [프로그램]: 우리집\n■ 공식 시청 플랫폼\n- https://a.example/1\n- 다른 곳: https://b.example/2',
    { program: '우리집', link: 'https://a.example/1', links: ['https://a.example/1'] },
  ],
  ['프로그램명: 해당 없음\n프로그램명: 둘째\n프로그램명: 셋째', { program: '둘째' }],
])('reads the source from %j', (answer, info) => {
  expect(parseSourceInfo(answer)).toMatchObject(info)
})

it('leaves an answer that names nothing as it is', () => {
  expect(parseSourceInfo('찾지 못했어요.\n프로그램명: 정보 없음.')).toBeNull()
})
