import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { atomicWriteSync, errorCode } from '../files/atomic-write.ts'
import { patientlySync } from '../files/patience.ts'
import type { SecureStrings, SystemId } from './platform.ts'

/** Where the key that everything is encrypted with is kept. */
export interface KeyPlace {
  /** Null when nothing is there; fails while nobody can say what is, as with a locked keychain. */
  read(): Buffer | null
  /** Fails when the place does not keep the key. */
  write(key: Buffer): void
}

const keyBytes = 32
const nonceBytes = 12
const tagBytes = 16
const markBytes = 4

/**
 * Texts are encrypted with one key, kept in the system's keychain, else in a file that only the user can read. Each text
 * names its key, so that one written while the keychain was locked is still read later. A key is made only where it is
 * certain that there is none: another one in its place would lose everything that was encrypted before.
 */
export function createSecureStrings(places: readonly KeyPlace[]): SecureStrings {
  const known = new Map<KeyPlace, Buffer>()
  /** What the place holds now; undefined while it can't be read, and then it is asked again the next time. */
  const keyIn = (place: KeyPlace): Buffer | null | undefined => {
    const before = known.get(place)
    if (before) return before
    try {
      const key = place.read()
      if (key) known.set(place, key)
      return key
    } catch {
      return undefined
    }
  }
  const keyToWriteWith = (): Buffer => {
    const held = places.map((place) => ({ place, key: keyIn(place) }))
    const existing = held.find(({ key }) => key)?.key
    if (existing) return existing
    for (const { place } of held.filter(({ key }) => key === null)) {
      const key = createKeyIn(place)
      if (!key) continue
      known.set(place, key)
      return key
    }
    throw new Error(
      '비밀 값을 안전하게 보관할 열쇠를 저장하지 못했어요 — 디스크 공간과 폴더 권한을 확인한 뒤 다시 해 주세요.',
    )
  }
  return {
    available: true,
    encrypt: (text) => {
      const key = keyToWriteWith()
      const nonce = randomBytes(nonceBytes)
      const cipher = createCipheriv('aes-256-gcm', key, nonce)
      return Buffer.concat([keyMark(key), nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()])
    },
    decrypt: (bytes) => {
      const data = Buffer.from(bytes)
      const mark = data.subarray(0, markBytes)
      const isWanted = (key: Buffer | null | undefined) => Boolean(key && keyMark(key).equals(mark))
      const key = [...known.values()].find(isWanted) ?? places.map(keyIn).find(isWanted)
      if (!key) throw new Error('this text was encrypted with a key that can’t be read now')
      const decipher = createDecipheriv('aes-256-gcm', key, data.subarray(markBytes, markBytes + nonceBytes))
      decipher.setAuthTag(data.subarray(-tagBytes))
      const text = Buffer.concat([decipher.update(data.subarray(markBytes + nonceBytes, -tagBytes)), decipher.final()])
      return text.toString('utf8')
    },
  }
}

/** Null when the place doesn't keep it, and the next one is tried. */
function createKeyIn(place: KeyPlace): Buffer | null {
  const key = randomBytes(keyBytes)
  try {
    place.write(key)
    return place.read()?.equals(key) ? key : null
  } catch {
    return null
  }
}

function keyMark(key: Buffer): Buffer {
  return createHash('sha256').update(key).digest().subarray(0, markBytes)
}

export function keychainPlace(system: SystemId, account: string): KeyPlace {
  const entry = () => {
    const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof import('@napi-rs/keyring')
    // The kernel's own keyring, the other choice on Linux, forgets everything when the computer restarts.
    return new Entry('Tallowin', account, system === 'linux' ? { linux: { store: 'secret-service' } } : null)
  }
  return {
    read: () => {
      const text = entry().getPassword()
      const key = text ? Buffer.from(text, 'base64') : null
      return key?.length === keyBytes ? key : null
    },
    write: (key) => entry().setPassword(key.toString('base64')),
  }
}

export function keyFilePlace(file: string): KeyPlace {
  return {
    read: () => {
      try {
        const key = patientlySync(() => readFileSync(file))
        // Cut off by a full disk or a crash: nothing was ever encrypted with it.
        return key.length === keyBytes ? key : null
      } catch (error) {
        if (errorCode(error) === 'ENOENT') return null
        throw error
      }
    },
    write: (key) => {
      mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
      atomicWriteSync(file, key, { mode: 0o600, quarantineExisting: true })
    },
  }
}
