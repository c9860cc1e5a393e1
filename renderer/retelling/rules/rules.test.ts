import { expect, it } from 'vitest'
import type { IssueClip, IssuePhoto } from '../../../common/issue/issue-records.ts'
import { keywordHint } from '../link/link-fields.tsx'
import { emptyBoard } from '../short-board.ts'
import { exportPhotos, newClips, photoQuota, titleFromFileName, unusedAddedFiles } from './materials.ts'
import { referenceToScript, splitTopText, spokenDuration } from './reference-script.ts'

const reference = (title: string, top_text: string, ...cues: readonly (readonly [number, string])[]) =>
  referenceToScript({ url: '', title, top_text, cues: cues.map(([start, text]) => ({ start, text })) }, 'issue')

it('makes a script to work on out of what the reference says, a caption that is repeated at once only once', () => {
  const { segments, raw, top_text } = reference(' 제목 ', ' 훅 ', [0, 'A'], [3, 'A.'], [59.9, 'B!'], [6_000, 'A'])
  expect(segments.map(({ timecode, text, kind }) => `${timecode} ${text} ${kind}`)).toEqual([
    '00:00 A na',
    '00:59 B! na',
    '100:00 A na',
  ])
  expect([top_text, raw]).toEqual([
    '훅',
    '[제목]\n제목\n\n[상단문구]\n훅\n\n[하단문구(대본)]\n[00:00] [NA] A\n[00:59] [NA] B!\n[100:00] [NA] A',
  ])
  expect(reference('', '').raw).toBe('[하단문구(대본)]\n')
})

it.each([
  ['첫 줄\n\n 둘째 줄 \n셋째', '첫 줄', '둘째 줄 셋째'],
  ['열두 글자까지는 그대로', '열두 글자까지는 그대로', ''],
  ['아무도 몰랐던 그날의 진짜 이야기', '아무도 몰랐던', '그날의 진짜 이야기'],
  ['띄어쓰기가없는아주긴한줄짜리문구', '띄어쓰기가없는아주긴한줄짜리문구', ''],
  ['', '', ''],
])('cuts the hook "%s" into its two lines', (text, top, bottom) => {
  expect(splitTopText(text)).toEqual([top, bottom])
})

it('says which words are looked for beside the usual ones', () => {
  expect(keywordHint(' a  b ， c,a\n')).toBe('자동 검색어에 더해 「a b」 · 「c」 · 「a」로도 사진·영상을 찾아요.')
  expect(keywordHint('a,b,b,c,d')).toBe('자동 검색어에 더해 「a」 · 「b」 · 「c」로도 사진·영상을 찾아요 (앞 3개까지).')
  expect(keywordHint(' , ')).toContain('비워 두면 자동 검색어로만 찾아요.')
})

it.each([
  [20, '20초'],
  [180, '3분'],
  [185, '3분 5초'],
  [3_600, '1시간'],
  [3_725, '1시간 2분'],
])('says %d seconds as "%s"', (seconds, text) => {
  expect(spokenDuration(seconds)).toBe(text)
})

it.each([
  ['IMG_20240101_123045.jpg', ''],
  ['스크린샷 2024-01-01 오후 3.04.05.png', ''],
  ['KakaoTalk_20240101.jpg', ''],
  ['C:\\사진\\인물_인터뷰_사진.jpg', '인물 인터뷰 사진'],
  ['/a/IMG 복사본 (2).png', ''],
  ['뉴스 2024-01-01 12.30.05.png', ''],
  ['photographer.jpg', 'photographer'],
  [`/a/${'가'.repeat(40)}.png`, '가'.repeat(30)],
  ['/a/인터뷰.png'.normalize('NFD'), '인터뷰'],
])('takes the source of %s from its name only where a person gave it one', (path, title) => {
  expect(titleFromFileName(path)).toBe(title)
})

it('looks for as many pictures as the script has lines without a clip, within limits', () => {
  expect([photoQuota(10, 4), photoQuota(40, 0), photoQuota(3, 10)]).toEqual([15, 36, 14])
})

const photo = (path: string, added = false): IssuePhoto => ({
  path,
  added,
  source: '',
  domain: '',
  page_url: '',
  title: '',
  width: 0,
  height: 0,
})

it('exports pictures as they lie on the desk, then the downloaded ones, then the videos', () => {
  const candidate = { image_url: 'u1', thumb: '', source: '', domain: '', page_url: '', title: '' }
  const board = {
    ...emptyBoard,
    photos: [
      photo('/film.mp4', true),
      photo('/down.jpg'),
      photo('/found.jpg'),
      photo('/own.png', true),
      photo('/off.jpg'),
    ],
    photoOff: ['/off.jpg'],
    photoCands: [candidate],
    candPath: { u1: '/down.jpg' },
  }
  expect(exportPhotos(board).map(({ path, added }) => [path, added])).toEqual([
    ['/found.jpg', false],
    ['/own.png', true],
    ['/down.jpg', true],
    ['/film.mp4', true],
  ])
  expect(unusedAddedFiles(board).map(({ path }) => path)).toEqual(['/film.mp4', '/own.png'])
})

it('takes each clip once', () => {
  const clip = (video_id: string) => ({ video_id }) as IssueClip
  const [a, b, c, d] = [clip('a'), clip('b'), clip('c'), clip('d')]
  const pool = newClips({ clips: [a, b], more_clips: [b, c] })
  expect(pool).toEqual([a, b, c])
  expect(newClips({ clips: [d, c], more_clips: [] }, pool)).toEqual([d])
})
