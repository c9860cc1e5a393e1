/*
 * Gathers the functions of the feature modules into one table and runs the one that a request
 * names. A function gets the account itself, not a copy, so what it changes there stays for later
 * calls. Its result goes back untouched, and an unknown name throws a Refusal with status 404.
 */
import type { JsonRecord } from '../../common/json-fields.ts'
import type { StandInAccount } from './accounts.ts'
import { catalogueFunctions } from './catalogues.ts'
import { documentFunctions } from './documents.ts'
import { Refusal } from './exchange.ts'
import { hotclipFunctions } from './hotclips.ts'
import { hubFunctions } from './hub.ts'
import { monitorFunctions } from './monitor.ts'
import { snapshotFunctions } from './snapshots.ts'
import { teamFunctions } from './team.ts'

/** A function of "/api/runner/rpc": what it gives is the reply's `data`. */
export type AccountFunction = (call: AccountCall) => unknown

export interface AccountCall {
  readonly account: StandInAccount
  readonly params: JsonRecord
  readonly now: Date
  /** Address of this program, for pictures. */
  readonly baseUrl: string
}

/**
 * Spread in this order, so a name found in two tables would silently run the later one.
 */
const functions: Readonly<Record<string, AccountFunction>> = {
  ...teamFunctions,
  ...catalogueFunctions,
  ...documentFunctions,
  ...monitorFunctions,
  ...hubFunctions,
  ...snapshotFunctions,
  ...hotclipFunctions,
}

export function callFunction(name: string, call: AccountCall): unknown {
  // Looking at own keys alone keeps a name such as "toString" from reaching what every object
  // inherits.
  const run = Object.hasOwn(functions, name) ? functions[name] : undefined
  if (!run) throw new Refusal(404, 'unknown_function', `unknown function ${name}`)
  return run(call)
}
