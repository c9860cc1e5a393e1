import { isAbsolute } from 'node:path'
import { writtenPathKey } from '../files/local-paths.ts'
import type { SystemId } from '../platform/platform.ts'

const remembered = 32

/** The pictures that the user chose in the last while. A project may take them over from wherever they lie. */
export class PickedImages {
  readonly #system: SystemId
  /** The latest last. */
  #paths: readonly string[] = []

  constructor(system: SystemId) {
    this.#system = system
  }

  rememberPickedImage(path: string): void {
    if (!isAbsolute(path) || /^[\\/]{2}/.test(path)) return
    const key = writtenPathKey(path, this.#system)
    this.#paths = [...this.#paths.filter((other) => other !== key), key].slice(-remembered)
  }

  has(path: string): boolean {
    return this.#paths.includes(writtenPathKey(path, this.#system))
  }
}
