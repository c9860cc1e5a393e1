import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isRecord, parseJson, textOrNull } from '../../common/json-fields.ts'
import { type EditorKind, editorKinds } from '../../common/projects/longform-state.ts'
import type { Logger } from '../app-core/core.ts'
import { readPatiently } from '../files/patience.ts'
import { exportMarkerFileName } from '../production/export-marker.ts'
import type { ReachableWorkRoots } from './reachable-roots.ts'

/** An exported project of this application. */
export interface ExportEntry {
  readonly dir: string
  readonly kind: EditorKind
  /** Milliseconds since the epoch; 0 when the marker has no date. */
  readonly createdAt: number
  readonly jobId: string
  readonly title: string
}

/** How many of the newest exports of each editor a clear of the old ones keeps. */
export const exportKeepPerKind = 2

/** The exports that carry our marker. Nothing else in the export folders is ever counted or cleared. */
export async function readExportMarkers(
  { current, currentReachable, others }: ReachableWorkRoots,
  log: Pick<Logger, 'info'>,
): Promise<readonly ExportEntry[]> {
  const roots = [...(currentReachable ? [current] : []), ...others]
  const places = roots.flatMap((root) => editorKinds.map((editor) => join(root, 'export', editor)))
  const found = places.map(async (place) => {
    const entries = await readdir(place, { withFileTypes: true }).catch(() => [])
    const folders = entries.filter((entry) => entry.isDirectory())
    return Promise.all(folders.map(({ name }) => readExportMarker(join(place, name), name, log)))
  })
  return (await Promise.all(found)).flat().filter((entry) => entry !== null)
}

async function readExportMarker(dir: string, name: string, log: Pick<Logger, 'info'>): Promise<ExportEntry | null> {
  const marker = await readPatiently(join(dir, exportMarkerFileName), 'utf8').then(parseJson, () => null)
  if (!isRecord(marker)) {
    log.info('main', '[storage] export marker 없음 — 건너뜀', { dir })
    return null
  }
  return {
    dir,
    kind: marker.kind === 'premiere' ? 'premiere' : 'capcut',
    createdAt: Date.parse(textOrNull(marker.createdAt) ?? '') || 0,
    jobId: textOrNull(marker.jobId) ?? '',
    title: textOrNull(marker.title) ?? name,
  }
}

export function staleExports(entries: readonly ExportEntry[]): readonly ExportEntry[] {
  return editorKinds.flatMap((editor) =>
    entries
      .filter(({ kind }) => kind === editor)
      .sort((one, other) => other.createdAt - one.createdAt)
      .slice(exportKeepPerKind),
  )
}
