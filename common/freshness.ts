/**
 * Whether something of that time is young enough to be used again. What seems to come from the future was noted before
 * the clock was set back, and nobody knows how old it is.
 */
export function isFresh(at: number, now: number, limitMs: number): boolean {
  const age = now - at
  return age >= 0 && age < limitMs
}
