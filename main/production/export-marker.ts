/*
 * Leaves a small JSON file in an export's folder that tells what made it, when and from which job.
 * Whatever goes wrong is only logged, so a missing marker never fails the export itself.
 */
import { writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Logger } from '../app-core/core.ts'
import { isFolder } from '../files/file-presence.ts'

export const exportMarkerFileName = '.tlw-export.json'

export interface ExportMarkerFacts {
  readonly kind: 'capcut' | 'premiere'
  /** The CapCut draft folder, or the Premiere project file. */
  readonly outputPath: string
  readonly workFolder?: string | undefined
  readonly title?: string | undefined
  readonly appVersion: string
  readonly now: number
}

/** Marks an exported folder as ours: the storage clean-up removes none without this file. */
export async function writeExportMarker(facts: ExportMarkerFacts, log: Logger): Promise<void> {
  const { kind, outputPath, workFolder, title, appVersion, now } = facts
  try {
    if (outputPath === '') throw new Error('the runner named no output')
    // A `premiere` output is a file, so its marker lies beside it; otherwise the output is the
    // folder itself.
    const folder = kind === 'premiere' ? path.dirname(outputPath) : outputPath
    // A folder that does not exist is passed over without a warning.
    if (!(await isFolder(folder))) return
    // The job is the last part of the work folder: "/jobs/job7" gives "job7".
    const marker = {
      kind,
      jobId: workFolder ? path.basename(workFolder) : '',
      title: title ?? path.basename(folder),
      createdAt: new Date(now).toISOString(),
      appVersion,
    }
    await writeFile(path.join(folder, exportMarkerFileName), JSON.stringify(marker))
  } catch (error) {
    log.warn('main', '[storage] export 표식 쓰기 실패 — 그 폴더는 카드가 안 지운다', {
      outputPath,
      error: String(error),
    })
  }
}
