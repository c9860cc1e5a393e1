import { realpath } from 'node:fs/promises'
import { type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'
import { type RemakeExportEntry, remakeStatusOfStage } from '../../../common/projects/remake-state.ts'
import type { OpenTokens } from '../opening/open-tokens.ts'
import { type FileRef, makeFileRefConverter } from '../states/file-references.ts'
import { exportsKept } from '../states/remake-document.ts'
import type { ProjectRecords } from './project-records.ts'

export interface RemakeExportParts {
  readonly records: ProjectRecords
  readonly tokens: Pick<OpenTokens, 'lookupOpenToken'>
  readonly owner: () => string | null
}

/**
 * Notes in a remake's project what an export has made. The desk does so too, but its page may be gone by then. `t` is the
 * desk's right to save; without one there is no project.
 */
export function beginRemakeExportRecord(
  t: unknown,
  { records, tokens, owner }: RemakeExportParts,
): (entry: RemakeExportEntry) => Promise<void> {
  const token = tokens.lookupOpenToken(t, owner())
  const inQueue = records.recordEventQueue('remake export')
  return (entry) =>
    inQueue(async () => {
      if (token?.kind !== 'remake' || token.mode === 'view') return
      const folder = await realpath(token.dirKey)
      const context = await records.loadRecordContext(folder, token.member, token.ownerKey)
      if (context === null || typeof context === 'string' || context.projectId !== token.projectId) return
      const made = { ...entry, dest: entry.dest === null ? null : await makeFileRefConverter(folder)(entry.dest) }
      const manifest = await records.patchRecord(context, 'remake.exported', (stored) => withExport(stored, made))
      if (manifest === null) return
      await records.refreshRecentEntry({ ...context, manifest, ...finished }, { force: false })
    }, undefined)
}

const finished = { stage: 'made', status: remakeStatusOfStage('made') } as const

function withExport(manifest: JsonRecord, made: RemakeExportEntry<FileRef>): JsonRecord {
  const state = recordOf(manifest.state)
  const exports = listOf(state.exports)
  const place = placeOf(made.dest)
  // The desk was faster.
  if (place !== null && exports.some((entry) => placeOf(recordOf(entry).dest) === place)) return manifest
  return {
    ...manifest,
    ...finished,
    state: { ...state, exports: [...exports, made].slice(-exportsKept), exportError: null },
  }
}

/** A desk that was opened while an export ended doesn't know of it, and its saves leave what is noted here. */
export function withNotedExports(state: JsonRecord, stored: JsonRecord): JsonRecord {
  const exports = listOf(state.exports).map(recordOf)
  // One whose file the user has deleted has no place any more.
  const isKnown = (entry: JsonRecord) =>
    exports.some(({ dest, at }) => at === entry.at || placeOf(dest) === placeOf(entry.dest))
  const noted = listOf(stored.exports)
    .map(recordOf)
    .filter((entry) => placeOf(entry.dest) !== null && !isKnown(entry))
  if (noted.length === 0) return state
  const inOrder = [...noted, ...exports].toSorted((one, other) => Date.parse(text(one.at)) - Date.parse(text(other.at)))
  return { ...state, exports: inOrder.slice(-exportsKept) }
}

function placeOf(ref: unknown): unknown {
  const { rel, ext } = recordOf(ref)
  return rel ?? ext ?? null
}
