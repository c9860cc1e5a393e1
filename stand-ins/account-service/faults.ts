import { setTimeout as wait } from 'node:timers/promises'
import { isRecord, type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { type Exchange, Refusal } from './exchange.ts'

/** How a path or a function misbehaves until it is told otherwise. README.md explains each. */
export interface Fault {
  readonly delayMs?: number
  readonly stall?: boolean
  /** Breaks the connection without an answer. */
  readonly drop?: boolean
  readonly fail?: JsonRecord
  /** The answer is this, as if all were well: a text as a page, anything else as JSON. */
  readonly instead?: unknown
  /** Ends an AI task's stream after this many pieces of text, without its last event. */
  readonly cutAfter?: number
  /** How many requests suffer; all of them when absent. */
  readonly times?: number
}

/** Misbehaviour on request, by path ("/api/runner/llm") or function ("team_hire"); "*" stands for every path. */
export class Faults {
  readonly #faults = new Map<string, Fault>()

  set(key: string, fault: Fault | null): void {
    if (fault) this.#faults.set(key, fault)
    else this.#faults.delete(key)
  }

  clear(): void {
    this.#faults.clear()
  }

  has(key: string): boolean {
    return this.#faults.has(key)
  }

  take(key: string): Fault | null {
    const fault = this.#faults.get(key)
    if (!fault) return null
    if (fault.times !== undefined) this.set(key, fault.times > 1 ? { ...fault, times: fault.times - 1 } : null)
    return fault
  }

  async suffer(key: string, { signal, response }: Exchange): Promise<Fault | null> {
    const fault = this.take(key)
    if (!fault) return null
    if (fault.delayMs) await wait(fault.delayMs, undefined, { signal })
    if (fault.stall) await wait(2 ** 31 - 1, undefined, { signal, ref: false })
    if (fault.drop) response.destroy()
    if (fault.fail) {
      const { status, reason, message, ...more } = fault.fail
      throw new Refusal(
        Number(status ?? 500),
        String(reason ?? 'internal'),
        message === undefined ? undefined : String(message),
        more,
      )
    }
    return fault
  }
}

/** The control path takes {key: fault}; null ends one, and an empty object all of them. */
export function setFaults(faults: Faults, body: JsonRecord): void {
  if (Object.keys(body).length === 0) faults.clear()
  for (const [key, value] of Object.entries(body)) faults.set(key, isRecord(value) ? parseFault(value) : null)
}

function parseFault({ delayMs, stall, drop, fail, instead, cutAfter, times }: JsonRecord): Fault {
  return {
    ...(typeof delayMs === 'number' && { delayMs }),
    ...(typeof cutAfter === 'number' && { cutAfter }),
    ...(typeof times === 'number' && { times }),
    ...(stall === true && { stall }),
    ...(drop === true && { drop }),
    ...(isRecord(fail) && { fail: recordOf(fail) }),
    ...(instead !== undefined && { instead }),
  }
}
