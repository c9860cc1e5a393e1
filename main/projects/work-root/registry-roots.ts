import { createHash } from 'node:crypto'
import { win32 } from 'node:path'
import type { SystemFacts } from '../../platform/platform.ts'
import { runProgram } from '../../platform/run-program.ts'

/** Tells Windows of a work root, for the program that removes the application. True when it was noted. */
export type RegistryWriter = (root: string) => Promise<boolean>

const registryKey = 'HKCU\\Software\\Tallowin\\WorkRoots'

export function registryValueName(root: string): string {
  const digest = createHash('sha1').update(win32.resolve(root).toLowerCase()).digest('hex')
  return `r${digest.slice(0, 12)}`
}

/** Null on systems without a registry. */
export function registryWriter({ id }: Pick<SystemFacts, 'id'>): RegistryWriter | null {
  if (id !== 'win32') return null
  return async (root) => {
    const args = ['add', registryKey, '/v', registryValueName(root), '/t', 'REG_SZ', '/d', root, '/f']
    try {
      return (await runProgram('reg.exe', args, { timeoutMs: 10_000 })).code === 0
    } catch {
      // The store notes which roots are missing and says so.
      return false
    }
  }
}
