import { randomUUID } from 'node:crypto'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { BundleHead } from './judge-bundle.ts'

/** An archive that the user has picked and may take in. */
export interface PendingImport {
  readonly token: string
  readonly owner: string
  readonly zipPath: string
  /** What the runner found the archive to be, so that another one in its place is noticed. */
  readonly zip: JsonRecord
  readonly head: BundleHead
  readonly needsConfirm: boolean
  readonly expiresAt: number
}

const lifeMs = 5 * 60_000
const pendingMax = 8

/** Archives that were looked at. Each account has one at a time, and a few minutes to decide. */
export class PendingImports {
  readonly #now: () => number
  /** Oldest first. */
  readonly #pending = new Map<string, PendingImport>()

  constructor(now: () => number) {
    this.#now = now
  }

  add(found: Omit<PendingImport, 'token' | 'expiresAt'>): string {
    for (const { owner, token } of this.#pending.values()) if (owner === found.owner) this.#pending.delete(token)
    for (const token of this.#pending.keys()) {
      if (this.#pending.size < pendingMax) break
      this.#pending.delete(token)
    }
    const token = randomUUID()
    this.#pending.set(token, { ...found, token, expiresAt: this.#now() + lifeMs })
    return token
  }

  /** Null, and the token is spent, when it can't be used by this account now. */
  find(token: unknown, owner: string | null): PendingImport | null {
    if (typeof token !== 'string') return null
    const found = this.#pending.get(token)
    if (found?.owner === owner && this.#now() < found.expiresAt) return found
    this.#pending.delete(token)
    return null
  }

  drop(token: string): boolean {
    return this.#pending.delete(token)
  }
}
