import { expect, it } from 'vitest'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { hotClipBrief, noHotClips } from './opening-lines.ts'
import { chatErrorText } from './secretary-chat.ts'
import { secretaryCardFor } from './secretary-keywords.ts'
import { secretarySession, secretarySessionKey } from './secretary-session.ts'
import { staffBlurb } from './staff-blurb.ts'

it.each([
  ['팀원 목록 보여 줘', 'org-chart'],
  ['이 앱 뭐야?', 'company'],
  ['회사 소개랑 조직도 부탁해', 'org-chart'],
  ['쇼츠 만들어 줘', null],
])('%s: %s', (message, card) => {
  expect(secretaryCardFor(message)).toBe(card)
})

it('keeps a conversation for each account, and one for the device', () => {
  const account = { status: 'valid', email: 'Kim@Example.com ', device_id: 'abc' } as const
  expect(secretarySessionKey(account)).toBe('account:kim@example.com')
  // While the account can't be confirmed, its conversation is still its own.
  expect(secretarySessionKey({ ...account, status: 'unvalidated' })).toBe('account:kim@example.com')
  expect(secretarySessionKey({ ...account, status: 'none' })).toBe('device:abc')
  expect(secretarySessionKey(null)).toBe('device:anonymous')
  expect(secretarySession('a')).toBe(secretarySession('a'))
  expect(secretarySession('a')).not.toBe(secretarySession('b'))
})

it('introduces a colleague in a line of her own, or in theirs', () => {
  expect(staffBlurb('merrit')).toBe('조회수 터지는 바이럴 쇼츠로 말아드려요.')
  expect(staffBlurb('ferrin')).toBe(staffById('ferrin').sub)
})

it.each([
  ['2026-04-03T05:59', '늦은 시간까지 고생 많으세요 🌙', '4월 3일 금요일이에요. 불금이에요', '우리 회사가 큰돈'],
  ['2026-04-08T06:00', '좋은 아침이에요 ☀️', '4월 8일 수요일이에요. 완연한 봄', '우리 회사가 큰돈'],
  ['2026-12-31T13:59', '점심은 챙기셨어요? 🍚', '12월 31일 목요일이에요. 날이 춥죠', '돈 버는 건'],
  ['2026-08-30T22:00', '늦은 밤이네요', '8월 30일 일요일이에요. 주말인데', '아직 수익이'],
])('greets at %s', (time, hour, date, pep) => {
  const lines = hotClipBrief('민서 대표님', null, new Date(time))
  expect(lines).toHaveLength(4)
  expect([lines[0], lines[1], lines[2]]).toEqual([
    expect.stringContaining(`민서 대표님, ${hour}`),
    expect.stringContaining(date),
    expect.stringContaining(pep),
  ])
})

it('tells what the monitor has found', () => {
  const news = (clips: Parameters<typeof hotClipBrief>[1]) => hotClipBrief('대표님', clips, new Date()).slice(2, -2)
  const title = '가나다라마바사아자차카타파하가나다라마바사아'
  expect(news({ newClips: 2, total: 5, topClip: title })[1]).toContain(`「${title}」`)
  expect(news({ newClips: 2, total: 5, topClip: `${title}!` })[1]).toContain(`「${title}…」`)
  expect(news({ newClips: 2, total: 5, topClip: null })).toHaveLength(2)
  expect(news({ ...noHotClips, total: 5 })).toEqual([expect.stringContaining('모아둔 핫 클립이 5개')])
  expect(news('unread')).toEqual([])
  expect(news(noHotClips)).toEqual([expect.stringContaining('아직 새로 뜬 핫 클립은 없어요.')])
})

it.each([
  [new Error('chat_busy: 지금은 붐벼요.'), '지금은 붐벼요.'],
  [new Error("Error invoking 'x': Error: Error: 시간이 너무 오래 걸려요."), '시간이 너무 오래 걸려요.'],
  [new Error('code:붙은 글'), 'code:붙은 글'],
  [new Error('chat_failed: HTTP 429'), '지금 서버가 붐벼요 — 1~2분 뒤 다시 해 주세요.'],
  [new Error('chat_failed: [E17]'), '죄송해요, 지금은 답을 못 가져왔어요. 잠시 후 다시 시도해 주세요.'],
  [new Error(' '), '죄송해요, 지금은 답을 못 가져왔어요. 잠시 후 다시 시도해 주세요.'],
])('says why there is no answer: %s', (error, text) => {
  expect(chatErrorText(error)).toBe(text)
})
