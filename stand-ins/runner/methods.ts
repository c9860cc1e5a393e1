import type { Method, MethodTable } from './work.ts'

/** Which file answers the methods of an area. Each is loaded with the first call that needs it. */
const areas: Readonly<Record<string, () => Promise<MethodTable>>> = {
  ping: async () => (await import('./areas/runner.ts')).runnerMethods,
  runner: async () => (await import('./areas/runner.ts')).runnerMethods,
}

export async function findMethod(name: string): Promise<Method | undefined> {
  const area = name.split('.')[0] ?? name
  const table = Object.hasOwn(areas, area) ? await areas[area]?.() : undefined
  return table && Object.hasOwn(table, name) ? table[name] : undefined
}
