/*
 * Checks which key is used, created or refused as places lock, fail or hold damaged data. Each new
 * `createSecureStrings` over the same places plays a restart, since the keys it remembers live
 * only in that instance.
 */
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createSecureStrings, type KeyPlace, keyFilePlace } from './secure-strings.ts'

/**
 * While `locked` is set, reading throws instead of giving null. That difference matters: null
 * permits a new key, a failure doesn't.
 */
function keychain(): KeyPlace & { locked: boolean } {
  let kept: Buffer | null = null
  return {
    locked: false,
    read() {
      if (this.locked) throw new Error('locked')
      return kept
    },
    write(key) {
      if (this.locked) throw new Error('locked')
      kept = key
    },
  }
}

test('texts survive a restart, also when the keychain was locked in between', () => {
  const folder = mkdtempSync(join(tmpdir(), 'secure-strings-'))
  const file = join(folder, 'deep', 'strings.key')
  const chain = keychain()
  const first = createSecureStrings([chain, keyFilePlace(file)]).encrypt('열쇠 하나')

  chain.locked = true
  // The locked keychain is passed over and a second key is made in the file. The first text
  // carries the mark of the keychain's key, so it can't be decrypted here.
  const whileLocked = createSecureStrings([chain, keyFilePlace(file)])
  const second = whileLocked.encrypt('열쇠 둘')
  expect(() => whileLocked.decrypt(first)).toThrow()
  expect(statSync(file).mode & 0o777).toBe(0o600)

  chain.locked = false
  const later = createSecureStrings([chain, keyFilePlace(file)])
  expect([later.decrypt(first), later.decrypt(second)]).toEqual(['열쇠 하나', '열쇠 둘'])
  const changed = Uint8Array.from(first)
  // The last byte belongs to the authentication tag, so flipping one bit makes decryption fail.
  changed[changed.length - 1] = (changed.at(-1) ?? 0) ^ 1
  expect(() => later.decrypt(changed)).toThrow()
  rmSync(folder, { recursive: true })
})

test('without any place that keeps a key, nothing is encrypted', () => {
  const refusing: KeyPlace = { read: () => null, write: () => {} }
  // The write reports success, but reading back gives null, so the key isn't accepted.
  expect(() => createSecureStrings([refusing]).encrypt('x')).toThrow()
})

test('a keychain that can’t be read for a moment loses nothing', () => {
  const chain = keychain()
  const noFile: KeyPlace = {
    read: () => null,
    write: () => {
      throw new Error('ENOSPC')
    },
  }
  const first = createSecureStrings([chain, noFile]).encrypt('오래된 키')
  // The first read lowers this to 0 and throws; the second lowers it to -1 and reaches the
  // keychain.
  let refusals = 1
  const moody: KeyPlace = {
    read: () => {
      refusals -= 1
      if (refusals >= 0) throw new Error('locked')
      return chain.read()
    },
    write: (key) => chain.write(key),
  }
  const strings = createSecureStrings([moody, noFile])
  // Neither place can be used, and the key that is there stays the only one.
  expect(() => strings.encrypt('새 키')).toThrow('저장하지 못했어요')
  // The failed read wasn't remembered, so the place is asked again and gives the old key.
  expect(strings.decrypt(first)).toBe('오래된 키')
  expect(strings.decrypt(strings.encrypt('새 키'))).toBe('새 키')
})

test('a key file that a full disk cut off is set aside, and keys can be kept again', () => {
  const folder = mkdtempSync(join(tmpdir(), 'secure-strings-'))
  const file = join(folder, 'strings.key')
  writeFileSync(file, '')
  const text = createSecureStrings([keyFilePlace(file)]).encrypt('키')
  expect(createSecureStrings([keyFilePlace(file)]).decrypt(text)).toBe('키')
  // The new key file and the empty one that was set aside.
  expect(readdirSync(folder)).toHaveLength(2)
  rmSync(folder, { recursive: true })
})
