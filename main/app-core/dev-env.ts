import type { SystemFacts } from '../platform/platform.ts'

/** Reads the switches and addresses that developers set. A packaged build knows none of them. */
export function createDevEnv({
  packaged,
  environment,
}: Pick<SystemFacts, 'packaged' | 'environment'>): (name: string) => string | undefined {
  return (name) => (packaged ? undefined : environment[name]?.trim() || undefined)
}
