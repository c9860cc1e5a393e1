import { expect, it, vi } from 'vitest'
import { AccountResets } from './account-resets.ts'

it('runs every reset in order of first registration, whatever one of them does', () => {
  const resets = new AccountResets()
  const ran: string[] = []
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  expect(resets.run()).toEqual([])
  resets.register('chatpd-session', () => ran.push('old'))
  resets.register('broken', () => {
    throw new Error('no')
  })
  resets.register('team-app', () => ran.push('team'))
  resets.register('chatpd-session', () => ran.push('new'))
  expect(resets.run()).toEqual(['chatpd-session', 'team-app'])
  expect(ran).toEqual(['new', 'team'])
  expect(warn).toHaveBeenCalledWith('[account-reset] broken 비우기 실패', expect.any(Error))
  warn.mockRestore()
})
