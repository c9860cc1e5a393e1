/*
 * Keeps one notify token and the account it belongs to in a JSON file under the user data folder.
 * There is a single file, so saving for one account replaces what was kept for another.
 */
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { textOrNull } from '../../common/json-fields.ts'
import { decryptFromStorage, encryptForStorage } from '../account/encrypted-text.ts'
import { readJsonFileSync, readOrRecovered } from '../files/json-read.ts'
import { writeJsonSyncOrThrow } from '../files/json-store.ts'
import { patientlySync } from '../files/patience.ts'
import type { SecureStrings } from '../platform/platform.ts'

/** Lets the application count new answers without signing in to the support site. Belongs to one account. */
export interface NotifyToken {
  readonly owner: string
  readonly token: string
}

export interface NotifyTokenFile {
  load(): NotifyToken | null
  /** Null forgets it. */
  save(token: NotifyToken | null): void
}

const maxBytes = 16 * 1024

export function notifyTokenFile(userData: string, secureStrings: SecureStrings): NotifyTokenFile {
  const path = join(userData, 'support.json')
  return {
    load: () => {
      const file = readJsonFileSync(path, { maxBytes })
      const value = readOrRecovered(file)
      const owner = textOrNull(value.owner)
      const token = decryptFromStorage(value.token, secureStrings)
      // Half a record counts as none: a token without its owner couldn't be matched to the
      // signed-in account.
      return owner && token ? { owner, token } : null
    },
    save: (kept) => {
      // With force, a file that is already gone is no error, so forgetting twice does no harm.
      if (!kept) return patientlySync(() => rmSync(path, { force: true }))
      mkdirSync(userData, { recursive: true })
      // Only the token is encrypted; the owner stays readable in the file.
      const value = { owner: kept.owner, token: encryptForStorage(kept.token, secureStrings) }
      writeJsonSyncOrThrow(path, value, { maxBytes, mode: 0o600 })
    },
  }
}
