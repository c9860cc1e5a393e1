import { expect, it } from 'vitest'
import {
  chatLinkIn,
  namedSkillsInMessage,
  parseMemoryIntent,
  parseTargetMinutes,
  resultPanelRequests,
  textWithoutLink,
} from './chat-intents.ts'

it.each([
  ['10분으로', 10],
  ['한 8 분 짜리로', 8],
  ['41분으로', null],
  // Only the first length counts.
  ['2분짜리 말고 10분으로', null],
  ['120분으로', 20],
  ['10분 뒤에', null],
])('reads the length in %j: %s', (line, minutes) => {
  expect(parseTargetMinutes(line)).toBe(minutes)
})

it.each([
  ['앞으로는 자막을 크게 해 줘', { kind: 'rule', text: '자막을 크게 해 줘' }],
  ['담부터, 인사는 짧게. 꼭 기억해 줘!', { kind: 'rule', text: '인사는 짧게' }],
  ['항상 기억해', { kind: 'rule', text: '항상' }],
  ['기억해 줘', null],
  ['스킬 목록 보여줘', { kind: 'showMemory' }],
  ['KTX 장면을 메인으로', null],
])('takes %j for something to remember: %j', (line, intent) => {
  expect(parseMemoryIntent(line)).toEqual(intent)
})

it.each([
  ['썸네일이랑 제목 줘', ['titles', 'thumb']],
  ['전부 줘', ['titles', 'desc', 'comments', 'report']],
  ['캡컷 열어줘', ['open']],
  ['캡컷에 넣어줘', []],
  ['제목을 바꿔 줘', []],
])('shows for %j: %j', (line, requests) => {
  expect(resultPanelRequests(line)).toEqual(requests)
})

it('applies a saved skill only when it is called by its name', () => {
  const lines = ['여행으로 해줘', '여행 판으로', '여행 스킬', '여행 느낌', '짧']
  expect(lines.map((line) => namedSkillsInMessage(line, ['짧', '여행']))).toEqual([
    ['여행'],
    ['여행'],
    ['여행'],
    [],
    [],
  ])
})

it('leaves no particle of the link in the wish beside it', () => {
  const link = 'https://youtu.be/abc'
  expect([`${link}로 밝게`, `KTX를 메인으로 ${link}`, `${link}로`].map((line) => textWithoutLink(line, link))).toEqual([
    '밝게',
    'KTX를 메인으로',
    '',
  ])
})

it('finds links however they were pasted', () => {
  expect(
    [
      '이거 https://youtu.be/a?t=1 로',
      'youtu.be/a 부탁',
      'youtube 느낌으로',
      '링크 없음',
      'https://youtu.be/abc로 만들어 줘',
      '(https://youtu.be/abc?si=AbCdEf), 밝게!',
      'https://www.youtube.com/watch?v=a-_c&t=3s을 부탁',
    ].map(chatLinkIn),
  ).toEqual([
    'https://youtu.be/a?t=1',
    'youtu.be/a',
    'youtube',
    null,
    'https://youtu.be/abc',
    'https://youtu.be/abc?si=AbCdEf',
    'https://www.youtube.com/watch?v=a-_c&t=3s',
  ])
})
