/*
 * Tells whether Premiere is running and opens files with their own programs, giving both about
 * three seconds. Failures come back as plain answers, not as rejections.
 */
import { messageOf } from '../../common/error-message.ts'
import { withinLimit } from '../../common/races.ts'
import type { Platform, SystemId } from '../platform/platform.ts'
import type { SystemPrograms } from './system-programs.ts'

const probeLimit = { timeoutMs: 3_000 }
const openLimitMs = 3_000

export async function isPremiereRunning(system: SystemId, { run }: Pick<SystemPrograms, 'run'>): Promise<boolean> {
  // Without a match pgrep exits with an error, while tasklist prints a notice; both end as false
  // below.
  const answer =
    system === 'win32'
      ? run('tasklist', ['/NH', '/FO', 'CSV', '/FI', 'IMAGENAME eq Adobe Premiere Pro.exe'], probeLimit)
      : run('pgrep', ['-fl', 'Adobe Premiere Pro'], probeLimit)
  const printed = await answer.then(
    ({ stdout }) => stdout,
    () => '',
  )
  return /premiere/i.test(printed)
}

export type OpenAnswer = { readonly ok: true } | { readonly ok: false; readonly error: string }

/** Opens a file with its own program. A program that is slow to start has opened it, too. */
export function openPathWithTimeout(
  path: string,
  { shell, timers }: Pick<Platform, 'shell' | 'timers'>,
): Promise<OpenAnswer> {
  // The shell reports trouble as a text, and an empty text means success.
  const opening = shell.openPath(path).then(
    (error): OpenAnswer => (error === '' ? { ok: true } : { ok: false, error }),
    (error: unknown): OpenAnswer => ({ ok: false, error: messageOf(error) }),
  )
  // Running out of time counts as opened, so an error that comes later is not reported.
  return withinLimit(opening, openLimitMs, { ok: true }, timers)
}
