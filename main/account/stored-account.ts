import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { type JsonRecord, recordOf, textOrNull } from '../../common/json-fields.ts'
import { readJsonFileSync, readOrRecovered } from '../files/json-read.ts'
import { writeJsonSyncOrThrow } from '../files/json-store.ts'
import type { SecureStrings } from '../platform/platform.ts'
import { decryptFromStorage, encryptForStorage, isEncryptedText } from './encrypted-text.ts'

/** What one run leaves for the next: who is signed in, and as which device. */
export interface StoredAccount {
  readonly deviceId: string | null
  readonly credential: string | null
  /** The account as the service last described it, for a start without a connection. */
  readonly account: JsonRecord
}

/** What could be read. A file or a keychain that doesn't open now says nothing about who is signed in. */
export interface ReadAccount extends StoredAccount {
  readonly isWhole: boolean
}

export interface AccountFile {
  read(): ReadAccount
  /** Fails when the file can't be written, or when the credential could only be written in the clear. */
  write(stored: StoredAccount): void
}

const maxBytes = 1024 * 1024

export function accountFile(userData: string, secureStrings: SecureStrings): AccountFile {
  const path = join(userData, 'account.json')

  return {
    read() {
      const file = readJsonFileSync(path, { maxBytes })
      const value = readOrRecovered(file)
      const credential = decryptFromStorage(value.credential, secureStrings)
      return {
        deviceId: textOrNull(value.device_id),
        credential,
        account: recordOf(value.account),
        isWhole: file.kind !== 'io_error' && (credential !== null || !isEncryptedText(value.credential)),
      }
    },
    write({ deviceId, credential, account }) {
      const value = {
        device_id: deviceId,
        ...(credential !== null && { credential: encryptForStorage(credential, secureStrings), account }),
      }
      mkdirSync(userData, { recursive: true })
      writeJsonSyncOrThrow(path, value, { maxBytes, mode: 0o600 })
    },
  }
}
