import { Generation } from '../../../common/races.ts'

/** Counts each member's requests, so that the answer to an older one is known for what it is. */
export class RequestGenerations {
  readonly #members = new Map<string, Generation>()

  begin(member: string): number {
    return this.#of(member).begin()
  }

  latest(member: string): number {
    return this.#of(member).current
  }

  isStale(member: string, request: number): boolean {
    return this.#of(member).isStale(request)
  }

  makeAllStale(): void {
    for (const generation of this.#members.values()) generation.begin()
  }

  #of(member: string): Generation {
    const generation = this.#members.get(member) ?? new Generation()
    this.#members.set(member, generation)
    return generation
  }
}
