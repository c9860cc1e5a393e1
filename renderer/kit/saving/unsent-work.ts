import { parseJson } from '../../../common/json-fields.ts'

/**
 * Work that the service process has not taken yet, in the browser's storage: it outlives a service that hangs or is ended by
 * force. That storage may bring older entries back, so one counts only if it is newer than what is stored.
 */
const prefix = 'kestrelby:unsent:'

/** What nobody has asked for by then would fill the storage for ever. */
const keptMs = 30 * 24 * 60 * 60_000

export function keepUnsent(name: string, work: string, at: number): void {
  try {
    window.localStorage.setItem(prefix + name, `${at} ${work}`)
  } catch {
    // It is full. The service process has the work within a second.
  }
}

export const forgetUnsent = (name: string): void => window.localStorage.removeItem(prefix + name)

/** What was changed after that moment, and never stored. */
export function unsentSince(name: string, storedAt: number): unknown {
  const entry = window.localStorage.getItem(prefix + name) ?? ''
  return Number.parseInt(entry, 10) > storedAt ? parseJson(entry.slice(entry.indexOf(' '))) : null
}

/** Whether the entry of the browser's storage is such work, and may still be asked for. */
export const isUnsentWork = (name: string, entry: string, now: number): boolean =>
  name.startsWith(prefix) && Number.parseInt(entry, 10) > now - keptMs
