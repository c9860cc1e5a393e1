/**
 * Every long call of the runner goes by a token that its caller made. News of the work carries it, and a cancel names it,
 * so that two pieces of work of one kind are never taken for each other.
 */
export type UnderRunToken = {
  readonly run_token?: string
}

const runTokenPattern = /^[A-Za-z0-9-]{8,64}$/

export function isRunToken(value: unknown): value is string {
  return typeof value === 'string' && runTokenPattern.test(value)
}

export function newRunToken(now: number, random: () => number): string {
  return `run-${now.toString(36)}-${random().toString(36).slice(2, 12).padEnd(8, '0')}`
}
