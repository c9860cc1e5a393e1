import { readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'

export class BrowserMissing extends Error {
  override readonly name = 'BrowserMissing'
}

/** There is a browser, but it ends at once or lacks what the shell needs. */
export class BrowserBroken extends Error {
  override readonly name = 'BrowserBroken'
}

/** An organisation forbids the browser what the shell needs. */
export class BrowserManaged extends Error {
  override readonly name = 'BrowserManaged'
}

/** The browser runs and says nothing. Some policies show only so. */
export class BrowserSilent extends Error {
  override readonly name = 'BrowserSilent'
}

/** What the browser answers where an administrator has forbidden something. */
const refusals = /administrator|^Not allowed$/i

/** Why this browser can't show the application, in the words of whoever has to explain it. */
export function browserFault(program: string, cause: unknown): Error {
  if (cause instanceof BrowserSilent || cause instanceof BrowserManaged) return cause
  if (cause instanceof Error && refusals.test(cause.message)) return new BrowserManaged(program, { cause })
  return new BrowserBroken(program, { cause })
}

/**
 * Which browser shows the application. One that can't is followed by the next; the one that could in the end comes first
 * the next time, for a refusal may take half a minute to show.
 */
export class BrowserChoice {
  readonly #note: string
  readonly #untried: string[]
  #fault: Error = new BrowserMissing('no Chromium-based browser was found')
  /** What an organisation forbids today it forbids tomorrow; a browser that only ended may have been in the middle of an update. */
  #willLast = false

  constructor(profileFolder: string, found: readonly string[]) {
    this.#note = path.join(profileFolder, 'shown-by')
    const last = found.filter((program) => program === this.#lastTime())
    this.#untried = [...new Set([...last, ...found])]
  }

  /** Fails with what was wrong with the first one when none is left. */
  next(): string {
    const program = this.#untried.shift()
    if (program === undefined) throw this.#fault
    return program
  }

  failed(fault: Error): void {
    if (this.#fault instanceof BrowserMissing) this.#fault = fault
    if (!(fault instanceof BrowserBroken)) this.#willLast = true
  }

  worked(program: string): void {
    if (!this.#willLast) return
    try {
      writeFileSync(this.#note, program)
    } catch {
      // Then the next start takes its time again.
    }
  }

  #lastTime(): string | null {
    try {
      return readFileSync(this.#note, 'utf8')
    } catch {
      return null
    }
  }
}
