import { randomUUID } from 'node:crypto'
import type { ProjectMode } from '../../../common/projects/manifest-compat.ts'
import type { DeskMemberId, ProjectKind } from '../../../common/staff/member-kinds.ts'

/** A screen's right to work on one project. Whoever saves must show it. */
export interface OpenToken {
  /** The token's text, as the screen holds it. */
  readonly t: string
  readonly projectId: string
  /** Account key of who opened the project. */
  readonly ownerKey: string
  /** Canonical key of the project's folder. */
  readonly dirKey: string
  readonly mode: ProjectMode
  readonly kind: ProjectKind
  readonly member: DeskMemberId
}

const openTokenLimit = 32

/**
 * The projects that are open now. A project has one token for each account; opening it again ends the earlier one, and so
 * do many others that are opened while nobody works on it.
 */
export class OpenTokens {
  /** The one that was used last comes last. */
  readonly #tokens = new Map<string, OpenToken>()

  issueOpenToken(project: Omit<OpenToken, 't'>): OpenToken {
    for (const [t, { ownerKey, projectId }] of this.#tokens) {
      if (ownerKey === project.ownerKey && projectId === project.projectId) this.#tokens.delete(t)
    }
    for (const t of this.#tokens.keys()) {
      if (this.#tokens.size < openTokenLimit) break
      this.#tokens.delete(t)
    }
    const token: OpenToken = { ...project, t: randomUUID() }
    this.#tokens.set(token.t, token)
    return token
  }

  /** The token when it is still good and belongs to this account. */
  lookupOpenToken(t: unknown, ownerKey: string | null): OpenToken | null {
    const token = typeof t === 'string' ? this.#tokens.get(t) : undefined
    if (!token || token.ownerKey !== ownerKey) return null
    this.#tokens.delete(token.t)
    this.#tokens.set(token.t, token)
    return token
  }

  /** The token under which the account has a folder's project open. */
  openIn(dirKey: string, ownerKey: string | null): OpenToken | null {
    return (
      [...this.#tokens.values()].findLast((token) => token.dirKey === dirKey && token.ownerKey === ownerKey) ?? null
    )
  }

  closeProject(t: unknown): void {
    if (typeof t === 'string') this.#tokens.delete(t)
  }
}
