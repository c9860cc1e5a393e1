import type { Work } from './work.ts'

const running = new Set<Work>()

/** Keeps the work findable for a cancel until the function it gives is called. */
export function registerWork(work: Work): () => void {
  running.add(work)
  return () => {
    running.delete(work)
  }
}

export function runningWork(): readonly string[] {
  return [...running].map((work) => work.method)
}

/** Ends the work that carries the token; without one, the work that was begun last. */
export function cancelWork(token: unknown): boolean {
  const others = [...running].filter((work) => work.method !== 'runner.cancel')
  const found = token === undefined ? others.slice(-1) : others.filter((work) => work.runToken === token)
  for (const work of found) work.cancel()
  return found.length > 0
}
