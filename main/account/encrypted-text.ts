import type { SecureStrings } from '../platform/platform.ts'

const encryptedValuePrefix = 'enc:v1:'

/** A secret as it stands in a file. Fails rather than giving it in the clear. */
export function encryptForStorage(text: string, secureStrings: SecureStrings): string {
  if (!secureStrings.available) throw new Error('no secure storage')
  return encryptedValuePrefix + Buffer.from(secureStrings.encrypt(text)).toString('base64')
}

export function isEncryptedText(stored: unknown): stored is string {
  return typeof stored === 'string' && stored.startsWith(encryptedValuePrefix)
}

/** The secret, or null when there is none or the keychain doesn't open it. */
export function decryptFromStorage(stored: unknown, secureStrings: SecureStrings): string | null {
  if (!isEncryptedText(stored)) return null
  try {
    return secureStrings.decrypt(Buffer.from(stored.slice(encryptedValuePrefix.length), 'base64')) || null
  } catch {
    // Locked, or another computer's.
    return null
  }
}
