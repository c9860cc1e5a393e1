import { isRecord, type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { pathLastPart } from '../../../common/path-parts.ts'
import { runsKept } from '../../../common/projects/longform-state.ts'
import { isProjectFileName } from '../../../common/projects/project-files.ts'

/** The assembly runs that a project keeps, newest first. */
export function runsOf(manifest: JsonRecord): readonly unknown[] {
  return listOf(recordOf(manifest.state).runs)
}

export function withRuns(manifest: JsonRecord, change: (runs: readonly unknown[]) => readonly unknown[]): JsonRecord {
  return { ...manifest, state: { ...recordOf(manifest.state), runs: change(runsOf(manifest)) } }
}

/** The new run in front of the earlier ones, in place of an earlier start of the same. */
export function withNewRun(run: JsonRecord & { readonly runId: string }, runs: readonly unknown[]): readonly unknown[] {
  return [run, ...runs.filter((other) => isRecord(other) && other.runId !== run.runId)].slice(0, runsKept)
}

/**
 * What becomes of each field of a run's result. keep: copied. relative: reduced to the name of a file in the folder.
 * machine-local: true only on this computer, so it goes to the manifest's own place for that. Bundles obey it too.
 */
const runResultFieldPolicy = {
  scriptUsd: 'keep',
  editor: 'keep',
  projectPath: 'machine-local',
  draftPath: 'machine-local',
  draftName: 'keep',
  durationSec: 'keep',
  blocks: 'keep',
  subtitles: 'keep',
  thumbnails: 'relative',
  thumbTexts: 'keep',
  packagingPath: 'relative',
  titles: 'keep',
  lead: 'keep',
  source: 'keep',
  invoice: 'keep',
  warnings: 'keep',
} as const satisfies Readonly<Record<string, 'keep' | 'relative' | 'machine-local'>>

/** The runner's result as a project keeps it. */
export function shapeRunResult(result: JsonRecord): JsonRecord {
  const kept = Object.entries(runResultFieldPolicy).filter(([name, policy]) => policy === 'keep' && name in result)
  const bareName = (path: unknown) => (typeof path === 'string' ? pathLastPart(path) : null)
  return {
    ...Object.fromEntries(kept.map(([name]) => [name, result[name]])),
    thumbnails: listOf(result.thumbnails).flatMap((path) => isProjectFileName('thumbnail', bareName(path)) ?? []),
    packagingRel: isProjectFileName('packaging', bareName(result.packagingPath)),
  }
}
