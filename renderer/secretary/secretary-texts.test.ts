import { expect, it } from 'vitest'
import { secretaryCardFor } from './secretary-keywords.ts'
import { secretarySession, secretarySessionKey } from './secretary-session.ts'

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
  expect(secretarySessionKey({ ...account, status: 'none' })).toBe('device:abc')
  expect(secretarySessionKey(null)).toBe('device:anonymous')
  secretarySession('a').log.push('안녕')
  expect(secretarySession('a').log).toEqual(['안녕'])
  expect(secretarySession('b').log).toEqual([])
})
