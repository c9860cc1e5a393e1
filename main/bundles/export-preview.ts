/*
 * Tells what an export would hold and how large it would be, without writing an archive. The
 * runner scans the project, its answer is checked against one fixed shape, and the preview adds
 * what the manifest knows about the source. The export uses the same scan to judge whether the
 * drive has room.
 */
import { recordOf } from '../../common/json-fields.ts'
import { flag, list, number, orNull, shape, text } from '../../common/json-shape.ts'
import { sourceOrigins } from '../../common/projects/longform-state.ts'
import type { BundleChoice, BundleContents, BundlePreview } from '../../common/projects/project-bundle.ts'
import type { BundleJobs } from './bundle-jobs.ts'
import type { BundleParts } from './bundle-parts.ts'
import { bundleRefusal, errorTextOf } from './bundle-refusals.ts'
import { type ExportableProject, findExportableProject } from './exportable-project.ts'

const readScan = shape({
  totals: shape({ files: number, bytes: number }),
  estimatedBytes: number,
  cloudBytes: number,
  source: orNull(shape({ sizeBytes: number, cloud: flag })),
  missingRequired: list(text),
  excluded: list((file) => file),
  files: list(shape({ size: number })),
})

/** What the runner would put into the project's bundle. */
export async function scanProject(
  { dir, kind, purpose, includeSource, includeUserMedia }: ExportableProject,
  jobs: BundleJobs,
) {
  return readScan(await jobs.look('project.bundle_scan', { dir, kind, purpose, includeSource, includeUserMedia }))
}

/** Allowed also while a job runs in the project. */
export async function previewBundleExport(choice: BundleChoice, parts: BundleParts): Promise<BundlePreview> {
  const project = await findExportableProject(choice, parts)
  if (typeof project === 'string') return bundleRefusal(project)
  try {
    // The wait has to stay inside the try, so that a failed scan or an answer of the wrong shape
    // becomes a refusal.
    return contentsOf(project, await scanProject(project, parts.jobs))
  } catch (error) {
    return bundleRefusal('unreadable', errorTextOf(error))
  }
}

function contentsOf(project: ExportableProject, found: ReturnType<typeof readScan>): BundleContents {
  const { purpose, includeSource, includeUserMedia } = project
  const { totals, estimatedBytes, cloudBytes, missingRequired, excluded } = found
  const stored = recordOf(recordOf(project.manifest.state).source)
  // Stays null when the scan found no source. The origin comes from the manifest, and a value
  // outside the known list counts as 'unknown'.
  const source = found.source && {
    sizeBytes: found.source.sizeBytes,
    cloud: found.source.cloud,
    origin: sourceOrigins.find((origin) => origin === stored.origin) ?? 'unknown',
  }
  // An 'unknown' origin brings no advice; only a file known to be the user's own does.
  const cannotBeFetched = purpose === 'report' && !includeSource && source?.origin === 'user_file'
  return {
    status: 'ok',
    purpose,
    ...totals,
    estimatedBytes,
    cloudBytes,
    source,
    includeSource,
    includeUserMedia,
    sourceAdvice: cannotBeFetched
      ? '원본이 직접 넣은 파일이라 받는 쪽에서 다시 받을 수 없어요 — 원본을 넣는 게 좋아요.'
      : null,
    missingRequired,
    excluded: excluded.length,
    notes:
      cloudBytes > 0
        ? [`OneDrive 에서 ${downloadSize(cloudBytes)}를 내려받아야 해요 — 묶는 동안 자동으로 내려받아요.`]
        : [],
  }
}

/** "2.5GB", "140MB", "3KB" */
export function downloadSize(bytes: number): string {
  // Steps are of 1024: 2,684,354,560 bytes give "2.5GB", and one byte less than 1 GiB rounds to
  // "1024MB".
  const kib = 1024
  if (bytes >= kib ** 3) return `${(bytes / kib ** 3).toFixed(1)}GB`
  if (bytes >= kib ** 2) return `${Math.max(1, Math.round(bytes / kib ** 2))}MB`
  // 100 bytes would round to 0, so the result is raised to "1KB".
  return `${Math.max(1, Math.round(bytes / kib))}KB`
}
