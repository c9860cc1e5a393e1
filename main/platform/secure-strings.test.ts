import { mkdtempSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createSecureStrings, type KeyPlace, keyFilePlace } from './secure-strings.ts'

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
  const whileLocked = createSecureStrings([chain, keyFilePlace(file)])
  const second = whileLocked.encrypt('열쇠 둘')
  expect(() => whileLocked.decrypt(first)).toThrow()
  expect(statSync(file).mode & 0o777).toBe(0o600)

  chain.locked = false
  const later = createSecureStrings([chain, keyFilePlace(file)])
  expect([later.decrypt(first), later.decrypt(second)]).toEqual(['열쇠 하나', '열쇠 둘'])
  const changed = Uint8Array.from(first)
  changed[changed.length - 1] = (changed.at(-1) ?? 0) ^ 1
  expect(() => later.decrypt(changed)).toThrow()
  rmSync(folder, { recursive: true })
})

test('without any place that keeps a key, nothing is encrypted', () => {
  const refusing: KeyPlace = { read: () => null, write: () => {} }
  expect(() => createSecureStrings([refusing]).encrypt('x')).toThrow()
})
