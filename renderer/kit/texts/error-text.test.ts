import { describe, expect, it } from 'vitest'
import { cleanInvokeError, isForTheUser, isStoppedByUser } from './error-text.ts'

describe('cleanInvokeError', () => {
  it.each([
    ["Error invoking remote method 'x': Error: 원본을 찾지 못했어요. ", '원본을 찾지 못했어요.'],
    ['a: Error: b: Error: c', 'c'],
    ['  plain  ', 'plain'],
  ])('shows the sentence of %j alone', (message, text) => {
    expect(cleanInvokeError(new Error(message))).toBe(text)
  })

  it('takes whatever was thrown', () => {
    expect(cleanInvokeError('text')).toBe('text')
    expect(cleanInvokeError({ message: 42 })).toBe('42')
    expect(cleanInvokeError(undefined)).toBe('')
  })
})

it.each([
  ['cancelled by user (-32099)', true],
  ['작업을 멈췄어요 (-32099)', true],
  ["Error invoking remote method 'x': Error: cancelled by user", true],
  ['request canceled while waiting for connection', false],
  ['AbortError: The operation was aborted', false],
  ['cancel 버튼을 다시 눌러 주세요', false],
])('only the user’s own stop is one: %s', (message, isStop) => {
  expect(isStoppedByUser(new Error(message))).toBe(isStop)
})

it.each([
  ['작업 폴더를 찾지 못했어요.', true],
  ['/home/한글/영상.mp4 파일을 찾지 못했어요.', true],
  ["EACCES: permission denied, open 'C:\\Users\\홍길동\\내 문서\\a.json'", false],
  ["[WinError 32] 다른 프로세스가 파일을 사용 중: 'C:\\a.mp4'", false],
  ['cannot open /home/홍길동/a.mp4', false],
  ['file not found: 여행 영상.mp4', false],
  ['원본을 받지 못했어요 (unable to download video data)', true],
  ['<html><title>점검 중</title></html>', false],
  ['「<Parasite>」를 찾지 못했어요.', true],
])('Korean words alone make no sentence for the user: %s', (message, isSentence) => {
  expect(isForTheUser(message)).toBe(isSentence)
})
