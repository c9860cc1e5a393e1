import { expect, it } from 'vitest'
import { ownerTitle } from './owner-title.ts'

const profile = { nickname: null, company_name: null, company_slogan: null, avatar_url: null, logo_url: null }

it.each([
  ['valid', ' 민서 ', 'kim@example.com', '민서 대표님'],
  ['valid', '  ', 'kim@example.com', 'kim 대표님'],
  ['valid', null, '', '대표님'],
  ['unvalidated', '민서', 'kim@example.com', '대표님'],
] as const)('a %s session of "%s" <%s> is addressed as %s', (status, nickname, email, title) => {
  expect(ownerTitle({ status, email, profile: { ...profile, nickname } })).toBe(title)
  expect(ownerTitle(null)).toBe('대표님')
})
