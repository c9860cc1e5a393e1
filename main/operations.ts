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
