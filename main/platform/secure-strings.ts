import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { closeSync, fsyncSync, mkdirSync, openSync, readFileSync, writeSync } from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import type { SecureStrings, SystemId } from './platform.ts'

/** Where the key that everything is encrypted with is kept. */
export interface KeyPlace {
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
 * names its key, so that one written while the keychain was locked is still read later.
 */
export function createSecureStrings(places: readonly KeyPlace[]): SecureStrings {
  let known: readonly [Buffer, ...Buffer[]] | null = null
  const keys = () => {
    if (known) return known
    const [first = createKey(places), ...others] = places.flatMap((place) => readKey(place) ?? [])
    known = [first, ...others]
    return known
  }
  return {
    available: true,
    encrypt: (text) => {
      const [key] = keys()
      const nonce = randomBytes(nonceBytes)
      const cipher = createCipheriv('aes-256-gcm', key, nonce)
      return Buffer.concat([keyMark(key), nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()])
    },
    decrypt: (bytes) => {
      const data = Buffer.from(bytes)
      const key = keys().find((candidate) => keyMark(candidate).equals(data.subarray(0, markBytes)))
      if (!key) throw new Error('this text was encrypted with a key that is not here')
      const decipher = createDecipheriv('aes-256-gcm', key, data.subarray(markBytes, markBytes + nonceBytes))
      decipher.setAuthTag(data.subarray(-tagBytes))
      const text = Buffer.concat([decipher.update(data.subarray(markBytes + nonceBytes, -tagBytes)), decipher.final()])
      return text.toString('utf8')
    },
  }
}

function readKey(place: KeyPlace): Buffer | null {
  try {
    const key = place.read()
    return key?.length === keyBytes ? key : null
  } catch {
    // A locked keychain reads as one without a key; texts encrypted with it stay unreadable until it opens.
    return null
  }
}

function createKey(places: readonly KeyPlace[]): Buffer {
  const key = randomBytes(keyBytes)
  for (const place of places) {
    try {
      place.write(key)
      if (place.read()?.equals(key)) return key
    } catch {
      // The next place is tried.
    }
  }
  throw new Error('no place keeps the key for secure strings')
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
      return text ? Buffer.from(text, 'base64') : null
    },
    write: (key) => entry().setPassword(key.toString('base64')),
  }
}

export function keyFilePlace(file: string): KeyPlace {
  return {
    read: () => readFileSync(file),
    write: (key) => {
      mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 })
      const handle = openSync(file, 'wx', 0o600)
      writeSync(handle, key)
      fsyncSync(handle)
      closeSync(handle)
    },
  }
}
