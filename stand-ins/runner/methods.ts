/*
 * Finds the function that answers a method name. The part before the first dot picks a loader in
 * `areas`; the loader imports its modules and returns a table, in which findMethod then looks up
 * the full name. Some areas share one table, and others join two. An unknown area or name gives
 * undefined instead of an error.
 */
import type { Method, MethodTable } from './work.ts'

/** Which file answers the methods of an area. Each is loaded with the first call that needs it. */
const areas: Readonly<Record<string, () => Promise<MethodTable>>> = {
  ping: async () => (await import('./areas/runner.ts')).runnerMethods,
  runner: async () => (await import('./areas/runner.ts')).runnerMethods,
  assistant: async () => (await import('./areas/assistant.ts')).assistantMethods,

  mode_a: async () => (await import('./areas/cuts.ts')).cutMethods,
  mode_b: async () => (await import('./areas/cuts.ts')).cutMethods,
  mode: async () => (await import('./areas/cuts.ts')).cutMethods,
  proxy: async () => (await import('./areas/cuts.ts')).cutMethods,
  frame: async () => (await import('./areas/cuts.ts')).cutMethods,
  subtitles: async () => (await import('./areas/cuts.ts')).cutMethods,
  templates: async () => (await import('./areas/cuts.ts')).cutMethods,

  // Joined from two modules; if both had the same name, the later spread would win.
  mode_c: async () => ({
    ...(await import('./areas/remake.ts')).remakeMethods,
    ...(await import('./areas/remake-exports.ts')).remakeExportMethods,
  }),

  merrit: async () => (await import('./areas/materials.ts')).materialMethods,

  issue: async () => ({
    ...(await import('./areas/issue.ts')).issueMethods,
    ...(await import('./areas/issue-exports.ts')).issueExportMethods,
  }),
  shopping: async () => (await import('./areas/shopping-scenes.ts')).shoppingMethods,

  longform: async () => ({
    ...(await import('./areas/longform.ts')).longformMethods,
    ...(await import('./areas/longform-scripts.ts')).longformScriptMethods,
  }),

  tts: async () => (await import('./areas/speech.ts')).speechMethods,
  voice: async () => (await import('./areas/speech.ts')).speechMethods,

  cutout: async () => (await import('./areas/pictures.ts')).pictureMethods,
  style: async () => (await import('./areas/pictures.ts')).pictureMethods,
  search: async () => (await import('./areas/search.ts')).searchMethods,
  reference: async () => (await import('./areas/references.ts')).referenceMethods,
  capcut: async () => (await import('./areas/capcut.ts')).capcutMethods,
  project: async () => (await import('./areas/bundles.ts')).bundleMethods,
}

export async function findMethod(name: string): Promise<Method | undefined> {
  // "mode_c.remake_export" gives "mode_c", and a name without a dot, such as "ping", is its own
  // area.
  const area = name.split('.')[0] ?? name
  // Only own keys count, or a name like "constructor" would find what every object inherits. The
  // import runs on each call, but the module system loads a module once and then hands out the
  // same one.
  const table = Object.hasOwn(areas, area) ? await areas[area]?.() : undefined
  return table && Object.hasOwn(table, name) ? table[name] : undefined
}
