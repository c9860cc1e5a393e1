import type { Timer, Timers } from '../../../common/races.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import type { MemberProductionState } from '../state/member-state.ts'

const tickMs = 80

/** Desks that hand nothing to the runner still take a moment. */
export class SimulatedWork {
  readonly #timers: Timers
  readonly #patch: (member: string, patch: Partial<MemberProductionState>) => void
  readonly #running = new Map<string, Timer>()

  constructor(timers: Timers, patch: (member: string, patch: Partial<MemberProductionState>) => void) {
    this.#timers = timers
    this.#patch = patch
  }

  start(member: string): void {
    const entry = staffById(member)
    if (!entry) return
    this.stop(member)
    const { dur, procStage, next } = entry
    const startedAt = this.#timers.now()
    this.#patch(member, { stage: procStage, pct: 0, exp: {} })
    const tick = () => {
      const passed = this.#timers.now() - startedAt
      const pct = passed >= dur ? 100 : Math.round((passed / dur) * 100)
      if (pct >= 100) this.stop(member)
      this.#patch(member, pct < 100 || !next ? { pct } : { stage: next, pct })
    }
    this.#running.set(member, this.#timers.every(tickMs, tick))
  }

  stop(member: string): void {
    this.#running.get(member)?.cancel()
    this.#running.delete(member)
  }

  stopAll(): void {
    for (const member of [...this.#running.keys()]) this.stop(member)
  }
}
