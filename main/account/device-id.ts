import { createHash } from 'node:crypto'
import type { SystemFacts, SystemId } from '../platform/platform.ts'

const systemWords: Readonly<Record<SystemId, string>> = { darwin: 'macos', win32: 'windows', linux: 'linux' }
const deviceIdForm = /^(macos|windows|linux)-[a-z0-9_]+-[0-9a-f]{8}$/

/** Names this computer to the account service: the kept id of an earlier run where it is sound, else a computed one. */
export function deviceIdOf(system: Pick<SystemFacts, 'id' | 'arch' | 'hostName'>, kept: string | null): string {
  if (kept !== null && deviceIdForm.test(kept)) return kept
  const arch = system.arch.toLowerCase().replace(/[^a-z0-9]/g, '_') || 'unknown'
  const hash = createHash('sha256')
    .update(system.hostName || 'unknown')
    .digest('hex')
    .slice(0, 8)
  return `${systemWords[system.id]}-${arch}-${hash}`
}
