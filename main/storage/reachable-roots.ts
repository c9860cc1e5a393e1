import { realpath } from 'node:fs/promises'
import { type Timers, withinLimit } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import { pathRulesOf } from '../files/local-paths.ts'
import type { SystemId } from '../platform/platform.ts'

export interface ReachableRootParts {
  readonly system: SystemId
  readonly timers: Timers
  readonly log: Pick<Logger, 'info'>
  /** The root in use first. */
  readonly allWorkRoots: () => readonly string[]
  readonly realPathOf?: (path: string) => Promise<string>
}

export interface ReachableWorkRoots {
  readonly current: string
  readonly currentReachable: boolean
  /** Earlier roots, each folder once whatever names lead to it. */
  readonly others: readonly string[]
}

const probeLimitMs = 3_000

/** Tells which work roots can be worked with. One that was slow to answer is left out for the rest of the run. */
export class ReachableRoots {
  readonly #parts: ReachableRootParts
  readonly #slowRoots = new Set<string>()

  constructor(parts: ReachableRootParts) {
    this.#parts = parts
  }

  async reachableWorkRoots(): Promise<ReachableWorkRoots> {
    const [current = '', ...earlier] = this.#parts.allWorkRoots()
    const [currentKey, ...keys] = await Promise.all([current, ...earlier].map((root) => this.#probe(root)))
    const seen = new Set([currentKey])
    const others = earlier.filter((_root, at) => {
      const key = keys[at]
      if (key === undefined || key === 'slow' || key === 'missing' || seen.has(key)) return false
      seen.add(key)
      return true
    })
    return { current, currentReachable: currentKey !== 'slow', others }
  }

  /** A text that only names of the same folder share. */
  async #probe(root: string): Promise<string> {
    const { system, timers, log, realPathOf = realpath } = this.#parts
    const fold = (path: string) => (system === 'linux' ? path : path.toLowerCase())
    const name = fold(pathRulesOf(system).resolve(root))
    if (this.#slowRoots.has(name)) return 'slow'
    const real = await withinLimit(
      realPathOf(root).catch(() => 'missing'),
      probeLimitMs,
      'slow',
      timers,
    )
    if (real === 'slow' && !this.#slowRoots.has(name)) {
      this.#slowRoots.add(name)
      log.info('main', '[storage] 응답 없는 작업 폴더 자리 — 이번 실행 동안 건너뛴다', { root })
    }
    return fold(real)
  }
}
