import { closeProjectToken, type TokenCloser } from '../state/project-tokens.ts'

/** Sends the last unsaved change of a member's project, which has no token yet where it could not be made. */
export type SaveBeforeClose = (member: string, token: string | null) => Promise<unknown> | null

/**
 * Which project each desk has open, one at most. A project's life on a desk: it is being created, or comes back from
 * earlier; it is open, and its desk saves into it; the desk lets go of it, and the last change is sent; then it is closed.
 */
export class DeskTokens {
  readonly #projects: TokenCloser
  readonly #saveBeforeClose: SaveBeforeClose
  /** Null where the project is still being created. */
  readonly #desks = new Map<string, string | null>()

  constructor(projects: TokenCloser, saveBeforeClose: SaveBeforeClose) {
    this.#projects = projects
    this.#saveBeforeClose = saveBeforeClose
  }

  held(member: string): string | null {
    return this.#desks.get(member) ?? null
  }

  /** A project is being created for the member. */
  expect(member: string): void {
    this.releaseProjectToken(member)
    this.#desks.set(member, null)
  }

  /** The desk takes a project over and lets go of the one before. */
  hold(member: string, token: string): void {
    if (this.held(member) !== token) this.releaseProjectToken(member)
    this.#desks.set(member, token)
  }

  /** Call it before the member's record is emptied: the last save is made from it. */
  releaseProjectToken(member: string): void {
    const token = this.#desks.get(member)
    this.#desks.delete(member)
    if (token === undefined) return
    const close = () => closeProjectToken(this.#projects, token)
    const saving = this.#saveBeforeClose(member, token)
    if (!saving) {
      close()
      return
    }
    void saving.then(close, close)
  }

  /** The desk's work outlives the office, and its project stays open. Whoever takes the token holds or closes it. */
  takeAway(member: string): string | null {
    const token = this.held(member)
    if (token) this.#desks.delete(member)
    return token
  }

  /**
   * The member's order waits for the next office, which carries it out again. Its calls are then answered with the same
   * token, so the project stays open.
   */
  leaveOpen(member: string): void {
    const token = this.takeAway(member)
    if (token) void this.#saveBeforeClose(member, token)
  }

  releaseAll(): void {
    for (const member of [...this.#desks.keys()]) this.releaseProjectToken(member)
  }
}
