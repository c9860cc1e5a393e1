import { realpath } from 'node:fs/promises'
import { dirname } from 'node:path'
import { type Timers, withinLimit } from '../../common/races.ts'
import type { Logger } from '../app-core/core.ts'
import { isNotFound, lookForFolder } from '../files/file-presence.ts'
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
  /** Nobody can say now what lies in these. */
  readonly silent: readonly string[]
}

/** Real paths have a text that only names of the same folder share. */
type RootAnswer = { readonly kind: 'there'; readonly key: string } | { readonly kind: 'missing' | 'silent' }

const probeLimitMs = 3_000

/** Tells which work roots can be worked with. One that is slow to answer is left out until it has answered. */
export class ReachableRoots {
  readonly #parts: ReachableRootParts
  readonly #slowRoots = new Set<string>()

  constructor(parts: ReachableRootParts) {
    this.#parts = parts
  }

  async reachableWorkRoots(): Promise<ReachableWorkRoots> {
    const roots = this.#parts.allWorkRoots()
    const [current = '', ...earlier] = roots
    const answers = await Promise.all(roots.map((root) => this.#probe(root)))
    const [currentAnswer, ...earlierAnswers] = answers
    // Its folder is made by the first work in it. A place for it must be there all the same.
    const isGone = currentAnswer?.kind === 'missing' && (await lookForFolder(dirname(current))) !== 'present'
    const seen = new Set(currentAnswer?.kind === 'there' ? [currentAnswer.key] : [])
    const others = earlier.filter((_root, at) => {
      const answer = earlierAnswers[at]
      if (answer?.kind !== 'there' || seen.has(answer.key)) return false
      seen.add(answer.key)
      return true
    })
    const silent = roots.filter((_root, at) => answers[at]?.kind === 'silent' || (at === 0 && isGone))
    return { current, currentReachable: !silent.includes(current), others, silent }
  }

  async #probe(root: string): Promise<RootAnswer> {
    const { system, timers, log } = this.#parts
    const name = this.#fold(pathRulesOf(system).resolve(root))
    if (this.#slowRoots.has(name)) return { kind: 'silent' }
    const asked = this.#ask(root)
    const answer = await withinLimit(asked, probeLimitMs, null, timers)
    if (answer) return answer
    if (!this.#slowRoots.has(name)) {
      this.#slowRoots.add(name)
      void asked.then(() => this.#slowRoots.delete(name))
      log.info('main', '[storage] 응답 없는 작업 폴더 자리 — 이번 실행 동안 건너뛴다', { root })
    }
    return { kind: 'silent' }
  }

  async #ask(root: string): Promise<RootAnswer> {
    const { realPathOf = realpath } = this.#parts
    try {
      return { kind: 'there', key: this.#fold(await realPathOf(root)) }
    } catch (error) {
      return { kind: isNotFound(error) ? 'missing' : 'silent' }
    }
  }

  #fold(path: string): string {
    return this.#parts.system === 'linux' ? path : path.toLowerCase()
  }
}
