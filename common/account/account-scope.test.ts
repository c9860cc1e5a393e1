import { describe, expect, it } from 'vitest'
import { accountScopeId, scopeHash } from './account-scope.ts'
import type { AccountStatus } from './account-session.ts'

const session = (status: AccountStatus, email: string, device_id = '') => ({ status, email, device_id })

describe('accountScopeId', () => {
  it('gives the same id in every version, because stored keys contain it', () => {
    expect(scopeHash('abc')).toBe('07aigaz0ojl5l3')
    expect(scopeHash('')).toBe('0ztntfp17wdrqx')
    expect(accountScopeId(session('none', '', 'abc'))).toBe('device-0i2hz1112u7eah')
  })

  it('names the account by its e-mail, whatever its case, in every state the account service reports', () => {
    const id = accountScopeId(session('valid', 'maker@example.com', 'abc'))
    expect(id).toBe(`user-${scopeHash('email:maker@example.com')}`)
    expect(accountScopeId(session('unvalidated', ' Maker@Example.com '))).toBe(id)
    expect(accountScopeId(session('invalid', 'maker@example.com'))).toBe(id)
  })

  it('falls back to the device, then to nobody', () => {
    expect(accountScopeId(session('update_required', 'maker@example.com', 'abc'))).toBe('device-0i2hz1112u7eah')
    expect(accountScopeId(session('valid', '  ', ' abc '))).toBe('device-0i2hz1112u7eah')
    expect(accountScopeId(session('none', '', 'ABC'))).not.toBe('device-0i2hz1112u7eah')
    expect(accountScopeId(session('valid', ''))).toBe('signed-out')
    expect(accountScopeId(null)).toBe('signed-out')
  })
})
