import { isAbsolute, resolve } from 'node:path'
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
    const key = this.#keyOf(path)
    this.#paths = [...this.#paths.filter((other) => other !== key), key].slice(-remembered)
  }

  has(path: string): boolean {
    return this.#paths.includes(this.#keyOf(path))
  }

  #keyOf(path: string): string {
    return this.#system === 'win32' ? resolve(path).toLowerCase() : resolve(path)
  }
}
