/*
 * Pins down the secretary's wording rules and the keys of her conversations. The cases share the
 * module's one map of sessions, so a key used in one of them keeps its log for the rest of the
 * file.
 */
import { expect, it } from 'vitest'
import { staffById } from '../../common/staff/staff-roster.ts'
import { secretaryCardFor } from './secretary-keywords.ts'
import { secretarySession, secretarySessionKey } from './secretary-session.ts'
import { staffBlurb } from './staff-blurb.ts'

// The third message speaks of both the company and the org chart, and the org chart wins.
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
  // Pushing into the returned log changes the stored one, so asking again for the same key finds
  // the message.
  secretarySession('a').log.push('안녕')
  expect(secretarySession('a').log).toEqual(['안녕'])
  expect(secretarySession('b').log).toEqual([])
})

it('introduces a colleague in a line of her own, or in theirs', () => {
  expect(staffBlurb('merrit')).toBe('조회수 터지는 바이럴 쇼츠로 말아드려요.')
  expect(staffBlurb('ferrin')).toBe(staffById('ferrin').sub)
})
