import type { AppWindow } from './platform/platform.ts'

/** Who called an operation: the main window, whose own page is the only one that is answered. */
export interface Call {
  readonly window: AppWindow
}

/**
 * A named request of the page: a function of the call and the page's arguments. Each area exports a function that takes
 * what it needs and gives its operations; `areas.ts` joins them, and the page's `desktop` object is derived from the
 * result.
 */
export type Operation = (call: Call, ...args: never[]) => unknown
export type OperationTable = Readonly<Record<string, Operation>>

type Joined<Tables extends readonly OperationTable[]> = Tables extends readonly [infer First, ...infer Others]
  ? First & (Others extends readonly OperationTable[] ? Joined<Others> : unknown)
  : unknown

/** All operations together. Two of one name would silently be one, so they end the start instead. */
export function joinOperations<const Tables extends readonly OperationTable[]>(...tables: Tables): Joined<Tables> {
  const joined = new Map<string, Operation>()
  for (const [name, operation] of tables.flatMap(Object.entries<Operation>)) {
    if (joined.has(name)) throw new Error(`two operations are called ${name}`)
    joined.set(name, operation)
  }
  return Object.fromEntries(joined) as Joined<Tables>
}
