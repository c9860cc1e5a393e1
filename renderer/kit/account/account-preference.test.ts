// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { preferences } from '../saving/preferences.ts'
import { AccountPreference } from './account-preference.ts'
import { enterAccount } from './account-resets.ts'

afterEach(() => {
  enterAccount('signed-out')
})

it('gives what belongs to nobody to the first account that has none of its own, and to nobody else', () => {
  const presets = new AccountPreference('presets')
  enterAccount('user-a')
  presets.write('own')
  enterAccount('device-1')
  expect(presets.read()).toBeNull()
  presets.write('before the sign-in')
  enterAccount('user-a')
  expect(presets.read()).toBe('own')
  enterAccount('user-b')
  expect(presets.read()).toBe('before the sign-in')
  for (const account of ['user-c', 'device-1']) {
    enterAccount(account)
    expect(presets.read()).toBeNull()
  }
  preferences.write('presets', 'of an earlier version')
  expect(presets.read()).toBeNull()
  enterAccount('user-c')
  expect([presets.read(), preferences.read('presets')]).toEqual(['of an earlier version', null])
})
