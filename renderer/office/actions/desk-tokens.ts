import { closeProjectToken, type TokenCloser } from '../state/project-tokens.ts'

/** Sends the last unsaved change of a member's project; nothing to wait for when there is none. */
export type SaveBeforeClose = (member: string, token: string) => Promise<unknown> | null

/**
 * Which project each desk holds open, by its token: one at most. A project that is still being created is announced with
 * a marker, so that an answer which comes too late can be told and closed.
 */
export class DeskTokens {
  readonly #projects: TokenCloser
  readonly #saveBeforeClose: SaveBeforeClose
  readonly #open = new Map<string, string>()
  readonly #pending = new Map<string, object>()
  readonly #closing = new Set<Promise<void>>()

  constructor(projects: TokenCloser, saveBeforeClose: SaveBeforeClose) {
    this.#projects = projects
    this.#saveBeforeClose = saveBeforeClose
  }

  held(member: string): string | null {
    return this.#open.get(member) ?? null
  }

  /** The desk takes a project over and lets go of the one before. */
  hold(member: string, token: string): void {
    if (this.held(member) !== token) this.release(member)
    this.#open.set(member, token)
  }

  /** Call it before the member's record is emptied: the last save is made from it. */
  release(member: string): void {
    this.#pending.delete(member)
    const token = this.#open.get(member)
    if (token === undefined) return
    this.#open.delete(member)
    const close = () => closeProjectToken(this.#projects, token)
    const saving = this.#saveBeforeClose(member, token)
    if (!saving) {
      close()
      return
    }
    const closing = saving.then(close, close).finally(() => this.#closing.delete(closing))
    this.#closing.add(closing)
  }

  /** Every last save has ended. A project that is opened before would come back without its last change. */
  async released(): Promise<void> {
    await Promise.all(this.#closing)
  }

  releaseAll(): void {
    for (const member of new Set([...this.#open.keys(), ...this.#pending.keys()])) this.release(member)
  }

  /** A project is being created for the member. Show the marker again with the answer. */
  expect(member: string): object {
    const marker = {}
    this.#pending.set(member, marker)
    return marker
  }

  /** Takes over the project that was created, unless the member has begun something else since: then it is closed. */
  receive(member: string, marker: object, token: string | null | undefined): boolean {
    if (this.#pending.get(member) !== marker) {
      closeProjectToken(this.#projects, token)
      return false
    }
    this.#pending.delete(member)
    if (token) this.hold(member, token)
    return true
  }
}
