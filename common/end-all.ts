/** Ends subscriptions and the like. One that fails keeps none of the others running; its failure is thrown at last. */
export function endAll(ends: Iterable<() => void>): void {
  const failures: unknown[] = []
  for (const end of [...ends]) {
    try {
      end()
    } catch (failure) {
      failures.push(failure)
    }
  }
  if (failures.length > 0) throw failures[0]
}
