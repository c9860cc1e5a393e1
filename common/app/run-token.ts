/**
 * Every long call of the runner goes by a token that its caller made. News of the work carries it, and a cancel names it,
 * so that two pieces of work of one kind are never taken for each other.
 */
export type UnderRunToken = {
  readonly run_token?: string
}

/** For what nobody has to come back for, such as a search by hand. Everything else that takes long is ordered. */
export type UnderPassingToken = UnderRunToken & {
  readonly isPassing?: never
}

declare const ordered: unique symbol

/** Under it runs a call that belongs to an order, so that no page can lose what it has ordered. */
export type OrderToken = string & { readonly [ordered]: true }

/** To be called by whoever keeps the order: others are handed the token with their call. */
export const orderToken = (token: string): OrderToken => token as OrderToken

const runTokenPattern = /^[A-Za-z0-9-]{8,64}$/

export function isRunToken(value: unknown): value is string {
  return typeof value === 'string' && runTokenPattern.test(value)
}

export function newRunToken(now: number, random: () => number): string {
  return `run-${now.toString(36)}-${random().toString(36).slice(2, 12).padEnd(8, '0')}`
}
