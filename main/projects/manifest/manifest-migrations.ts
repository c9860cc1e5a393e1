import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ManifestMigration } from '../../../common/projects/kind-versions.ts'

/** The manifest at the wanted schema, or null when a step on the way is missing. */
export function migrateManifest(
  manifest: JsonRecord,
  { from, to }: { readonly from: number; readonly to: number },
  steps: readonly ManifestMigration[],
): JsonRecord | null {
  let current = manifest
  for (let schema = from; schema < to; schema += 1) {
    const step = steps[schema - 1]
    if (!step) return null
    current = { ...step(current), schema: schema + 1 }
  }
  return current
}
